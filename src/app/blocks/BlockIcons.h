#pragma once

#include "engine/draw/Sprite.h"
#include "qbe/views/BlockOverlay.h"

namespace Kinetra {

// A block's own icon, or that of its family; none where neither was drawn.
Engine::SpritePtr LoadBlockIcon(const std::string& typeName, Programming::BlockCategory category);

// Puts the icon on the face of a block. One that a user made without choosing an icon shows its number.
void AddBlockIcon(const Programming::BlockOverlayConfigContainer& block, Engine::Object& body);

} // namespace Kinetra
