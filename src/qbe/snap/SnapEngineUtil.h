#pragma once

#include "BlockSetCalculator.h"

namespace Programming {

// The blocks to move and the points to resize for one snap. Calculated before the connections change.
struct BlockPositioningInfo {
    ConnectedBlocks DraggedBlocks;
    ConnectedBlocks PlacedBlocksToPush;
    std::vector<SnapPoint*> SnapPointsToRedimension;
};

// Updates the views of blocks. `onlyVisual` is true for previews, which do not change the actual positions and sizes.
// Blocks without a view are skipped.
namespace SnapEngineUtil {

void PositionAllBlocks(const BlockPositioningInfo& info);
void PositionBlocks(const ConnectedBlocks& blocks, bool onlyVisual);
void RedimensionBlocks(const ConnectedBlocks& blocks, FormulaEnvironment& environment, bool onlyVisual);
void RedimensionSnapPoints(std::span<SnapPoint* const> points, FormulaEnvironment& environment, bool onlyVisual);
// Only updates the sizes at the connections through which the blocks were found (`BlockSnapPoint` and
// `CauseSnapPoint`), while `RedimensionBlocks` updates the sizes at all points of the blocks.
void ResizeBlocks(const ConnectedBlocks& blocks, FormulaEnvironment& environment, bool onlyVisual);
void SetGhostsAtCurrentPosition(const ConnectedBlocks& blocks, Engine::Object& ghostParent);
void RemoveGhosts(const ConnectedBlocks& blocks, bool cleanup);

} // namespace SnapEngineUtil

} // namespace Programming
