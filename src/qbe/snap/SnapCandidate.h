#pragma once

#include "SnapPoint.h"

#include <vector>

namespace Programming {

// One snap that is possible: a dragged and a placed point, and the further pairs that complete the rewiring. It may
// wait for a drop while the blocks change.
struct SnapCandidate {
    struct SnapPair {
        Engine::Ref<SnapPoint> Dragged;
        Engine::Ref<SnapPoint> Placed;

        friend bool operator==(const SnapPair&, const SnapPair&) = default;
    };

    SnapPair MainPair;
    std::vector<SnapPair> ExtraPairs{};
    bool UpdateInheritedParameter = false; // a person makes the connection
    Engine::Vector2 Position{};            // of the placed point, for the search under a finger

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

} // namespace Programming
