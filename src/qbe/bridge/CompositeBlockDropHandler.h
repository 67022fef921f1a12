#pragma once

#include "qbe/records/PCompositeBlockDefinition.h"
#include "qbe/snap/SnapBlockWorld.h"

namespace Programming {

// Puts blocks from the canvas into a user-made one, without opening it. The preview canvas, which only pictures show,
// holds what is inside.
class CompositeBlockDropHandler {
public:
    using Blocks = SnapBlockWorld::BlockList;

    // The block that is filled, or none.
    std::shared_ptr<PCompositeBlockDefinition> CompositeBlockDefinition;
    // Since the last `SetupCanvas`.
    bool DropRecorded = false;

    // Fails for what cannot be shown. None empties only the preview.
    void SetupCanvas(std::shared_ptr<PCompositeBlockDefinition> definition);
    void Clear();

    // No block holds itself or another one's parameters, and those of the library stay as they are.
    bool WillAccept(const Blocks& blocks) const;
    // All that hangs together, and its place in the preview's picture: 0 to 1, from the lower left. What is refused
    // goes back to the canvas.
    bool HandleDrop(const Blocks& blocks, Engine::Vector2 viewportSpacePosition);

    void OpenCompositeBlockForEditing() const;
};

} // namespace Programming
