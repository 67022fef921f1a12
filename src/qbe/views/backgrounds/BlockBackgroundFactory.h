#pragma once

#include "BlockViewBackgroundHandler.h"
#include "qbe/views/BlockOverlay.h"

namespace Programming {

struct BlockBackground {
    BlockViewBackgroundHandler& Handler;
    std::vector<BlockOverlayContainer> Overlays; // the places where the app can add icons
};

namespace BlockBackgroundFactory {

// Creates the background as the first child of `parent`, which it fills.
BlockBackground CreateBlockBackground(const BlockDefinition& definition, Engine::Object& parent);

} // namespace BlockBackgroundFactory

} // namespace Programming
