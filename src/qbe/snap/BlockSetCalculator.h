#pragma once

#include "FormulaEnvironment.h"
#include "ISnapBlock.h"

#include <span>

namespace Programming {

// A block that was found by following connections, with the two points of the connection that led to it.
struct ConnectedBlock {
    std::shared_ptr<ISnapBlock> Block;
    Engine::Ref<SnapPoint> BlockSnapPoint{}; // the block's own point; can be null for the first block
    Engine::Ref<SnapPoint> CauseSnapPoint{}; // the point to which `BlockSnapPoint` is or will be connected
    ISnapBlock* ParentBlock = nullptr;       // the enclosing block, if it is known
};

// A list of connected blocks, in the order in which they were found. A block can occur twice.
using ConnectedBlocks = std::vector<ConnectedBlock>;

// Finds the blocks and points that have to be updated when the user picks up, connects or resizes blocks.
namespace BlockSetCalculator {

// Returns `heldBlock` and all blocks that move along when it is picked up. Does not disconnect them yet, but adds those
// points of the remaining blocks that have to be disconnected to `disconnectedPoints`.
ConnectedBlocks PickUpSet(ISnapBlock& heldBlock, std::vector<SnapPoint*>& disconnectedPoints);
// Return the block and all blocks that are connected to it, directly or through others. For a block in a lane, this
// includes the enclosing block, but not the blocks before the enclosing block.
ConnectedBlocks ConnectedBlockSet(ConnectedBlock initial);
ConnectedBlocks ConnectedBlockSetFromBlock(ISnapBlock& initial);
// Returns the first block of the strip that contains `block`. If `block` is inside another block, returns the first
// block of the outermost strip instead.
ISnapBlock& InitialSnapBlockInBlockSet(ISnapBlock& block);
ConnectedBlocks BlocksPushedByResizing(std::span<SnapPoint* const> redimensionedPoints,
                                       FormulaEnvironment& environment);
// Return the points whose sizes have to be recalculated, either when `candidate` is connected, or after a change at
// `changedPoints`.
std::vector<SnapPoint*> AffectedSnapPoints(const SnapCandidate& candidate);
std::vector<SnapPoint*> AffectedSnapPoints(std::span<SnapPoint* const> changedPoints, FormulaEnvironment& environment);

} // namespace BlockSetCalculator

} // namespace Programming
