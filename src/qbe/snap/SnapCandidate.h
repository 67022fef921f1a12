#pragma once

#include "SnapPoint.h"

#include <vector>

namespace Programming {

// A possible snap. Each pair connects a point of the dragged blocks to a point of a block on the canvas (`Placed`).
// The blocks may change after the candidate was found, so `SnapModelLogic::SnapFromCandidate` checks it again.
struct SnapCandidate {
    struct SnapPair {
        Engine::Ref<SnapPoint> Dragged;
        Engine::Ref<SnapPoint> Placed;

        friend bool operator==(const SnapPair&, const SnapPair&) = default;
    };

    SnapPair MainPair;
    std::vector<SnapPair> ExtraPairs{};
    // True if the user drags the blocks. If this snap then plugs a reporter into a parameter, the value of the
    // parameter is copied to those parameters of the reporter that have `InheritMinMaxValues`.
    bool UpdateInheritedParameter = false;
    Engine::Vector2 Position{}; // where the placed point is; a drag uses it to find the closest snap

    // Whether the dragged blocks would be inserted between two connected blocks. Attaching them behind the last block
    // of a lane does not count.
    bool IsMiddleSnap() const;
    // Returns the pair that connects the opposite end of an inserted strip, or null if that end stays free. `MainPair`
    // connects only one end.
    const SnapPair* OtherPair() const;
    // Connects all pairs, but does not move or resize the views.
    void Apply() const;

    friend bool operator==(const SnapCandidate& a, const SnapCandidate& b) {
        return a.MainPair == b.MainPair && a.ExtraPairs == b.ExtraPairs;
    }
};

std::string ToText(const SnapCandidate& candidate);

} // namespace Programming
