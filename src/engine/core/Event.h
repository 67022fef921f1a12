#pragma once

#include "Lifetime.h"

#include <array>
#include <cstddef>
#include <cstring>
#include <functional>
#include <memory>
#include <type_traits>
#include <vector>

namespace Engine {

// A subscription to an event. It ends when this object is destroyed. A copy is empty, so that copying the owner of a
// connection does not subscribe the copy.
class [[nodiscard]] Connection {
public:
    struct State {
        bool removed = false;
        bool ownerGone = false;
    };

    Connection() = default;
    explicit Connection(std::shared_ptr<State> newState) : state(std::move(newState)) {}
    Connection(const Connection&) {}
    Connection(Connection&&) noexcept = default;
    Connection& operator=(const Connection& other) { return *this = Connection(other); }
    Connection& operator=(Connection&& other) noexcept {
        if (this != &other) {
            End();
            state = std::move(other.state);
        }
        return *this;
    }
    ~Connection() { End(); }

    // Ends the subscription. If the event is being raised right now, it may still call the handler. Use `End` to
    // prevent this last call.
    void Disconnect() {
        if (state)
            state->removed = true;
    }
    void End() {
        if (state)
            state->removed = state->ownerGone = true;
        state.reset();
    }

private:
    std::shared_ptr<State> state;
};

// The part of `Event` that is the same for all types of arguments.
class AnyEvent {
public:
    bool HasSubscribers() const;

    template <class T, class Method>
    void Remove(const T* owner, Method method) {
        RemoveOne(owner, Identity(method));
    }

    void RemoveAll(const Trackable* owner);

protected:
    using MethodBytes = std::array<std::byte, 2 * sizeof(void*)>;

    struct Slot {
        Connection::State state;
        const Trackable* owner = nullptr;
        std::shared_ptr<const Trackable::Life> ownerLife;
        MethodBytes method{};

        virtual ~Slot() = default;
        void Own(const Trackable* newOwner);
        bool OwnerGone() const { return state.ownerGone || (ownerLife && ownerLife->gone); }
        bool Ended() const { return state.removed || OwnerGone(); }
    };
    using Slots = std::vector<std::shared_ptr<Slot>>;

    AnyEvent() = default;
    AnyEvent(const AnyEvent&) {}
    AnyEvent(AnyEvent&&) noexcept = default;
    AnyEvent& operator=(const AnyEvent&) { return *this; }
    AnyEvent& operator=(AnyEvent&&) noexcept = default;
    ~AnyEvent() = default;

    template <class Method>
    static MethodBytes Identity(Method method) {
        static_assert(sizeof(method) <= sizeof(MethodBytes));
        MethodBytes bytes{};
        std::memcpy(bytes.data(), &method, sizeof(method));
        return bytes;
    }

    void Keep(std::shared_ptr<Slot> slot);
    Connection Append(std::unique_ptr<Slot> slot);
    void RemoveOne(const Trackable* owner, const MethodBytes& method);
    // Returns the handlers to call if the event is raised now.
    std::shared_ptr<const Slots> Current() const;

private:
    void Unshare() const;
    void Prune() const;

    mutable std::shared_ptr<Slots> slots;
    std::size_t pruneAt = 8;
};

// Calls its handlers immediately, in the order of subscription. If a handler throws an exception, the remaining
// handlers are not called, and the caller gets the exception. A copied event has no subscribers.
//
// Handlers can be added and removed while the event is being raised. `Add`, `Connect` and `Remove` then take effect the
// next time. But a handler is never called after its owner is gone or its connection was destroyed.
template <class... Args>
class Event : public AnyEvent {
public:
    using Handler = std::function<void(Args...)>;

    Event() = default;

    // Subscribes until the returned connection is destroyed.
    Connection Connect(Handler handler) { return Append(MakeSlot(std::move(handler))); }

    // Subscribes until the returned connection is destroyed or the owner is gone. Components need the second condition:
    // a destroyed component must not be called any more, but its connections exist until the end of the frame (see
    // `Lifetime.h`).
    template <class T>
    Connection Connect(T* owner, Handler handler) {
        auto slot = MakeSlot(std::move(handler));
        slot->Own(owner);
        return Append(std::move(slot));
    }

    // Subscribes for as long as the event exists.
    void Add(Handler handler) { Keep(MakeSlot(std::move(handler))); }

    // Subscribes until the owner is gone.
    template <class T>
    void Add(T* owner, Handler handler) {
        auto slot = MakeSlot(std::move(handler));
        slot->Own(owner);
        Keep(std::move(slot));
    }

    // Subscribes until the owner is gone, or `Remove` is called with the same arguments. Each `Remove` ends one
    // subscription.
    template <class T, class Method>
    requires std::is_member_function_pointer_v<Method>
    void Add(T* owner, Method method) {
        auto slot = MakeSlot([owner, method](Args... args) { (owner->*method)(args...); });
        slot->Own(owner);
        slot->method = Identity(method);
        Keep(std::move(slot));
    }

    void operator()(Args... args) const {
        auto current = Current();
        if (!current)
            return;
        HoldGone none(false);
        for (auto& slot : *current)
            if (!slot->OwnerGone())
                static_cast<const HandlerSlot&>(*slot).call(args...);
    }

private:
    struct HandlerSlot final : Slot {
        Handler call;
    };

    static std::unique_ptr<Slot> MakeSlot(Handler handler) {
        auto slot = new HandlerSlot;
        slot->call = std::move(handler);
        return std::unique_ptr<Slot>(slot);
    }
};

} // namespace Engine
