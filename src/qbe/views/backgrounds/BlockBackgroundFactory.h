#pragma once

#include "BlockViewBackgroundHandler.h"
#include "qbe/views/BlockOverlay.h"

namespace Programming {

struct BlockBackground {
    BlockViewBackgroundHandler& Handler;
    std::vector<BlockOverlayContainer> Overlays; // for icons
};

namespace BlockBackgroundFactory {

// As the first child of the parent, which it fills.
BlockBackground CreateBlockBackground(const BlockDefinition& definition, Engine::Object& parent);

} // namespace BlockBackgroundFactory

} // namespace Programming
