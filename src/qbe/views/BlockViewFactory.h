#pragma once

#include "BlockOverlay.h"
#include "BlockView.h"
#include "foundation/managers/IManager.h"

namespace Programming {

// Creates the views of blocks. The view of a block has two parts: a `BlockView` draws the block, and the
// `SnapBlockView` around it is what the canvas moves and deletes.
class BlockViewFactory final : public Engine::Trackable, public Common::IManager {
public:
    // Sets up snapping for the canvas.
    void Initialize(const Common::ManagerBundle* managers) override;
    static void SetBlockGhostColor(Engine::Color color);
    static const Engine::MaterialPtr& GhostMaterial();

    // Creates both parts of the view of a block. The outer part belongs to `world`.
    static BlockView& CreateView(const std::shared_ptr<Block>& block, SnapBlockWorld& world);
    // Creates a new block with its view. Returns null if the block is not allowed on the canvas that is being edited.
    static BlockView* CreateBlockViewOnCanvas(const std::shared_ptr<BlockDefinition>& definition,
                                              SnapBlockWorld& world);
    // Whether this block is allowed on the canvas that is being edited. Blocks that only work inside custom blocks,
    // such as their parameters, are not allowed on the main canvas.
    static bool CanCreateCodingBlock(const BlockDefinition& definition);
    // Creates a block under the pointer and begins to drag it. If dragging is not possible now, the new block stays
    // where it is. Returns null if the block is not allowed on the canvas that is being edited.
    static BlockView* InitiateBlockDrag(const std::shared_ptr<BlockDefinition>& definition, Engine::Pointer& pointer);
};

} // namespace Programming
