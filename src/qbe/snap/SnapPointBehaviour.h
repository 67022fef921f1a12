#pragma once

#include "engine/core/Vectors.h"

namespace Programming {

class SnapPoint;

// Defines which connections a snap point accepts, and what happens when they change. Each point is either a socket or a
// knob, and a connection joins one of each. For example, the knob of a reporter fits into the socket of a parameter.
class CommonSnapPointBehaviour {
public:
    CommonSnapPointBehaviour() = default;
    CommonSnapPointBehaviour(const CommonSnapPointBehaviour&) = delete;
    CommonSnapPointBehaviour& operator=(const CommonSnapPointBehaviour&) = delete;
    virtual ~CommonSnapPointBehaviour() = default;

    virtual bool IsSocket() const = 0;
    // The offset, in world units, that is added to the position of the point when a drag looks for the closest snap.
    virtual Engine::Vector2 VisualOffset() const { return {}; }

    // Returns whether the knob can be connected to this socket. Only called for sockets.
    virtual bool ValidateKnob(const CommonSnapPointBehaviour& /*knob*/) const { return false; }
    virtual bool AllowsMiddleSnapping() const { return true; }

    // Lets the block react to a changed connection of this point. A peer is null if the point was or is not connected.
    // `updateInherited` is only true if the user has connected the blocks, not if they were disconnected or loaded with
    // a program.
    virtual void OnConnectedTo(SnapPoint* /*oldPeer*/, SnapPoint* /*newPeer*/, bool /*updateInherited*/) {}

    // Let the block react to the preview of a snap to this point. For example, a parameter hides its value during the
    // preview.
    virtual void OnPreviewStart() {}
    virtual void OnPreviewEnd() {}
};

// The base classes of knobs and sockets. A knob only fits into a socket of the same `Kind`.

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
