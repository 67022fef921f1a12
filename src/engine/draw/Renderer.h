#pragma once

#include "Camera.h"

namespace Engine {

// Makes pictures of the scene at any moment, also while the window is hidden.
class IRenderer {
public:
    virtual ~IRenderer() = default;

    // Returns what the camera would show in a picture of this size. The camera may be disabled.
    virtual Picture Render(const Camera& camera, int width, int height) = 0;
    // Returns how many pictures the renderer holds now, for the developer tools.
    virtual std::size_t PictureCount() const { return 0; }

    static IRenderer& Current();
    static void SetCurrent(IRenderer* renderer);
};

} // namespace Engine
