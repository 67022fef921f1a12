#pragma once

#include "engine/draw/Sprite.h"
#include "qbe/records/PCompositeBlockDefinition.h"

namespace Programming::CompositeBlockIcons {

// Returns the icon of a custom block: an item of the icon library, or a picture in the block's folder. If it cannot be
// loaded, returns null and an error message. The block's `resourceScope` keeps the picture loaded.
std::pair<Engine::SpritePtr, std::string> GetCompositeSprite(const PCompositeBlockDefinition& block);

} // namespace Programming::CompositeBlockIcons
