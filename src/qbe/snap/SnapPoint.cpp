/*
 * Keeps the links between snap points and the block ownership that follows from them. `Matches`
 * tells whether two points fit, and `SetConnectedTo` sets one side of a link, so a full connection
 * takes a call on each point. Blocks given up by a changed link or a destroyed point go through
 * `Release`, which works off a per-thread list.
 */
#include "SnapPoint.h"

#include "ISnapBlock.h"
#include "engine/scene/Object.h"

#include <utility>

namespace Programming {

namespace {

// Releases a block. The blocks that it owns are then released one after the other, because nested destructors of a very
// long strip would overflow the call stack.
void Release(std::shared_ptr<ISnapBlock> block) {
    static thread_local std::vector<std::shared_ptr<ISnapBlock>>* releasing = nullptr;
    if (!block)
        return;
    // A nested call, made when a block destroyed below takes its points with it, only queues its
    // block for the outermost call.
    if (releasing) {
        releasing->push_back(std::move(block));
        return;
    }
    std::vector<std::shared_ptr<ISnapBlock>> waiting;
    waiting.push_back(std::move(block));
    releasing = &waiting;
    while (!waiting.empty()) {
        // The block leaves the list before it can be destroyed, because its destructor may append
        // to that list. If A owns B and B owns C, destroying A queues B, and destroying B queues
        // C, so the call depth does not grow.
        auto next = std::move(waiting.back());
        waiting.pop_back();
    }
    releasing = nullptr;
}

} // namespace

PhysicalDirection SnapPointAttributes::OppositeDirection(Programming::PhysicalDirection direction) {
    using enum Programming::PhysicalDirection;
    // Indexed by the enum value, so the entries must follow the order Up, Down, Left, Right.
    constexpr Programming::PhysicalDirection opposite[]{Down, Up, Right, Left};
    return opposite[static_cast<std::size_t>(direction)];
}

bool SnapPointAttributes::PositionMatches(const SnapPointAttributes& other, bool allowInnerInner) const {
    return PhysicalDirection == OppositeDirection(other.PhysicalDirection) &&
           (allowInnerInner || Surface == SnapSurface::Outer || other.Surface == SnapSurface::Outer);
}

SnapPoint::SnapPoint(std::string name, const SnapPointAttributes& attributes, ISnapBlock& block,
                     std::unique_ptr<CommonSnapPointBehaviour> behaviour, SnapPointDimensionFormula formula)
    : Name(std::move(name)),
      Attributes(attributes),
      SnapBlock(block),
      Behaviour(std::move(behaviour)),
      DimensionFormula(std::move(formula)) {}

SnapPoint::~SnapPoint() {
    if (connectedTo)
        connectedTo->connectedTo = nullptr;
    if (innerPeer)
        innerPeer->innerPeer = nullptr;
    Release(std::move(owned));
}

void SnapPoint::SetConnectedTo(SnapPoint* other) {
    auto keeps = other && Attributes.Sticky && !other->Attributes.Sticky;
    // Both fields change before the old peer is called, so the call on that peer finds this point
    // no longer linked to it and stops there. `released` keeps a block that was owned until now
    // alive up to the last line.
    auto released = std::exchange(owned, keeps ? other->SnapBlock.Share() : nullptr);
    auto old = std::exchange(connectedTo, other);
    // `old` may own the block of this point. `old->SetConnectedTo` can then destroy this point, so the code after it
    // must not use any members.
    if (old && old->connectedTo == this && old != other)
        old->SetConnectedTo(nullptr);
    Release(std::move(released));
}

bool SnapPoint::IsAnchorPoint() const {
    return SnapBlock.AnchorSnapPoint == this;
}

Engine::Vector2 SnapPoint::VisualPosition() const {
    return AttachPoint->Rect().WorldPosition().Flat() + Behaviour->VisualOffset();
}

std::string SnapPoint::FullName() const {
    return SnapBlock.Name() + "." + Name;
}

bool SnapPoint::Matches(const SnapPoint& other, bool allowInnerInner) const {
    if (!Attributes.PositionMatches(other.Attributes, allowInnerInner) || IsSocket() == other.IsSocket())
        return false;
    // The socket judges the knob whichever point is asked, so swapping the two points gives the
    // same answer.
    auto &socket = IsSocket() ? *this : other, &knob = IsSocket() ? other : *this;
    return socket.Behaviour->ValidateKnob(*knob.Behaviour);
}

SnapPoint* ISnapBlock::GetSnapPointByName(std::string_view name) const {
    for (auto& point : SnapPoints)
        if (point->Name == name)
            return point.get();
    return nullptr;
}

} // namespace Programming
