#pragma once

#include "SnapPoint.h"

#include <vector>

namespace Programming {

// A possible snap: a dragged point, the placed point that it would be connected to, and further pairs that have to be
// connected as well. The blocks may change before the snap is applied.
struct SnapCandidate {
    struct SnapPair {
        Engine::Ref<SnapPoint> Dragged;
        Engine::Ref<SnapPoint> Placed;

        friend bool operator==(const SnapPair&, const SnapPair&) = default;
    };

    SnapPair MainPair;
    std::vector<SnapPair> ExtraPairs{};
    bool UpdateInheritedParameter = false; // true if the user drags the blocks
    Engine::Vector2 Position{};            // of the placed point; for finding the snap that is closest to the finger

    // Whether the dragged blocks would be inserted between two connected blocks.
    bool IsMiddleSnap() const;
    // Returns the extra pair that reconnects what one of the main pair's points is connected to now, or null.
    const SnapPair* OtherPair() const;
    // Connects all pairs, but does not move or resize the views.
    void Apply() const;

    friend bool operator==(const SnapCandidate& a, const SnapCandidate& b) {
        return a.MainPair == b.MainPair && a.ExtraPairs == b.ExtraPairs;
    }
};

std::string ToText(const SnapCandidate& candidate);

} // namespace Programming
