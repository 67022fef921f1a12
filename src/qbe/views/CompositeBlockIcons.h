#pragma once

#include "engine/draw/Sprite.h"
#include "qbe/records/PCompositeBlockDefinition.h"

namespace Programming::CompositeBlockIcons {

// What a user gave to his own block: an item of the icon library, or a picture in the block's folder. Either there is a
// picture, which the record's scope keeps, or a text that says why there is none.
std::pair<Engine::SpritePtr, std::string> GetCompositeSprite(const PCompositeBlockDefinition& block);

} // namespace Programming::CompositeBlockIcons
