#pragma once

#include "engine/draw/Sprite.h"
#include "qbe/views/BlockOverlay.h"

namespace Kinetra {

// Returns the icon of this type of block, or that of its category. Returns null if both are missing.
Engine::SpritePtr LoadBlockIcon(const std::string& typeName, Programming::BlockCategory category);

// Adds the icon to a block. A custom block without an icon of its own shows its number.
void AddBlockIcon(const Programming::BlockOverlayConfigContainer& block, Engine::Object& body);

} // namespace Kinetra
