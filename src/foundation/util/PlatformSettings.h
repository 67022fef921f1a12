#pragma once

#include "Json.h"

namespace Common {

struct ZoomSettings {
    float minZoom, maxZoom;

    void Members(JsonMembers& json);
};

// How the canvas adapts to the device's screen. A device with a small screen counts as a phone, and shows less at once.
class PlatformSettings {
public:
    // Loads the packaged settings. Values that are missing there keep the defaults below.
    static std::shared_ptr<const PlatformSettings> LoadBuiltInPlatformSettings();

    bool IsPhone() const;
    float MinZoom() const { return Zoom().minZoom; }
    float MaxZoom() const { return Zoom().maxZoom; }
    float DefaultZoom() const { return MinZoom(); }
    static float ScreenDPI();
    // Returns a font family of the system, or an empty text for the app's own font.
    const std::string& PlatformFont() const { return overrideFont; }

    void Members(JsonMembers& json);

private:
    const ZoomSettings& Zoom() const { return IsPhone() ? phoneZoomSettings : nonPhoneZoomSettings; }

    ZoomSettings phoneZoomSettings{2.5f, 6.5f}, nonPhoneZoomSettings{4, 10};
    float isPhoneDiagonalSizeThreshold = 6.5f; // in inches
    std::string overrideFont;
};

// Gives all code access to the settings for this device.
struct PlatformUtil {
    inline static std::shared_ptr<const Common::PlatformSettings> PlatformSettings;

    // The height of the screen, and the margin at its left and right, in the units of most canvases. Most panels have
    // the same size in these units on all devices, so less fits on a phone. The margin is larger on a phone, because
    // its screen can have a notch.
    static float ScreenHeight() { return IsPhone() ? 500 : 800; }
    static float ScreenMargin() { return IsPhone() ? 48 : 20; }

    static bool IsPhone() { return PlatformSettings && PlatformSettings->IsPhone(); }
};

} // namespace Common
