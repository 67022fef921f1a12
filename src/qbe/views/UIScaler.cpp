/*
 * Sets the canvas scale from the screen's DPI and height, once when enabled and again whenever the
 * screen or the threshold changes.
 */
#include "UIScaler.h"

#include "engine/services/Screen.h"
#include "engine/ui/Canvas.h"
#include "foundation/util/PlatformSettings.h"

namespace Programming {

void UIScaler::SetHeightThreshold(float inches) {
    heightThreshold = inches;
    thresholdChanged();
}

bool UIScaler::IsLow() {
    // A screen 1080 pixels high at 240 DPI measures 4.5 inches, which is below the initial
    // threshold of 4.7, so it is low.
    return Engine::Screen::Current().size.y / Common::PlatformSettings::ScreenDPI() < heightThreshold;
}

void UIScaler::Enabled() {
    auto rescale = [this] { Rescale(); };
    changes = {Engine::Screen::Current().Changed.Connect(this, rescale), thresholdChanged.Connect(this, rescale)};
    Rescale();
}

void UIScaler::Rescale() const {
    // Ignores the tiny size of a window that is being minimised.
    constexpr float smallest = 30;
    auto size = Engine::Screen::Current().size;
    if (size.x >= smallest && size.y >= smallest)
        GetObject().Get<Engine::Canvas>().SetScaleFactor(Common::PlatformSettings::ScreenDPI() / UnitsPerInch(IsLow()));
}

} // namespace Programming
