#pragma once

#include "ParameterLooks.h"
#include "qbe/views/BlockOverlay.h"

namespace Kinetra {

// As long as this object exists, it adds an icon and values to every new block on the canvas and in the palette.
class KinetraBlockOverlayHandler : public Engine::Trackable {
public:
    explicit KinetraBlockOverlayHandler(std::shared_ptr<KinetraParameterLookProvider> looks);
};

} // namespace Kinetra
