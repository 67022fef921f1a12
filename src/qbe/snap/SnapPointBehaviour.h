#pragma once

#include "engine/core/Vectors.h"

namespace Programming {

class SnapPoint;

// What a snap point means to its block: which connections it takes, and what becomes of them. Each connection has a
// socket, which receives, and a knob. Who is connected to whom stands in the points alone.
class CommonSnapPointBehaviour {
public:
    CommonSnapPointBehaviour() = default;
    CommonSnapPointBehaviour(const CommonSnapPointBehaviour&) = delete;
    CommonSnapPointBehaviour& operator=(const CommonSnapPointBehaviour&) = delete;
    virtual ~CommonSnapPointBehaviour() = default;

    virtual bool IsSocket() const = 0;
    // From where the point is drawn to where it counts, in world units.
    virtual Engine::Vector2 VisualOffset() const { return {}; }

    // Of a socket: whether it takes the knob.
    virtual bool ValidateKnob(const CommonSnapPointBehaviour& /*knob*/) const { return false; }
    virtual bool AllowsMiddleSnapping() const { return true; }

    // Its point was connected to the one and is connected to the other now; none for nothing. `updateInherited` when a
    // person made the connection, not the loading of a program.
    virtual void OnConnectedTo(SnapPoint* /*oldPeer*/, SnapPoint* /*newPeer*/, bool /*updateInherited*/) {}

    // While a drag shows what a drop would do.
    virtual void OnPreviewStart() {}
    virtual void OnPreviewEnd() {}
};

// Knobs go only into sockets of the same kind.

template <class Kind>
class KnobBehaviour : public CommonSnapPointBehaviour {
public:
    bool IsSocket() const final { return false; }
};

template <class Kind>
class SocketBehaviour : public CommonSnapPointBehaviour {
public:
    using Knob = KnobBehaviour<Kind>;

    bool IsSocket() const final { return true; }
    bool ValidateKnob(const CommonSnapPointBehaviour& candidate) const final {
        auto knob = dynamic_cast<const Knob*>(&candidate);
        return knob && OtherCompatibilityCriteria(*knob);
    }

protected:
    virtual bool OtherCompatibilityCriteria(const Knob& /*knob*/) const { return true; }
};

} // namespace Programming
