#pragma once

#include "FormulaEnvironment.h"
#include "ISnapBlock.h"

#include <span>

namespace Programming {

// A block of a set, and how the set came to it.
struct ConnectedBlock {
    std::shared_ptr<ISnapBlock> Block;
    SnapPoint* BlockSnapPoint = nullptr; // its own point, none for the first
    SnapPoint* CauseSnapPoint = nullptr; // what that point is, or will be, connected to
    ISnapBlock* ParentBlock = nullptr;   // that encloses it, as far as known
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
// That all others hang from.
ISnapBlock& InitialSnapBlockInBlockSet(const ConnectedBlocks& blocks);
ConnectedBlocks BlocksPushedByResizing(std::span<SnapPoint* const> redimensionedPoints,
                                       FormulaEnvironment& environment);
// Whose sizes the candidate would change, or follow from the changed points.
std::vector<SnapPoint*> AffectedSnapPoints(const SnapCandidate& candidate);
std::vector<SnapPoint*> AffectedSnapPoints(std::span<SnapPoint* const> changedPoints, FormulaEnvironment& environment);

} // namespace BlockSetCalculator

} // namespace Programming
