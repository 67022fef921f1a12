#include "SnapModelLogic.h"

#include "SnapSystemFacade.h"
#include "engine/core/Guard.h"

#include <algorithm>
#include <stdexcept>
#include <unordered_set>

namespace Programming {

using SnapPair = SnapCandidate::SnapPair;

namespace {

PhysicalDirection DirectionOf(const SnapPoint& point) {
    return point.Attributes.PhysicalDirection;
}

std::optional<SnapPair> CreateSnapPair(SnapPoint* dragged, SnapPoint* placed) {
    if (!dragged || !placed || !placed->Matches(*dragged, false))
        return std::nullopt;
    return SnapPair{dragged, placed};
}

bool RejectsMiddleSnapping(const SnapPoint& point) {
    return point.IsSocket() && !point.Behaviour->AllowsMiddleSnapping();
}

// Returns the only outer point of the block that faces in this direction, or null if there are none or several.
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

// Follows the strip in this direction and returns the point at its end. With `allowGoToParent`, continues from the end
// of a lane to the enclosing block. If the last block has no point on this side, like a trigger on its left, returns
// null. With `allowStoppingBeforeEnd`, returns the point that is connected to the last block instead.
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

// A point with which the dragged blocks can snap to others. It remembers the point at the other end of their strip,
// because a drag needs that point often and finding it in a long strip takes time.
class DraggedEdge {
public:
    explicit DraggedEdge(SnapPoint& newPoint) : Point(newPoint) {}
    SnapPoint& Point;

    SnapPoint* FarEnd() {
        if (!farEnd)
            farEnd = SnapPointAtEnd(Point.SnapBlock, SnapPointAttributes::OppositeDirection(DirectionOf(Point)), false,
                                    false);
        return *farEnd;
    }

private:
    std::optional<SnapPoint*> farEnd;
};

// Returns the snap that puts the dragged block around the strip of the placed point. Empty if that is not possible.
std::optional<SnapCandidate> ValidateAroundSnap(SnapPoint& dragged, SnapPoint& placed) {
    auto& configuration = SnapSystemConfiguration::Current();
    if (configuration.DisallowAroundSnap || dragged.IsConnected())
        return std::nullopt;
    bool mayStop = configuration.SpecialCaseStripEndsWhenAroundSnapping;
    auto end = SnapPointAtEnd(placed.SnapBlock, DirectionOf(dragged), true, mayStop);
    if (!end)
        return std::nullopt;
    auto start = SnapPointAtEnd(end->SnapBlock, DirectionOf(placed), true, mayStop);
    auto main = CreateSnapPair(&dragged, start), last = CreateSnapPair(dragged.InnerPeer(), end);
    if (!main || !last)
        return std::nullopt;
    SnapCandidate candidate{*main, {*last}};
    // A block that cannot be enclosed, such as a trigger, is disconnected from the enclosed blocks and connected to the
    // dragged block.
    auto reconnect = [&](SnapPoint& point) {
        if (!point.IsConnected())
            return true;
        auto pair =
            CreateSnapPair(SnapPointAtEnd(dragged.SnapBlock, DirectionOf(point), false, false), point.ConnectedTo());
        if (pair)
            candidate.ExtraPairs.push_back(*pair);
        return pair.has_value();
    };
    if (!reconnect(*start) || !reconnect(*end))
        return std::nullopt;
    return candidate;
}

// Returns the snap with all pairs that are needed to connect the two points. Empty if they cannot be connected.
std::optional<SnapCandidate> Validate(DraggedEdge& edge, SnapPoint& placed) {
    auto& dragged = edge.Point;
    CheckPoint(dragged);
    CheckPoint(placed);
    auto main = CreateSnapPair(&dragged, &placed);
    if (!main)
        return std::nullopt;
    if (dragged.IsInner())
        return ValidateAroundSnap(dragged, placed);
    if (dragged.ConnectedTo())
        return std::nullopt;
    SnapCandidate candidate{*main};
    auto next = placed.ConnectedTo();
    if (!next)
        return candidate;
    if (RejectsMiddleSnapping(placed) || RejectsMiddleSnapping(*next))
        return std::nullopt;
    auto pair = CreateSnapPair(edge.FarEnd(), next);
    if (!pair)
        return std::nullopt;
    candidate.ExtraPairs.push_back(*pair);
    return candidate;
}

// Whether the strip can continue beyond the block that is connected to this point. It cannot continue to the left of a
// trigger, for example, because a trigger has no point there.
bool StripGoesOn(const SnapPoint& point) {
    return point.IsConnected() && SnapPointAtSide(point.ConnectedTo()->SnapBlock, DirectionOf(point));
}

// Whether this free point only receives blocks that are dragged to it, like the socket of a parameter. When its own
// block is dragged, the point does not snap to others.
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

// Recalculates the stored size of the point. Returns whether it has changed.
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
    DraggedEdge edge(dragged);
    auto candidate = Validate(edge, placed);
    if (candidate)
        candidate->UpdateInheritedParameter = updateInheritedParameter;
    return candidate;
}

std::vector<SnapCandidate>
SnapModelLogic::RelevantSnapCandidates(std::span<const std::shared_ptr<ISnapBlock>> allSnapBlocks,
                                       const PickedUpBlocks& pickedUp) {
    std::unordered_set<const ISnapBlock*> held;
    for (auto& entry : pickedUp.Blocks)
        held.insert(entry.Block.get());
    std::vector<DraggedEdge> edges;
    bool canGoAround = false;
    for (auto point : pickedUp.EdgePoints) {
        edges.emplace_back(*point);
        canGoAround = canGoAround || point->IsInner();
    }
    auto& configuration = SnapSystemConfiguration::Current();
    bool refusesMiddle =
        configuration.DisallowMiddleSnap || (canGoAround && configuration.DisallowMiddleSnapWhenAroundSnappable);

    std::vector<SnapCandidate> candidates;
    for (auto& block : allSnapBlocks) {
        if (!block->View || held.contains(block.get()))
            continue;
        for (auto& placed : block->SnapPoints)
            for (auto& edge : edges) {
                // Putting a block around a strip has the same result for each block of the strip, so only the first one
                // is checked.
                if (edge.Point.IsInner() && StripGoesOn(*placed))
                    continue;
                auto candidate = Validate(edge, *placed);
                if (!candidate || (refusesMiddle && candidate->IsMiddleSnap()))
                    continue;
                candidate->UpdateInheritedParameter = true;
                candidates.push_back(std::move(*candidate));
            }
    }
    return candidates;
}

void SnapModelLogic::Tell(const Changes& changes, bool updateInheritedParameter) {
    for (auto& change : changes)
        Engine::Guard("SnapModelLogic", [&] {
            change.Point.Behaviour->OnConnectedTo(change.OldPeer, change.Point.ConnectedTo(), updateInheritedParameter);
        });
}

void SnapModelLogic::Connect(SnapPoint& first, SnapPoint& second) {
    first.SetConnectedTo(&second);
    second.SetConnectedTo(&first);
    PropagateDimensionChanges(first);
    PropagateDimensionChanges(second);
}

void SnapModelLogic::ConnectInnerPair(SnapPoint& innerA, SnapPoint& innerB) {
    if (!innerA.Matches(innerB, true) || &innerA.SnapBlock != &innerB.SnapBlock || !innerA.IsInner() ||
        !innerB.IsInner())
        throw std::invalid_argument("These are not the ends of one inner sequence: " + innerA.FullName() + ", " +
                                    innerB.FullName());
    innerA.innerPeer = &innerB;
    innerB.innerPeer = &innerA;
    SnapCandidate{{&innerA, &innerB}}.Apply();
}

void SnapModelLogic::PropagateDimensionChanges(SnapPoint& start) {
    // Uses a stack of its own instead of recursion, because strips can be very long.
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
    Changes changes;
    std::vector<std::shared_ptr<ISnapBlock>> held;
    for (auto point : points)
        if (auto peer = point->ConnectedTo(); point->IsConnected()) {
            held.push_back(point->SnapBlock.Share());
            held.push_back(peer->SnapBlock.Share());
            changes.push_back({*point, peer});
            changes.push_back({*peer, point});
            point->SetConnectedTo(nullptr);
        }
    // If blocks were removed from a lane, an end of the lane can be free. Connects this end to the blocks that remain
    // in the lane, or to the other end of the lane if none remain.
    for (auto& [point, oldPeer] : changes) {
        if (!point.IsInner() || point.ConnectedTo())
            continue;
        auto target = point.InnerPeer();
        if (target->IsConnected())
            target = SnapPointAtEnd(target->ConnectedTo()->SnapBlock, DirectionOf(*target), false, false);
        if (!target)
            throw std::logic_error("An inner sequence has no end: " + point.FullName());
        Connect(point, *target);
    }
    for (auto& change : changes)
        PropagateDimensionChanges(change.Point);
    Tell(changes, false);
}

PickedUpBlocks SnapModelLogic::PickUp(ISnapBlock& heldBlock) {
    PickedUpBlocks picked;
    picked.Blocks = BlockSetCalculator::PickUpSet(heldBlock, picked.DisconnectedPoints);
    DisconnectSet(picked.DisconnectedPoints);
    picked.EdgePoints = EdgePoints(picked.Blocks);

    NormalFormulaEnvironment environment;
    auto affected = BlockSetCalculator::AffectedSnapPoints(picked.DisconnectedPoints, environment);
    auto pushed = BlockSetCalculator::BlocksPushedByResizing(affected, environment);
    SnapEngineUtil::RedimensionSnapPoints(affected, environment, false);
    SnapEngineUtil::PositionBlocks(pushed, false);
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

bool SnapModelLogic::SnapFromCandidate(const SnapCandidate& found) {
    auto dragged = found.MainPair.Dragged.Get(), placed = found.MainPair.Placed.Get();
    if (!dragged || !placed || !placed->SnapBlock.View)
        return false;
    // During a drag, another finger can attach the placed block to the dragged blocks. This snap would then connect
    // the strip to itself.
    using BlockSetCalculator::InitialSnapBlockInBlockSet;
    if (&InitialSnapBlockInBlockSet(dragged->SnapBlock) == &InitialSnapBlockInBlockSet(placed->SnapBlock))
        return false;
    auto candidate = ValidateSnapCandidate(*dragged, *placed, found.UpdateInheritedParameter);
    if (!candidate)
        return false;
    auto info = CalculateBlocksToPosition(*candidate);
    candidate->Apply();
    SnapEngineUtil::PositionAllBlocks(info);
    return true;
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
