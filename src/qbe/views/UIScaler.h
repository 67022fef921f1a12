#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

namespace Programming {

// Scales the `Engine::Canvas` on the same object, and with it the user interface below, so that controls are easy to
// use on phones and tablets. A unit of this canvas is 1/96 inch on low screens and 1/72 inch on others.
class UIScaler : public Engine::Component {
public:
    // The height of a screen, in inches, below which it counts as low.
    static float HeightThreshold() { return heightThreshold; }
    static void SetHeightThreshold(float inches);
    // The size of a canvas unit, compared with its size on a normal screen: 0.75 on a low screen, otherwise 1.
    static float ScaleFactor() { return UnitsPerInch(false) / UnitsPerInch(IsLow()); }

    void Enabled() override;
    void Disabled() override { changes = {}; }

private:
    static constexpr float UnitsPerInch(bool onLowScreen) { return onLowScreen ? 96 : 72; }
    static bool IsLow();
    void Rescale() const;

    inline static float heightThreshold = 4.7f;
    inline static Engine::Event<> thresholdChanged;
    std::array<Engine::Connection, 2> changes;
};

} // namespace Programming
