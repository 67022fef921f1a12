#pragma once

#include "Camera.h"

namespace Engine {

// Makes pictures of the scene at any moment, also while the window is hidden.
class IRenderer {
public:
    virtual ~IRenderer() = default;

    // What the camera, switched on or not, would show in a picture of that size.
    virtual Picture Render(const Camera& camera, int width, int height) = 0;
    // Those that it keeps at hand now; one may count for each canvas that shows it.
    virtual std::size_t PictureCount() const { return 0; }

    static IRenderer& Current();
    static void SetCurrent(IRenderer* renderer);
};

} // namespace Engine
