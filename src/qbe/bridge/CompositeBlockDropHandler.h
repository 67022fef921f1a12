#pragma once

#include "qbe/records/PCompositeBlockDefinition.h"
#include "qbe/snap/SnapBlockWorld.h"

namespace Programming {

// Puts blocks from the canvas into a custom block, without opening the custom block. The app shows the inside of the
// custom block as a picture. The blocks for this picture are on the preview canvas, which the window itself never
// shows.
class CompositeBlockDropHandler {
public:
    using Blocks = SnapBlockWorld::BlockList;

    // The custom block that receives the dropped blocks, or null.
    std::shared_ptr<PCompositeBlockDefinition> CompositeBlockDefinition;
    // Whether blocks were dropped since the last `SetupCanvas`.
    bool DropRecorded = false;

    // Shows the inside of the block on the preview canvas, or throws. Null only clears the preview canvas.
    void SetupCanvas(std::shared_ptr<PCompositeBlockDefinition> definition);
    void Clear();

    // Returns whether all these blocks can be put into the custom block. The custom block itself, comments, and blocks
    // that stand for parameters or lanes are refused. Library blocks, and the block that is open on the canvas, accept
    // nothing.
    bool WillAccept(const Blocks& blocks) const;
    // Moves connected blocks into the custom block. The position is relative to the preview picture, from (0, 0) at
    // the lower left to (1, 1). If the blocks are refused, they return to the canvas.
    bool HandleDrop(const Blocks& blocks, Engine::Vector2 viewportSpacePosition);

    void OpenCompositeBlockForEditing() const;
};

} // namespace Programming
