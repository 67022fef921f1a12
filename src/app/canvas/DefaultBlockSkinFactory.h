#pragma once

#include "qbe/views/BlockSkins.h"

namespace Kinetra {

// The packaged picture of a piece.
Engine::SpritePtr LoadBlockSkin(Programming::BlockSkinSpriteID id);

} // namespace Kinetra
