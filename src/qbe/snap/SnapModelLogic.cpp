#include "SnapModelLogic.h"

#include "SnapSystemFacade.h"

#include <algorithm>
#include <stdexcept>

namespace Programming {

using SnapPair = SnapCandidate::SnapPair;

namespace {

PhysicalDirection DirectionOf(const SnapPoint& point) {
    return point.Attributes.PhysicalDirection;
}

std::optional<SnapPair> CreateSnapPair(SnapPoint* dragged, SnapPoint* placed, bool updateInheritedParameter = false) {
    if (!dragged || !placed)
        return std::nullopt;
    auto connect = placed->Matches(*dragged, false, updateInheritedParameter);
    if (!connect)
        return std::nullopt;
    return SnapPair{dragged, placed, std::move(connect)};
}

bool RejectsMiddleSnapping(const SnapPoint& point) {
    return point.IsSocket() && !point.Behaviour->AllowsMiddleSnapping();
}

// The one outer point of the block that faces there; none when there are several.
SnapPoint* SnapPointAtSide(const ISnapBlock& block, PhysicalDirection direction) {
    SnapPoint* found = nullptr;
    for (auto& point : block.SnapPoints) {
        if (point->IsInner() || DirectionOf(*point) != direction)
            continue;
        if (found)
            return nullptr;
        found = point.get();
    }
    return found;
}

// The last point of the strip in that direction.
SnapPoint* SnapPointAtEnd(const ISnapBlock& block, PhysicalDirection direction, bool allowGoToParent,
                          bool allowStoppingBeforeEnd) {
    auto point = SnapPointAtSide(block, direction), last = point;
    while (point) {
        if (!point->IsConnected())
            return point;
        auto peer = point->ConnectedTo();
        if (peer->IsInner() && !allowGoToParent)
            return point;
        last = point;
        point = SnapPointAtSide(peer->SnapBlock, direction);
    }
    return allowStoppingBeforeEnd ? last : nullptr;
}

void CheckPoint(const SnapPoint& point) {
    if (point.IsInner() && !point.ConnectedTo())
        throw std::invalid_argument("Unconnected inner snap-point: " + point.FullName());
}

// The dragged block goes around the strip that the placed point belongs to.
std::optional<SnapCandidate> ValidateAroundSnap(SnapPoint& dragged, SnapPoint& placed) {
    auto& configuration = SnapSystemConfiguration::Current();
    if (configuration.DisallowAroundSnap || dragged.IsConnected())
        return std::nullopt;
    bool mayStop = configuration.SpecialCaseStripEndsWhenAroundSnapping;
    auto end = SnapPointAtEnd(placed.SnapBlock, DirectionOf(dragged), true, mayStop);
    if (!end)
        return std::nullopt;
    auto start = SnapPointAtEnd(end->SnapBlock, DirectionOf(placed), true, mayStop);
    auto main = CreateSnapPair(&dragged, start);
    auto last = CreateSnapPair(dragged.InnerPeer(), end);
    if (!main || !last)
        return std::nullopt;
    SnapCandidate candidate{std::move(*main), {std::move(*last)}};
    // What came before and after the strip is now before and after the dragged block.
    auto reconnect = [&](SnapPoint& point) {
        if (!point.IsConnected())
            return true;
        auto pair =
            CreateSnapPair(SnapPointAtEnd(dragged.SnapBlock, DirectionOf(point), false, false), point.ConnectedTo());
        if (pair)
            candidate.ExtraPairs.push_back(std::move(*pair));
        return pair.has_value();
    };
    if (!reconnect(*start) || !reconnect(*end))
        return std::nullopt;
    return candidate;
}

// A free point that never starts a snap.
bool IsPassive(const SnapPoint& point) {
    return point.IsSocket() && (point.Attributes.Sticky || point.IsInner());
}

std::vector<SnapPoint*> EdgePoints(const ConnectedBlocks& blocks) {
    std::vector<SnapPoint*> points;
    int innerCount = 0;
    for (auto& entry : blocks)
        for (auto& point : entry.Block->SnapPoints) {
            if (point->IsConnected() || IsPassive(*point) || (point->IsInner() && blocks.size() != 1))
                continue;
            innerCount += point->IsInner();
            points.push_back(point.get());
        }
    if (innerCount > 1)
        std::erase_if(points, [](auto point) { return point->IsInner(); });
    return points;
}

// True when the stored size changed.
bool Recompute(SnapPoint& point) {
    NormalFormulaEnvironment environment;
    auto dimensions = environment.Evaluate(point);
    if (dimensions == point.CurrentDimensions)
        return false;
    point.CurrentDimensions = dimensions;
    return true;
}

} // namespace

std::optional<SnapCandidate> SnapModelLogic::ValidateSnapCandidate(SnapPoint& dragged, SnapPoint& placed,
                                                                   bool updateInheritedParameter) {
    CheckPoint(dragged);
    CheckPoint(placed);
    auto main = CreateSnapPair(&dragged, &placed, updateInheritedParameter);
    if (!main)
        return std::nullopt;
    if (dragged.IsInner())
        return ValidateAroundSnap(dragged, placed);
    if (dragged.ConnectedTo())
        return std::nullopt;
    SnapCandidate candidate{std::move(*main), {}};
    auto next = placed.ConnectedTo();
    if (!next)
        return candidate;
    if (RejectsMiddleSnapping(placed) || RejectsMiddleSnapping(*next))
        return std::nullopt;
    auto pair = CreateSnapPair(SnapPointAtEnd(dragged.SnapBlock, DirectionOf(placed), false, false), next);
    if (!pair)
        return std::nullopt;
    candidate.ExtraPairs.push_back(std::move(*pair));
    return candidate;
}

void SnapModelLogic::Connect(SnapPoint& first, SnapPoint& second) {
    first.SetConnectedTo(&second);
    second.SetConnectedTo(&first);
    PropagateDimensionChanges(first);
    PropagateDimensionChanges(second);
}

void SnapModelLogic::ConnectInnerPair(SnapPoint& innerA, SnapPoint& innerB) {
    auto connect = innerA.Matches(innerB, true, false);
    if (!connect || &innerA.SnapBlock != &innerB.SnapBlock || !innerA.IsInner() || !innerB.IsInner())
        throw std::invalid_argument("These are not the ends of one inner sequence: " + innerA.FullName() + ", " +
                                    innerB.FullName());
    innerA.innerPeer = &innerB;
    innerB.innerPeer = &innerA;
    SnapCandidate{{&innerA, &innerB, std::move(connect)}, {}}.Apply();
}

void SnapModelLogic::PropagateDimensionChanges(SnapPoint& start) {
    // Strips can be too long for one call within the other.
    struct Step {
        SnapPoint* changed;
        std::size_t next = 0;
    };
    std::vector<Step> steps;
    auto enter = [&](SnapPoint& point) {
        if (point.SnapBlock.View && Recompute(point))
            steps.push_back({&point});
    };
    enter(start);
    while (!steps.empty()) {
        auto& step = steps.back();
        auto& points = step.changed->SnapBlock.SnapPoints;
        if (step.next == points.size()) {
            steps.pop_back();
            continue;
        }
        auto& point = *points[step.next++];
        if (&point != step.changed && Recompute(point) && point.ConnectedTo())
            enter(*point.ConnectedTo());
    }
}

void SnapModelLogic::DisconnectSet(std::span<SnapPoint* const> points) {
    std::vector<SnapPoint*> changed, innerPoints;
    std::vector<std::shared_ptr<ISnapBlock>> held;
    auto disconnect = [&](SnapPoint& point) {
        held.push_back(point.SnapBlock.Share());
        point.SetConnectedTo(nullptr);
        if (point.IsInner())
            innerPoints.push_back(&point);
        changed.push_back(&point);
    };
    for (auto point : points)
        if (point->IsConnected()) {
            auto& peer = *point->ConnectedTo();
            held.push_back(peer.SnapBlock.Share());
            disconnect(*point);
            disconnect(peer);
        }
    // What is left of an inner sequence closes again.
    for (auto point : innerPoints) {
        if (point->ConnectedTo())
            continue;
        auto target = point->InnerPeer();
        if (target->IsConnected())
            target = SnapPointAtEnd(target->ConnectedTo()->SnapBlock, DirectionOf(*target), false, false);
        if (!target)
            throw std::logic_error("An inner sequence has no end: " + point->FullName());
        Connect(*point, *target);
        changed.push_back(point);
    }
    for (auto point : changed) {
        PropagateDimensionChanges(*point);
        point->Behaviour->OnDisconnect();
    }
}

PickedUpBlocks SnapModelLogic::PickUp(ISnapBlock& heldBlock) {
    PickedUpBlocks picked;
    picked.Blocks = BlockSetCalculator::PickUpSet(heldBlock, picked.DisconnectedPoints);
    DisconnectSet(picked.DisconnectedPoints);
    picked.EdgePoints = EdgePoints(picked.Blocks);
    return picked;
}

BlockPositioningInfo SnapModelLogic::CalculateBlocksToPosition(const SnapCandidate& candidate) {
    auto positioning = &candidate.MainPair;
    if (!positioning->Dragged->IsAnchorPoint())
        for (auto& pair : candidate.ExtraPairs)
            if (pair.Dragged->IsAnchorPoint()) {
                positioning = &pair;
                break;
            }
    BlockPositioningInfo info;
    info.DraggedBlocks = BlockSetCalculator::ConnectedBlockSet(
        {positioning->Dragged->SnapBlock.Share(), positioning->Dragged, positioning->Placed});
    info.SnapPointsToRedimension = BlockSetCalculator::AffectedSnapPoints(candidate);
    HypotheticalFormulaEnvironment environment(candidate);
    info.PlacedBlocksToPush = BlockSetCalculator::BlocksPushedByResizing(info.SnapPointsToRedimension, environment);
    return info;
}

void SnapModelLogic::SnapFromCandidate(const SnapCandidate& candidate) {
    auto info = CalculateBlocksToPosition(candidate);
    candidate.Apply();
    SnapEngineUtil::PositionAllBlocks(info);
}

void SnapModelLogic::AdjustSize(SnapPoint& point, FormulaEnvironment& environment, bool onlyVisual) {
    auto view = point.SnapBlock.View.Get();
    if (!view)
        return;
    auto peer = environment.GetPeerOf(point);
    view->UpdateSizeForSnapPoint(point, environment.Evaluate(point), peer && &peer->SnapBlock != &point.SnapBlock,
                                 onlyVisual);
    if (auto world = view->SnapBlockWorld(); world && world->Observer())
        world->Observer()->OnBlockResized(point.SnapBlock);
}

} // namespace Programming
