#pragma once

#include "engine/ui/Graphic.h"

namespace Common {

// Tells where on the screen a picture lies.
class ScreenSpaceReporter : public Engine::Component {
public:
    // In pixels from the top-left corner, y pointing down: `x` and `y` are the picture's upper left. For pictures on a
    // screen canvas.
    Engine::Area GetScreenSpaceRect() const;

protected:
    virtual const Engine::Graphic& AreaImage() const = 0;
};

} // namespace Common
