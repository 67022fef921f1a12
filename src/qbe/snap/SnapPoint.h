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
    // What hangs from a sticky point comes along when its block is picked up.
    bool Sticky;

    static Programming::PhysicalDirection OppositeDirection(Programming::PhysicalDirection direction);
    bool PositionMatches(const SnapPointAttributes& other, bool allowInnerInner) const;
};

// A place where a block connects to another one.
//
// Blocks that hang from each other keep each other: a sticky point owns the block behind its connection, unless that
// point is sticky too. So whoever keeps the first block of a strip keeps the strip with all that is in it.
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
    mutable SnapPointDimension CurrentDimensions; // computed when it is first asked for
    // Where the block's view draws it.
    Engine::Ref<Engine::Object> AttachPoint;

    // Of an inner point: the other end of the same sequence. An empty sequence is connected to itself.
    SnapPoint* InnerPeer() const { return innerPeer; }
    SnapPoint* ConnectedTo() const { return connectedTo; }
    bool IsConnected() const { return connectedTo && connectedTo != innerPeer; }

    bool IsInner() const { return Attributes.Surface == SnapSurface::Inner; }
    bool IsSocket() const { return Behaviour->IsSocket(); }
    bool IsKnob() const { return !IsSocket(); }
    bool IsAnchorPoint() const;
    Engine::Vector2 VisualPosition() const;
    std::string FullName() const;

    // Whether the two can be connected.
    bool Matches(const SnapPoint& other, bool allowInnerInner) const;

private:
    friend class SnapModelLogic;
    // Both points of a connection know each other: whom this one leaves is free.
    void SetConnectedTo(SnapPoint* other);

    SnapPoint* innerPeer = nullptr;
    SnapPoint* connectedTo = nullptr;
    std::shared_ptr<ISnapBlock> owned; // the block behind the connection, if this point keeps it
};

} // namespace Programming
