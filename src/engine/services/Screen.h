#pragma once

#include "engine/core/Event.h"
#include "engine/core/Vectors.h"

namespace Engine {

// The window's content area in real pixels. The device keeps it up to date; tests set what they need.
struct Screen {
    Vector2 size{1920, 1080};
    float dotsPerInch = 160;
    float refreshRate = 60;
    // Raised after a change, before the next layout.
    Event<> Changed;

    static Screen& Current() {
        static Screen screen;
        return screen;
    }
};

} // namespace Engine
