#pragma once

#include "Json.h"

namespace Common {

struct ZoomSettings {
    float minZoom, maxZoom;

    void Members(JsonMembers& json);
};

// What the canvas makes of the device's screen. A device with a small one is a phone, and shows less at once.
class PlatformSettings {
public:
    // From the package; where that says nothing, the values below.
    static std::shared_ptr<const PlatformSettings> LoadBuiltInPlatformSettings();

    bool IsPhone() const;
    float MinZoom() const { return Zoom().minZoom; }
    float MaxZoom() const { return Zoom().maxZoom; }
    float DefaultZoom() const { return MinZoom(); }
    static float ScreenDPI();
    // A family as in `TextStyle`.
    const std::string& PlatformFont() const { return overrideFont; }

    void Members(JsonMembers& json);

private:
    const ZoomSettings& Zoom() const { return IsPhone() ? phoneZoomSettings : nonPhoneZoomSettings; }

    ZoomSettings phoneZoomSettings{2.5f, 6.5f}, nonPhoneZoomSettings{4, 10};
    float isPhoneDiagonalSizeThreshold = 6.5f; // in inches
    std::string overrideFont;
};

// The settings that the whole canvas reads.
struct PlatformUtil {
    inline static std::shared_ptr<const Common::PlatformSettings> PlatformSettings;

    // In the units of all panels. Their sizes stay on a phone: less fits, and notches need room at both ends.
    static float ScreenHeight() { return IsPhone() ? 500 : 800; }
    static float ScreenMargin() { return IsPhone() ? 48 : 20; }

    static bool IsPhone() { return PlatformSettings && PlatformSettings->IsPhone(); }
};

} // namespace Common
