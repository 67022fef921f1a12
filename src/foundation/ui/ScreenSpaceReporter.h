#pragma once

#include "engine/ui/Graphic.h"

namespace Common {

// Reports the area of the screen that an image covers.
class ScreenSpaceReporter : public Engine::Component {
public:
    // Returns the area in pixels. `x` and `y` are the image's top-left corner, measured from the top-left corner of the
    // screen. The image must be on a canvas that fills the screen, not on one with a camera.
    Engine::Area GetScreenSpaceRect() const;

protected:
    virtual const Engine::Graphic& AreaImage() const = 0;
};

} // namespace Common
