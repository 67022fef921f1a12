/*
 * Brings block views in line with the connections: lists of blocks or points come in, and calls on
 * the blocks' views go out. Sizes take the route through `SnapModelLogic::AdjustSize`, while
 * positions and ghosts go to the view directly. No state is kept here between calls.
 */
#include "SnapEngineUtil.h"

#include "SnapModelLogic.h"

namespace Programming {

namespace SnapEngineUtil {

void PositionAllBlocks(const BlockPositioningInfo& info) {
    NormalFormulaEnvironment environment;
    // Sizes come first, because a resize can shift the points against which the two calls below
    // place their blocks.
    RedimensionSnapPoints(info.SnapPointsToRedimension, environment, false);
    PositionBlocks(info.DraggedBlocks, false);
    PositionBlocks(info.PlacedBlocksToPush, false);
}

void PositionBlocks(const ConnectedBlocks& blocks, bool onlyVisual) {
    // An entry that lacks either point has nothing to be placed against, so its block stays where
    // it is.
    for (auto& entry : blocks)
        if (entry.BlockSnapPoint && entry.CauseSnapPoint && entry.Block->View)
            entry.Block->View->UpdatePositionRelativeTo(*entry.CauseSnapPoint, *entry.BlockSnapPoint, onlyVisual);
}

void RedimensionBlocks(const ConnectedBlocks& blocks, FormulaEnvironment& environment, bool onlyVisual) {
    // No view check is needed here, because `AdjustSize` returns early for a block without a view.
    for (auto& entry : blocks)
        for (auto& point : entry.Block->SnapPoints)
            SnapModelLogic::AdjustSize(*point, environment, onlyVisual);
}

void RedimensionSnapPoints(std::span<SnapPoint* const> points, FormulaEnvironment& environment, bool onlyVisual) {
    for (auto point : points)
        SnapModelLogic::AdjustSize(*point, environment, onlyVisual);
}

void ResizeBlocks(const ConnectedBlocks& blocks, FormulaEnvironment& environment, bool onlyVisual) {
    for (auto& entry : blocks)
        for (auto& point : {entry.BlockSnapPoint, entry.CauseSnapPoint})
            if (point)
                SnapModelLogic::AdjustSize(*point, environment, onlyVisual);
}

void SetGhostsAtCurrentPosition(const ConnectedBlocks& blocks, Engine::Object& ghostParent) {
    for (auto& entry : blocks)
        if (entry.Block->View)
            entry.Block->View->SetGhostAtCurrentPosition(ghostParent);
}

void RemoveGhosts(const ConnectedBlocks& blocks, bool cleanup) {
    for (auto& entry : blocks)
        if (entry.Block->View)
            entry.Block->View->RemoveGhost(cleanup);
}

} // namespace SnapEngineUtil

} // namespace Programming
