#pragma once

#include "engine/core/Lifetime.h"
#include "engine/core/Vectors.h"

#include <functional>
#include <memory>
#include <utility>

namespace Programming {

// What a snap point means to its block: which connections it takes, and what becomes of them. Each connection has a
// socket, which receives, and a knob.
class CommonSnapPointBehaviour : public Engine::Trackable {
public:
    using ConnectAction = std::function<void()>;

    CommonSnapPointBehaviour() = default;
    CommonSnapPointBehaviour(const CommonSnapPointBehaviour&) = delete;
    CommonSnapPointBehaviour& operator=(const CommonSnapPointBehaviour&) = delete;
    virtual ~CommonSnapPointBehaviour() = default;

    virtual bool IsSocket() const = 0;
    virtual CommonSnapPointBehaviour* AnyPeer() const = 0;
    virtual void OnDisconnect() = 0;
    // From where the point is drawn to where it counts, in world units.
    virtual Engine::Vector2 VisualOffset() const { return {}; }

    // Of a socket: what connects it to the knob, if it takes the knob.
    virtual ConnectAction ValidateKnob(CommonSnapPointBehaviour& /*knob*/, bool /*updateInheritedParameter*/) {
        return nullptr;
    }
    virtual bool AllowsMiddleSnapping() const { return true; }

    // While a drag shows what a drop would do.
    virtual void OnPreviewStart() {}
    virtual void OnPreviewEnd() {}
};

template <class KnobSide, class SocketSide>
class SocketBehaviour;

// A knob shows `KnobSide` to its socket and is told the `SocketSide` of what it is connected to; none for nothing. Both
// are pointer-like.
template <class KnobSide, class SocketSide>
class KnobBehaviour : public CommonSnapPointBehaviour {
public:
    using Socket = SocketBehaviour<KnobSide, SocketSide>;

    bool IsSocket() const override { return false; }
    Socket* Peer() const { return peer.Get(); }
    CommonSnapPointBehaviour* AnyPeer() const override { return peer.Get(); }
    void SetPeer(Socket* newPeer) {
        auto old = std::exchange(peer, newPeer);
        OnConnectedTo(old ? old->SocketValue() : SocketSide(), peer ? peer->SocketValue() : SocketSide());
    }
    void OnDisconnect() override { SetPeer(nullptr); }

    virtual KnobSide KnobValue() const { return {}; }

protected:
    virtual void OnConnectedTo(SocketSide /*oldPeer*/, SocketSide /*newPeer*/) {}

private:
    Engine::Ref<Socket> peer;
};

template <class KnobSide, class SocketSide>
class SocketBehaviour : public CommonSnapPointBehaviour {
public:
    using Knob = KnobBehaviour<KnobSide, SocketSide>;

    bool IsSocket() const override { return true; }
    Knob* Peer() const { return peer.Get(); }
    CommonSnapPointBehaviour* AnyPeer() const override { return peer.Get(); }
    void SetPeer(Knob* newPeer) {
        auto old = std::exchange(peer, newPeer);
        OnConnectedTo(old ? old->KnobValue() : KnobSide(), peer ? peer->KnobValue() : KnobSide(),
                      updateInheritedParameter);
    }
    void OnDisconnect() override { SetPeer(nullptr); }

    // The socket is told first.
    ConnectAction ValidateKnob(CommonSnapPointBehaviour& candidate, bool updateInherited) override {
        auto knob = dynamic_cast<Knob*>(&candidate);
        if (!knob || !OtherCompatibilityCriteria(*knob))
            return nullptr;
        return [this, knob, updateInherited] {
            updateInheritedParameter = updateInherited;
            SetPeer(knob);
            knob->SetPeer(this);
        };
    }

    virtual SocketSide SocketValue() const { return {}; }

protected:
    virtual bool OtherCompatibilityCriteria(const Knob& /*knob*/) const { return true; }
    // `updateInherited` when a person made the connection, not the loading of a program.
    virtual void OnConnectedTo(KnobSide /*oldPeer*/, KnobSide /*newPeer*/, bool /*updateInherited*/) {}

private:
    Engine::Ref<Knob> peer;
    bool updateInheritedParameter = false;
};

} // namespace Programming
