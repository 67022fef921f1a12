#pragma once

#include "SnapPoint.h"

#include <vector>

namespace Programming {

// A possible snap. Each pair connects a point of the dragged blocks to a point of a block on the canvas (`Placed`). The
// blocks may change before the snap is applied.
struct SnapCandidate {
    struct SnapPair {
        Engine::Ref<SnapPoint> Dragged;
        Engine::Ref<SnapPoint> Placed;

        friend bool operator==(const SnapPair&, const SnapPair&) = default;
    };

    SnapPair MainPair;
    std::vector<SnapPair> ExtraPairs{};
    // True if the user drags the blocks. A reporter that is plugged into a parameter then takes over its value: it
    // copies the value into its own parameters with `InheritMinMaxValues`.
    bool UpdateInheritedParameter = false;
    Engine::Vector2 Position{}; // of the placed point; for finding the snap that is closest to the finger

    // Whether the dragged blocks would be inserted between two connected blocks. Attaching them behind the last block
    // of a lane does not count.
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
