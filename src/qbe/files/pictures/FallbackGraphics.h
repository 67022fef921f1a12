#pragma once

#include "engine/draw/Sprite.h"

namespace Programming::FallbackGraphics {

// The picture that replaces pictures that could not be found.
inline Engine::SpritePtr UnknownSprite;

} // namespace Programming::FallbackGraphics
