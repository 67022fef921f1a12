#pragma once

#include "engine/draw/Sprite.h"

namespace Programming::FallbackGraphics {

// What stands wherever a picture could not be found.
inline Engine::SpritePtr UnknownSprite;

} // namespace Programming::FallbackGraphics
