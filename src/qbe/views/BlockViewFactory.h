#pragma once

#include "BlockOverlay.h"
#include "BlockView.h"
#include "foundation/managers/IManager.h"

namespace Programming {

// Makes the views of blocks. Each belongs to its snap block view, which the canvas owns.
class BlockViewFactory final : public Engine::Trackable, public Common::IManager {
public:
    // Sets up snapping for the canvas.
    void Initialize(const Common::ManagerBundle* managers) override;
    static void SetBlockGhostColor(Engine::Color color);
    static const Engine::MaterialPtr& GhostMaterial();

    // Of any block, wrapped in a snap block view of that world.
    static BlockView& CreateView(const std::shared_ptr<Block>& block, SnapBlockWorld& world);
    // A new block, as a palette drop makes it; none where it is not allowed.
    static BlockView* CreateBlockViewOnCanvas(const std::shared_ptr<BlockDefinition>& definition,
                                              SnapBlockWorld& world);
    // Those that stand for what is handed to a user-made block belong inside it.
    static bool CanCreateCodingBlock(const BlockDefinition& definition);
    // The block comes to lie under the pointer, which drags it from here on.
    static BlockView* InitiateBlockDrag(const std::shared_ptr<BlockDefinition>& definition, Engine::Pointer& pointer);
};

} // namespace Programming
