#include "SnapCandidate.h"

#include "ISnapBlock.h"
#include "SnapModelLogic.h"

namespace Programming {

using SnapPair = SnapCandidate::SnapPair;

bool SnapCandidate::IsMiddleSnap() const {
    if (ExtraPairs.size() != 1)
        return false;
    auto& placed = *ExtraPairs.front().Placed;
    return placed.IsConnected() && placed.ConnectedTo() == MainPair.Placed &&
           !(placed.IsInner() && placed.Attributes.PhysicalDirection == PhysicalDirection::Left);
}

const SnapPair* SnapCandidate::OtherPair() const {
    auto draggedPeer = MainPair.Dragged->ConnectedTo(), placedPeer = MainPair.Placed->ConnectedTo();
    for (auto& pair : ExtraPairs)
        if (pair.Dragged == draggedPeer || pair.Placed == placedPeer)
            return &pair;
    return nullptr;
}

void SnapCandidate::Apply() const {
    std::vector<SnapPair> pairs{MainPair};
    pairs.insert(pairs.end(), ExtraPairs.begin(), ExtraPairs.end());
    // Until the last pair is connected, some of the blocks may hang from nothing.
    std::vector<std::shared_ptr<ISnapBlock>> held;
    for (auto& pair : pairs) {
        held.push_back(pair.Dragged->SnapBlock.Share());
        held.push_back(pair.Placed->SnapBlock.Share());
    }
    for (auto& pair : pairs)
        SnapModelLogic::Connect(*pair.Dragged, *pair.Placed);
    // Whoever hears of it, and may fail, finds all blocks in their places.
    for (auto& pair : pairs)
        if (pair.Connect)
            pair.Connect();
}

std::string ToText(const SnapCandidate& candidate) {
    auto text = [](const SnapPair& pair) {
        return "[SnapPair: Dragged=" + pair.Dragged->FullName() + ", Placed=" + pair.Placed->FullName() + "]";
    };
    std::string extra;
    for (auto& pair : candidate.ExtraPairs)
        extra += (extra.empty() ? "" : ",") + text(pair);
    return "[SnapCandidate: MainPair=" + text(candidate.MainPair) + ", ExtraPairs=" + extra + "]";
}

} // namespace Programming
