/*
 * Describes what a snap would do to the existing connections, and carries it out on the points.
 * `IsMiddleSnap` and `OtherPair` compare the pairs with the current connections, so their answers
 * are only meaningful before `Apply` replaces these.
 */
#include "SnapCandidate.h"

#include "ISnapBlock.h"
#include "SnapModelLogic.h"

namespace Programming {

bool SnapCandidate::IsMiddleSnap() const {
    // An insertion replaces one connection by two. To put a strip between A and B, the main pair
    // takes one of their points and the single extra pair takes the other, and these two points
    // must still be connected to each other.
    if (ExtraPairs.size() != 1)
        return false;
    auto& placed = *ExtraPairs.front().Placed;
    return placed.IsConnected() && MainPair.Placed == placed.ConnectedTo() &&
           !(placed.IsInner() && placed.Attributes.PhysicalDirection == PhysicalDirection::Left);
}

const SnapCandidate::SnapPair* SnapCandidate::OtherPair() const {
    auto draggedPeer = MainPair.Dragged->ConnectedTo(), placedPeer = MainPair.Placed->ConnectedTo();
    for (auto& pair : ExtraPairs)
        if (pair.Dragged == draggedPeer || pair.Placed == placedPeer)
            return &pair;
    return nullptr;
}

void SnapCandidate::Apply() const {
    std::vector<SnapPair> pairs{MainPair};
    pairs.insert(pairs.end(), ExtraPairs.begin(), ExtraPairs.end());
    // Keeps all blocks alive, because some of them may have no owner until the last pair is connected.
    std::vector<std::shared_ptr<ISnapBlock>> held;
    SnapModelLogic::Changes changes;
    for (auto& pair : pairs) {
        held.push_back(pair.Dragged->SnapBlock.Share());
        held.push_back(pair.Placed->SnapBlock.Share());
        auto &socket = pair.Dragged->IsSocket() ? *pair.Dragged : *pair.Placed,
             &knob = pair.Dragged->IsSocket() ? *pair.Placed : *pair.Dragged;
        // Records the old peers of both points now, because `Connect` overwrites them. `Tell` runs
        // after the last pair is connected, when the new connections are complete.
        changes.push_back({socket, socket.ConnectedTo()});
        changes.push_back({knob, knob.ConnectedTo()});
    }
    for (auto& pair : pairs)
        SnapModelLogic::Connect(*pair.Dragged, *pair.Placed);
    SnapModelLogic::Tell(changes, UpdateInheritedParameter);
}

std::string ToText(const SnapCandidate& candidate) {
    auto text = [](const SnapCandidate::SnapPair& pair) {
        return "[SnapPair: Dragged=" + pair.Dragged->FullName() + ", Placed=" + pair.Placed->FullName() + "]";
    };
    std::string extra;
    for (auto& pair : candidate.ExtraPairs)
        extra += (extra.empty() ? "" : ",") + text(pair);
    return "[SnapCandidate: MainPair=" + text(candidate.MainPair) + ", ExtraPairs=" + extra + "]";
}

} // namespace Programming
