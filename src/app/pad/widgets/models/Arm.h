#pragma once

#include "app/pad/widgets/WidgetPlate.h"

namespace Kinetra {

// Returns an arm with a hand. `reach` is the distance from the position of the node to the fingertips. The sleeve is
// longer than the pad is high, so its end is never visible.
inline Engine::Node Arm(float reach) {
    using namespace Engine;
    constexpr float width = 110 * px, length = 100, fromLeft = 64 * px;
    return {"Arm", Anchored(Place::Center, width, length, 0, 0, Vector2{fromLeft / width, 1 - reach / length}),
            Image({.sprite = "pad/scenes/hand.svg", .borderScale = px, .receivesPointer = false})};
}

} // namespace Kinetra
