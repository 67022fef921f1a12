#pragma once

#include "engine/core/Event.h"
#include "engine/core/Vectors.h"

namespace Engine {

// The part of the screen that the app can draw on: the content area of its window. Sizes are in physical pixels. The
// device updates the values, and tests set those that they need.
struct Screen {
    Vector2 size{1920, 1080};
    float dotsPerInch = 160;
    float refreshRate = 60;
    Area keyboard{}; // the area that the on-screen keyboard covers
    // How many frames per second the app should draw. A value below 1 means the screen's refresh rate.
    float targetFrameRate = 0;
    // Raised when the size, the density or the refresh rate has changed, before the next layout.
    Event<> Changed;

    float FrameRate() const { return targetFrameRate < 1 ? refreshRate : targetFrameRate; }

    static Screen& Current() {
        static Screen screen;
        return screen;
    }
};

} // namespace Engine
