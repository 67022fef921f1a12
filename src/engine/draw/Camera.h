#pragma once

#include "Sprite.h"
#include "engine/scene/Component.h"

#include <cstdint>
#include <vector>

namespace Engine {

// Shows the part of the world around its object's position. A canvas for which a camera was set lies in the world,
// where every camera can see it. Other canvases are fixed to the screen. A camera only shows graphics on the layers in
// its mask.
class Camera : public Component {
public:
    // Half the height of the visible part of the world, in world units.
    float OrthographicSize() const { return orthographicSize; }
    void SetOrthographicSize(float size) { orthographicSize = size; }

    std::uint32_t LayerMask() const { return layerMask; }
    void SetLayerMask(std::uint32_t mask) { layerMask = mask; }
    bool Sees(int layer) const { return layerMask >> layer & 1; }

    // Cameras with a higher depth are drawn later, on top of the others.
    int Depth() const { return depth; }
    void SetDepth(int newDepth) { depth = newDepth; }

    Color Background() const { return background; }
    void SetBackground(Color color) { background = color; }

    // A camera with a target renders into this sprite instead of the window.
    const std::shared_ptr<Sprite>& Target() const { return target; }
    void SetTarget(std::shared_ptr<Sprite> newTarget) { target = std::move(newTarget); }

    // The size of the target's picture or, without a target, of the window, in pixels.
    Vector2 PixelSize() const;
    Vector2 ToPixels(Vector2 world) const;
    Vector2 ToWorld(Vector2 pixels) const;

    static std::vector<Camera*> InDrawingOrder();

    void Enabled() override { active.push_back(this); }
    void Disabled() override { std::erase(active, this); }

private:
    float orthographicSize = 5;
    std::uint32_t layerMask = ~0u;
    int depth = 0;
    Color background{0, 0, 0, 0};
    std::shared_ptr<Sprite> target;

    inline static std::vector<Camera*> active;
};

} // namespace Engine
