/*
 * Converts between world units and pixels for a camera, and lists the enabled cameras in the order
 * of drawing.
 */
#include "Camera.h"

#include "engine/scene/Rectangle.h"
#include "engine/services/Screen.h"

namespace Engine {

Vector2 Camera::PixelSize() const {
    return target && target->picture ? Vector2{float(target->picture->width), float(target->picture->height)}
                                     : Screen::Current().size;
}

// The camera's position lands in the middle. With a height of 600 and an orthographic size of 5,
// one unit is 600 / 10 = 60 pixels.
Vector2 Camera::ToPixels(Vector2 world) const {
    Vector2 size = PixelSize();
    return (world - Rect().WorldPosition().Flat()) * (size.y / (2 * orthographicSize)) + size / 2;
}

Vector2 Camera::ToWorld(Vector2 pixels) const {
    Vector2 size = PixelSize();
    return (pixels - size / 2) * (2 * orthographicSize / size.y) + Rect().WorldPosition().Flat();
}

std::vector<Camera*> Camera::InDrawingOrder() {
    auto ordered = active;
    std::erase_if(ordered, [](auto camera) { return camera->IsGone(); });
    // Stable, so cameras of equal depth stay in the order in which they were enabled.
    std::stable_sort(ordered.begin(), ordered.end(), [](auto a, auto b) { return a->depth < b->depth; });
    return ordered;
}

} // namespace Engine
