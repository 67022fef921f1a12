#pragma once

#include "SnapCandidate.h"
#include "SnapEngineUtil.h"

#include <optional>

// How blocks connect, come apart, and move and grow with each other. Nothing here keeps state: all of it stands in the
// snap points.
namespace Programming {

struct PickedUpBlocks {
    ConnectedBlocks Blocks;
    std::vector<SnapPoint*> EdgePoints;         // that may start a snap
    std::vector<SnapPoint*> DisconnectedPoints; // of the blocks that stayed
};

class SnapModelLogic {
public:
    // None when the two do not go together there. `updateInheritedParameter` when a person drags.
    static std::optional<SnapCandidate> ValidateSnapCandidate(SnapPoint& dragged, SnapPoint& placed,
                                                              bool updateInheritedParameter);

    // Makes the two ends of an inner sequence know each other.
    static void ConnectInnerPair(SnapPoint& innerA, SnapPoint& innerB);

    // Takes a block off its place, with all that hangs from it. What it leaves closes up.
    static PickedUpBlocks PickUp(ISnapBlock& heldBlock);
    // All places among these blocks where the picked-up ones can go, when a person drags.
    static std::vector<SnapCandidate> RelevantSnapCandidates(std::span<const std::shared_ptr<ISnapBlock>> allSnapBlocks,
                                                             const PickedUpBlocks& pickedUp);

    static BlockPositioningInfo CalculateBlocksToPosition(const SnapCandidate& candidate);
    // Connects, and moves the views. False, and nothing happens, when the blocks have changed since the candidate was
    // found and the two points no longer go together.
    static bool SnapFromCandidate(const SnapCandidate& candidate);

    // Computes the sizes anew from this point outwards, as far as they change.
    static void PropagateDimensionChanges(SnapPoint& point);
    // Hands a point's size to its block's view.
    static void AdjustSize(SnapPoint& point, FormulaEnvironment& environment, bool onlyVisual);

private:
    friend struct SnapCandidate;
    struct Change {
        SnapPoint& Point;
        SnapPoint* OldPeer;
    };
    using Changes = std::vector<Change>;
    // Once all connections are made: whoever listens finds every block in its place, and if one fails, the others are
    // told all the same.
    static void Tell(const Changes& changes, bool updateInheritedParameter);
    static void Connect(SnapPoint& first, SnapPoint& second);
    static void DisconnectSet(std::span<SnapPoint* const> points);
};

} // namespace Programming
