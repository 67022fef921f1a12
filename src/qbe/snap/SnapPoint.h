#pragma once

#include "SnapPointBehaviour.h"
#include "SnapPointFormula.h"
#include "engine/core/Lifetime.h"
#include "engine/core/Vectors.h"

#include <memory>
#include <string>

namespace Engine {
class Object;
class Rectangle;
} // namespace Engine

namespace Programming {

class ISnapBlock;

enum class PhysicalDirection { Up, Down, Left, Right };

// Whether a point lies on the outline of its block, or in an opening that encloses other blocks.
enum class SnapSurface { Outer, Inner };

struct SnapPointAttributes {
    Programming::PhysicalDirection PhysicalDirection;
    SnapSurface Surface;
    // Whether the connected block moves along when the block with this point is picked up. If both points of the
    // connection are sticky, the blocks are separated instead.
    bool Sticky;

    static Programming::PhysicalDirection OppositeDirection(Programming::PhysicalDirection direction);
    bool PositionMatches(const SnapPointAttributes& other, bool allowInnerInner) const;
};

// A place where a block can be connected to another one.
//
// A sticky point owns the connected block, unless the other point is sticky too. So a shared pointer to the first block
// of a strip keeps the whole strip alive, including the blocks in lanes and parameters.
class SnapPoint : public Engine::Trackable {
public:
    SnapPoint(std::string name, const SnapPointAttributes& attributes, ISnapBlock& block,
              std::unique_ptr<CommonSnapPointBehaviour> behaviour, SnapPointDimensionFormula formula);
    SnapPoint(const SnapPoint&) = delete;
    SnapPoint& operator=(const SnapPoint&) = delete;
    ~SnapPoint();

    std::string Name; // "flow_in", "parameter_0" ...
    const SnapPointAttributes Attributes;
    ISnapBlock& SnapBlock;
    const std::unique_ptr<CommonSnapPointBehaviour> Behaviour;
    SnapPointDimensionFormula DimensionFormula;
    mutable SnapPointDimension CurrentDimensions; // calculated when it is first needed
    // The object in the block's view that marks the position of this point.
    Engine::Ref<Engine::Object> AttachPoint;

    // For an inner point: the other end of the same lane. While the lane is empty, both ends are connected to each
    // other, but `IsConnected` returns false.
    SnapPoint* InnerPeer() const { return innerPeer; }
    SnapPoint* ConnectedTo() const { return connectedTo; }
    bool IsConnected() const { return connectedTo && connectedTo != innerPeer; }

    bool IsInner() const { return Attributes.Surface == SnapSurface::Inner; }
    bool IsSocket() const { return Behaviour->IsSocket(); }
    bool IsKnob() const { return !IsSocket(); }
    bool IsAnchorPoint() const;
    Engine::Vector2 VisualPosition() const;
    std::string FullName() const;

    // Whether both points can be connected. `allowInnerInner` also allows the start and the end of a lane, which are
    // connected to each other while the lane is empty.
    bool Matches(const SnapPoint& other, bool allowInnerInner) const;

private:
    friend class SnapModelLogic;
    // Connects this point to `other`, or to nothing if `other` is null, and disconnects the previous peer. The caller
    // must also connect `other` to this point.
    void SetConnectedTo(SnapPoint* other);

    SnapPoint* innerPeer = nullptr;
    SnapPoint* connectedTo = nullptr;
    std::shared_ptr<ISnapBlock> owned; // the connected block, if this point owns it
};

} // namespace Programming
