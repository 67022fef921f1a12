#pragma once

#include "engine/scene/Component.h"

namespace Engine {

// Add this to a canvas that has a camera and its own sorting order, to draw it on top of everything that is fixed to
// the screen.
struct AboveScreen : Component {};

} // namespace Engine
