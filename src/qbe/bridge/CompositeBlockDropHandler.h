#pragma once

#include "qbe/records/PCompositeBlockDefinition.h"
#include "qbe/snap/SnapBlockWorld.h"

namespace Programming {

// Lets the user drop blocks into a custom block without opening it, onto a picture of its inside. The preview canvas
// holds the blocks for this picture; the window does not show it.
class CompositeBlockDropHandler {
public:
    using Blocks = SnapBlockWorld::BlockList;

    // The custom block that receives the dropped blocks, or null.
    std::shared_ptr<PCompositeBlockDefinition> CompositeBlockDefinition;
    // Whether blocks were dropped since the last `SetupCanvas`.
    bool DropRecorded = false;

    // Puts the inside of a custom block on the preview canvas. Throws if no project is open, or if the blocks cannot be
    // created. Null only clears the preview canvas.
    void SetupCanvas(std::shared_ptr<PCompositeBlockDefinition> definition);
    void Clear();

    // Returns whether all these blocks can be put into the custom block. Refuses the custom block itself, comments, and
    // blocks that stand for parameters or lanes. Refuses all blocks if the custom block is from the block library, or
    // if its inside is open on the canvas.
    bool WillAccept(const Blocks& blocks) const;
    // Moves connected blocks into the custom block. The position is relative to the preview picture, from (0, 0) at
    // the lower left to (1, 1). If the blocks are refused, they return to the canvas.
    bool HandleDrop(const Blocks& blocks, Engine::Vector2 viewportSpacePosition);

    void OpenCompositeBlockForEditing() const;
};

} // namespace Programming
