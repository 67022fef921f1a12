#pragma once

#include "SnapCandidate.h"
#include "SnapEngineUtil.h"

#include <optional>

// The rules for connecting and disconnecting blocks, and for moving and resizing connected blocks. All state is stored
// in the snap points.
namespace Programming {

struct PickedUpBlocks {
    ConnectedBlocks Blocks;
    std::vector<SnapPoint*> EdgePoints;         // free points that can snap to other blocks
    std::vector<SnapPoint*> DisconnectedPoints; // points of the remaining blocks that lost their connection
};

class SnapModelLogic {
public:
    // Returns the `SnapCandidate` that connects the two points, or an empty value if they do not fit together.
    // `updateInheritedParameter` is stored in the candidate.
    static std::optional<SnapCandidate> ValidateSnapCandidate(SnapPoint& dragged, SnapPoint& placed,
                                                              bool updateInheritedParameter);

    // Links the start and the end of a new, empty lane.
    static void ConnectInnerPair(SnapPoint& innerA, SnapPoint& innerB);

    // Removes a block from its place, with all blocks that move along. The remaining blocks close the gap.
    static PickedUpBlocks PickUp(ISnapBlock& heldBlock);
    // Returns all places among `allSnapBlocks` where the user can drop the picked-up blocks.
    static std::vector<SnapCandidate> RelevantSnapCandidates(std::span<const std::shared_ptr<ISnapBlock>> allSnapBlocks,
                                                             const PickedUpBlocks& pickedUp);

    static BlockPositioningInfo CalculateBlocksToPosition(const SnapCandidate& candidate);
    // Connects the blocks and moves their views. Returns false and does nothing if the blocks have changed since the
    // candidate was found and the two points no longer fit.
    static bool SnapFromCandidate(const SnapCandidate& candidate);

    // Recalculates the size of this point. If it has changed, also recalculates the sizes that depend on it. Does
    // nothing while the block has no view.
    static void PropagateDimensionChanges(SnapPoint& point);
    // Passes the size of the point to the view of its block.
    static void AdjustSize(SnapPoint& point, FormulaEnvironment& environment, bool onlyVisual);

private:
    friend struct SnapCandidate;
    struct Change {
        SnapPoint& Point;
        SnapPoint* OldPeer;
    };
    using Changes = std::vector<Change>;
    // Tells the behaviours of the points that their connections have changed. Must be called after all connections are
    // made, so that every listener sees the final state. If one listener throws, the others are still notified.
    static void Tell(const Changes& changes, bool updateInheritedParameter);
    static void Connect(SnapPoint& first, SnapPoint& second);
    static void DisconnectSet(std::span<SnapPoint* const> points);
};

} // namespace Programming
