#pragma once

#include "BlockSetCalculator.h"

namespace Programming {

// What one snap moves and sizes, planned before it changes anything.
struct BlockPositioningInfo {
    ConnectedBlocks DraggedBlocks;
    ConnectedBlocks PlacedBlocksToPush;
    std::vector<SnapPoint*> SnapPointsToRedimension;
};

// Brings views in line with the blocks. Blocks without a view are passed over; `onlyVisual` for previews.
namespace SnapEngineUtil {

void PositionAllBlocks(const BlockPositioningInfo& info);
void PositionBlocks(const ConnectedBlocks& blocks, bool onlyVisual);
void RedimensionBlocks(const ConnectedBlocks& blocks, FormulaEnvironment& environment, bool onlyVisual);
void RedimensionSnapPoints(std::span<SnapPoint* const> points, FormulaEnvironment& environment, bool onlyVisual);
// Sizes only the two points that connect each block of the set.
void ResizeBlocks(const ConnectedBlocks& blocks, FormulaEnvironment& environment, bool onlyVisual);
void SetGhostsAtCurrentPosition(const ConnectedBlocks& blocks, Engine::Object& ghostParent);
void RemoveGhosts(const ConnectedBlocks& blocks, bool cleanup);

} // namespace SnapEngineUtil

} // namespace Programming
