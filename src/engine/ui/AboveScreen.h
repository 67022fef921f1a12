#pragma once

#include "engine/scene/Component.h"

namespace Engine {

// Draws a canvas that lies in the world on top of everything that is fixed to the screen, instead of below it. Add this
// to a canvas that has a camera and its own sorting order.
struct AboveScreen : Component {};

} // namespace Engine
