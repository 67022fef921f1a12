#pragma once

#include "engine/draw/Sprite.h"
#include "qbe/records/BlockKinds.h"

#include <string>

namespace Kinetra {

// A block's own icon, or that of its family; none where neither was drawn.
Engine::SpritePtr LoadBlockIcon(const std::string& typeName, Programming::BlockCategory category);

} // namespace Kinetra
