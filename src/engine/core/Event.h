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

// One subscription, ended by its destruction. A copy holds none: whoever copies its owner has not subscribed.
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

    // A raise that is under way still reaches the handler; `End` stops that too.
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

// What events of all kinds share.
class AnyEvent {
public:
    bool HasSubscribers() const;

    template <class T, class Method>
    void Remove(const T* owner, Method method) {
        RemoveOne(owner, Identity(method));
    }

    // Ends every subscription that names this owner.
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
    // The handlers that a raise which begins now will reach.
    std::shared_ptr<const Slots> Current() const;

private:
    void Unshare() const;
    void Prune() const;

    mutable std::shared_ptr<Slots> slots;
    std::size_t pruneAt = 8;
};

// Handlers run at once, in order of subscription, over the list as it was when the raise began: one that is removed
// meanwhile still runs unless its owner is gone, one that is added does not. An exception leaves the raise and reaches
// the raiser. A copied event has no subscribers.
template <class... Args>
class Event : public AnyEvent {
public:
    using Handler = std::function<void(Args...)>;

    Event() = default;

    // Lasts as long as the returned connection.
    Connection Connect(Handler handler) { return Append(MakeSlot(std::move(handler))); }

    // Lasts as long as the returned connection and the owner. Components subscribe so: they are gone before they are
    // freed.
    template <class T>
    Connection Connect(T* owner, Handler handler) {
        auto slot = MakeSlot(std::move(handler));
        slot->Own(owner);
        return Append(std::move(slot));
    }

    // Lasts as long as the event.
    void Add(Handler handler) { Keep(MakeSlot(std::move(handler))); }

    // Lasts as long as the owner.
    template <class T>
    void Add(T* owner, Handler handler) {
        auto slot = MakeSlot(std::move(handler));
        slot->Own(owner);
        Keep(std::move(slot));
    }

    // Lasts as long as the owner or until one `Remove` with the same arguments.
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
