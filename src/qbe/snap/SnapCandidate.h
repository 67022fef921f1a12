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
    // Whether a reporter that is plugged into a parameter copies the value of this parameter into its own parameters
    // with `InheritMinMaxValues`. Only true if the user drags the blocks.
    bool UpdateInheritedParameter = false;
    Engine::Vector2 Position{}; // of the placed point; for finding the snap that is closest to the finger

    // Whether the dragged blocks would be inserted between two connected blocks.
    bool IsMiddleSnap() const;
    // If blocks are inserted between two others, the main pair connects them to one of these two. Returns the pair that
    // connects them to the other one, or null if there is none.
    const SnapPair* OtherPair() const;
    // Connects all pairs, but does not move or resize the views.
    void Apply() const;

    friend bool operator==(const SnapCandidate& a, const SnapCandidate& b) {
        return a.MainPair == b.MainPair && a.ExtraPairs == b.ExtraPairs;
    }
};

std::string ToText(const SnapCandidate& candidate);

} // namespace Programming
