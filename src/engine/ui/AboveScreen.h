#pragma once

#include "engine/scene/Component.h"

namespace Engine {

// Beside a canvas with an order of its own: it is drawn after all that is fixed to the screen, though a camera shows
// it.
struct AboveScreen : Component {};

} // namespace Engine
