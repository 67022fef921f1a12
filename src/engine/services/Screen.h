#pragma once

#include "engine/core/Event.h"
#include "engine/core/Vectors.h"

namespace Engine {

// The window's content area in real pixels. The device keeps it up to date; tests set what they need.
struct Screen {
    Vector2 size{1920, 1080};
    float dotsPerInch = 160;
    float refreshRate = 60;
    Area keyboard{}; // what the on-screen keyboard covers
    // Frames a second that the app shall make; below 1 as many as the screen shows.
    float targetFrameRate = 0;
    // Raised after a change, before the next layout.
    Event<> Changed;

    float FrameRate() const { return targetFrameRate < 1 ? refreshRate : targetFrameRate; }

    static Screen& Current() {
        static Screen screen;
        return screen;
    }
};

} // namespace Engine
