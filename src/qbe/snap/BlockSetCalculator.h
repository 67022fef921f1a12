#pragma once

#include "FormulaEnvironment.h"
#include "ISnapBlock.h"

#include <span>

namespace Programming {

// A block of a set, and how the set came to it.
struct ConnectedBlock {
    std::shared_ptr<ISnapBlock> Block;
    Engine::Ref<SnapPoint> BlockSnapPoint{}; // its own point, none for the first
    Engine::Ref<SnapPoint> CauseSnapPoint{}; // what that point is, or will be, connected to
    ISnapBlock* ParentBlock = nullptr;       // that encloses it, as far as known
};

// Parents before children; a block may be there twice.
using ConnectedBlocks = std::vector<ConnectedBlock>;

// Which blocks and points an operation concerns.
namespace BlockSetCalculator {

// What travels with a block that is picked up, and the points of others that it then leaves.
ConnectedBlocks PickUpSet(ISnapBlock& heldBlock, std::vector<SnapPoint*>& disconnectedPoints);
// Everything that hangs together with the block.
ConnectedBlocks ConnectedBlockSet(ConnectedBlock initial);
ConnectedBlocks ConnectedBlockSetFromBlock(ISnapBlock& initial);
// The block from which this one and all others of its set hang.
ISnapBlock& InitialSnapBlockInBlockSet(ISnapBlock& block);
ConnectedBlocks BlocksPushedByResizing(std::span<SnapPoint* const> redimensionedPoints,
                                       FormulaEnvironment& environment);
// The points whose sizes the candidate would change, or follow from the changed points.
std::vector<SnapPoint*> AffectedSnapPoints(const SnapCandidate& candidate);
std::vector<SnapPoint*> AffectedSnapPoints(std::span<SnapPoint* const> changedPoints, FormulaEnvironment& environment);

} // namespace BlockSetCalculator

} // namespace Programming
