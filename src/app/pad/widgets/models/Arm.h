#pragma once

#include "app/pad/widgets/WidgetPlate.h"

namespace Kinetra {

// With a sleeve that never ends on the pad. Its palm, or its fingertips, lie at its place.
inline Engine::Node Arm(float reach) {
    using namespace Engine;
    constexpr float width = 110 * px, length = 100, fromLeft = 64 * px;
    return {"Arm", Anchored(Place::Center, width, length, 0, 0, Vector2{fromLeft / width, 1 - reach / length}),
            Image({.sprite = "pad/scenes/hand.svg", .borderScale = px, .receivesPointer = false})};
}

} // namespace Kinetra
