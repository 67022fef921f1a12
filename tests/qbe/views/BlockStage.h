/*
 * Sets up a canvas on which tests build blocks in the model, show them and touch them. A test
 * calls `Make` and `Attach` first and then `Show`, which gives views to the whole connected set;
 * `PlaceOf` and touches need those views. World y grows upwards, so a block shown at {200, 700}
 * reaches down from there.
 */
#pragma once

#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/model/BlockModelFactory.h"
#include "qbe/snap/SnapSystemFacade.h"
#include "qbe/views/BlockViewFactory.h"
#include "qbe/views/SnapBlockView.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/ui/TouchStage.h"

namespace Programming {

// A canvas with views of blocks that react to touches. One canvas unit is one pixel.
class BlockStage : public TouchStage {
protected:
    FixedWidthShaper shaper;
    BlockDefinitionManager definitions;
    SnapBlockManager blocks;
    SnapSystemFacade snapping;
    BlockViewFactory views;

    BlockStage() {
        definitions.Initialize(nullptr);
        blocks.Initialize(nullptr);
        snapping.Initialize(nullptr);
        views.Initialize(nullptr);
        SnapSystemConfiguration::Current().ProgrammingParentTransform = canvas.GetObject();
        canvas.GetObject().Rect().SetPivot({0, 1});
    }
    void TearDown() override {
        // The blocks go first, before the base class takes down the stage.
        blocks.DeleteAllSnapBlocks();
        TouchStage::TearDown();
    }

    static std::shared_ptr<Block> Make(std::string_view typeName) { return BlockModelFactory::CreateBlock(typeName); }

    static std::shared_ptr<Block> Attach(Block& block, std::string_view point, std::string_view typeName) {
        auto added = Make(typeName);
        SnapSystemFacade::AttachSnapPoint(*added->AnchorSnapPoint, *block.GetSnapPointByName(point));
        return added;
    }

    // Shows a block and all blocks that are connected to it, directly or through others.
    BlockView& Show(Block& first, Vector2 position = {200, 700}) {
        // Blocks that already have a view keep it, so `Show` can be called again after more blocks
        // were attached.
        for (auto& entry : BlockSetCalculator::ConnectedBlockSetFromBlock(first))
            if (!entry.Block->View)
                BlockViewFactory::CreateView(std::static_pointer_cast<Block>(entry.Block), blocks);
        blocks.PositionAndPlaceStrip(*first.View, position);
        // Throws `std::bad_cast` if the content is no `BlockView`.
        return dynamic_cast<BlockView&>(*first.View->ContentView());
    }

    static Vector2 PlaceOf(const SnapPoint& point) { return point.AttachPoint->Rect().WorldPosition().Flat(); }
};

} // namespace Programming
