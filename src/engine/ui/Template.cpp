/*
 * Computes anchors, pivot and offsets from sizes and margins and writes them to an object's
 * rectangle. Equal anchors fix the size; separate ones let it follow the parent.
 */
#include "Template.h"

namespace Engine {

Placement Sized(float width, float height) {
    return Anchored(Place::Center, width, height);
}

Placement Anchored(Vector2 place, float width, float height, float x, float y, std::optional<Vector2> ownPivot) {
    // x and y point inwards from a side. At the right and the top side, inwards means to the left and down.
    Vector2 position{place.x == 1 ? -x : x, place.y == 1 ? -y : y};
    Vector2 pivot = ownPivot.value_or(place), size{width, height};
    // 200 by 80 at the upper right corner with x = 10, y = 20 gives offsets (-210, -100) and (-10,
    // -20).
    return {place, place, pivot, position - pivot * size, position + (Vector2{1, 1} - pivot) * size};
}

Placement Docked(Vector2 side, float thickness, Margins margins) {
    Placement placement = Stretched(margins);
    placement.pivot = side;
    auto hold = [&](float Vector2::*axis) {
        placement.anchorMin.*axis = placement.anchorMax.*axis = side.*axis;
        // Only the margin at the docked side counts on this axis: 50 thick at the top with margin
        // 10 gives -60 and -10.
        if (side.*axis == 1)
            placement.offsetMin.*axis = placement.offsetMax.*axis - thickness;
        else
            placement.offsetMax.*axis = placement.offsetMin.*axis + thickness;
    };
    hold(side.x == 0.5f ? &Vector2::y : &Vector2::x);
    return placement;
}

Placement Stretched(Margins margins) {
    // Offsets point right and up, so insets from the right and top are negative.
    return {Place::BottomLeft,
            Place::TopRight,
            Place::Center,
            {margins.left, margins.bottom},
            {-margins.right, -margins.top}};
}

void Node::Place(const Placement& placement) {
    auto& rectangle = object->Rect();
    rectangle.SetAnchors(placement.anchorMin, placement.anchorMax);
    rectangle.SetPivot(placement.pivot);
    rectangle.SetOffsetMin(placement.offsetMin);
    rectangle.SetOffsetMax(placement.offsetMax);
}

} // namespace Engine
