#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

namespace Programming {

// Scales its canvas so that controls are easy to use on phones and tablets: a canvas unit is 1/96 inch on low screens
// and 1/72 inch on others.
class UIScaler : public Engine::Component {
public:
    // Screens lower than this many inches count as low.
    static float HeightThreshold() { return heightThreshold; }
    static void SetHeightThreshold(float inches);
    // Returns the size of a canvas unit, relative to its size on a high screen.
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
