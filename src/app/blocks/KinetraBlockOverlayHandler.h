#pragma once

#include "ParameterLooks.h"
#include "qbe/views/BlockOverlay.h"

namespace Kinetra {

// Puts its icon and its values on every block that is made for the canvas or the palette, as long as it exists.
class KinetraBlockOverlayHandler : public Engine::Trackable {
public:
    explicit KinetraBlockOverlayHandler(std::shared_ptr<KinetraParameterLookProvider> looks);
};

} // namespace Kinetra
