#pragma once

#include "FormulaEnvironment.h"
#include "ISnapBlock.h"

#include <optional>
#include <span>

// How blocks connect, come apart, and move and grow with each other. Nothing here keeps state: all of it stands in the
// snap points.
namespace Programming {

// One snap that is possible: a dragged and a placed point, and the further pairs that complete the rewiring.
struct SnapCandidate {
    struct SnapPair {
        SnapPoint* Dragged;
        SnapPoint* Placed;
        CommonSnapPointBehaviour::ConnectAction Connect;

        friend bool operator==(const SnapPair& a, const SnapPair& b) {
            return a.Dragged == b.Dragged && a.Placed == b.Placed;
        }
    };

    SnapPair MainPair;
    std::vector<SnapPair> ExtraPairs{};
    Engine::Vector2 Position{}; // of the placed point, for the search under a finger

    // The dragged blocks go between two that are connected now.
    bool IsMiddleSnap() const;
    // The pair that takes what the main pair's points were connected to.
    const SnapPair* OtherPair() const;
    // Connects all pairs. Views neither move nor grow.
    void Apply() const;

    friend bool operator==(const SnapCandidate& a, const SnapCandidate& b) {
        return a.MainPair == b.MainPair && a.ExtraPairs == b.ExtraPairs;
    }
};

std::string ToText(const SnapCandidate& candidate);

// A block of a set, and how the set came to it.
struct ConnectedBlock {
    std::shared_ptr<ISnapBlock> Block;
    SnapPoint* BlockSnapPoint = nullptr; // its own point, none for the first
    SnapPoint* CauseSnapPoint = nullptr; // what that point is, or will be, connected to
    ISnapBlock* ParentBlock = nullptr;   // that encloses it, as far as known
};

// Parents before children; a block may be there twice.
using ConnectedBlocks = std::vector<ConnectedBlock>;

struct PickedUpBlocks {
    ConnectedBlocks Blocks;
    std::vector<SnapPoint*> EdgePoints;         // that may start a snap
    std::vector<SnapPoint*> DisconnectedPoints; // of the blocks that stayed
};

// What one snap moves and sizes, planned before it changes anything.
struct BlockPositioningInfo {
    ConnectedBlocks DraggedBlocks;
    ConnectedBlocks PlacedBlocksToPush;
    std::vector<SnapPoint*> SnapPointsToRedimension;
};

class SnapModelLogic {
public:
    // None when the two do not go together there. `updateInheritedParameter` when a person drags.
    static std::optional<SnapCandidate> ValidateSnapCandidate(SnapPoint& dragged, SnapPoint& placed,
                                                              bool updateInheritedParameter);

    // Makes the two ends of an inner sequence know each other.
    static void ConnectInnerPair(SnapPoint& innerA, SnapPoint& innerB);

    // Takes a block off its place, with all that hangs from it.
    static PickedUpBlocks PickUp(ISnapBlock& heldBlock);

    static BlockPositioningInfo CalculateBlocksToPosition(const SnapCandidate& candidate);
    // Plans, connects, and moves the views.
    static void SnapFromCandidate(const SnapCandidate& candidate);

    // Computes the sizes anew from this point outwards, as far as they change.
    static void PropagateDimensionChanges(SnapPoint& point);
    // Hands a point's size to its block's view.
    static void AdjustSize(SnapPoint& point, FormulaEnvironment& environment, bool onlyVisual);

private:
    friend struct SnapCandidate;
    static void Connect(SnapPoint& first, SnapPoint& second);
    static void DisconnectSet(std::span<SnapPoint* const> points);
};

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

// Brings views in line with the blocks. Blocks without a view are passed over; `onlyVisual` for previews.
namespace SnapEngineUtil {

void PositionAllBlocks(const BlockPositioningInfo& info);
void PositionBlocks(const ConnectedBlocks& blocks, bool onlyVisual);
void RedimensionBlocks(const ConnectedBlocks& blocks, FormulaEnvironment& environment, bool onlyVisual);
void RedimensionSnapPoints(std::span<SnapPoint* const> points, FormulaEnvironment& environment, bool onlyVisual);
void SetGhostsAtCurrentPosition(const ConnectedBlocks& blocks, Engine::Object& ghostParent);
void RemoveGhosts(const ConnectedBlocks& blocks, bool cleanup);

} // namespace SnapEngineUtil

} // namespace Programming
