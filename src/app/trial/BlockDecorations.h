#pragma once

#include "qbe/views/BlockOverlay.h"

namespace Kinetra {

// Puts icons and values on the blocks of the gallery.
class BlockDecorations : public Engine::Trackable {
public:
    BlockDecorations();

private:
    void Decorate(const Programming::BlockOverlayConfigContainer& block) const;
};

} // namespace Kinetra
