#include "PlatformSettings.h"

#include "engine/services/Screen.h"
#include "engine/services/Storage.h"

namespace Common {

void ZoomSettings::Members(JsonMembers& json) {
    json("minZoom", minZoom);
    json("maxZoom", maxZoom);
}

void PlatformSettings::Members(JsonMembers& json) {
    json("phoneZoomSettings", phoneZoomSettings);
    json("nonPhoneZoomSettings", nonPhoneZoomSettings);
    json("isPhoneDiagonalSizeThreshold", isPhoneDiagonalSizeThreshold);
    json("overrideFont", overrideFont);
}

std::shared_ptr<const PlatformSettings> PlatformSettings::LoadBuiltInPlatformSettings() {
    auto stored = Engine::ReadAsset("QBE/PlatformSettings/AndroidPlatformSettings");
    return std::make_shared<PlatformSettings>(DeserializeJson<PlatformSettings>(stored.value_or("{}")));
}

bool PlatformSettings::IsPhone() const {
    return (Engine::Screen::Current().size / ScreenDPI()).Length() < isPhoneDiagonalSizeThreshold;
}

float PlatformSettings::ScreenDPI() {
    float reported = Engine::Screen::Current().dotsPerInch;
    return reported > 0 ? reported : 144;
}

} // namespace Common
