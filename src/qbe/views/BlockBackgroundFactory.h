#pragma once

#include "BlockOverlay.h"
#include "backgrounds/BlockViewBackgroundHandler.h"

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
