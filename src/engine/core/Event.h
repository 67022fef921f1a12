#pragma once

#include "Lifetime.h"

#include <array>
#include <cstddef>
#include <cstring>
#include <functional>
#include <memory>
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

// Handlers run at once, in order of subscription, over the list as it was when the raise began: one that is removed
// meanwhile still runs unless its owner is gone, one that is added does not. An exception leaves the raise and reaches
// the raiser. A copied event has no subscribers.
template <class... Args>
class Event {
public:
    using Handler = std::function<void(Args...)>;

    Event() = default;
    Event(const Event&) {}
    Event(Event&&) noexcept = default;
    Event& operator=(const Event&) { return *this; }
    Event& operator=(Event&&) noexcept = default;

    // Lasts as long as the returned connection.
    Connection Connect(Handler handler) {
        auto slot = Append(std::move(handler));
        return Connection(std::shared_ptr<Connection::State>(slot, &slot->state));
    }

    // Lasts as long as the event.
    void Add(Handler handler) { Append(std::move(handler)); }

    // Lasts as long as the owner.
    template <class T>
    void Add(T* owner, Handler handler) {
        Append(std::move(handler))->Own(owner);
    }

    // Lasts as long as the owner or until one `Remove` with the same arguments.
    template <class T, class Method>
        requires std::is_member_function_pointer_v<Method>
    void Add(T* owner, Method method) {
        auto slot = Append([owner, method](Args... args) { (owner->*method)(args...); });
        slot->Own(owner);
        slot->method = Identity(method);
    }

    template <class T, class Method>
    void Remove(const T* owner, Method method) {
        const void* target = static_cast<const Trackable*>(owner);
        if (slots)
            for (auto& slot : *slots)
                if (!slot->state.removed && slot->owner == target && slot->method == Identity(method)) {
                    slot->state.removed = true;
                    return;
                }
    }

    // Ends every subscription that names this owner.
    void RemoveAll(const Trackable* owner) {
        if (slots)
            for (auto& slot : *slots)
                if (slot->owner == owner)
                    slot->state.removed = true;
    }

    void operator()(Args... args) const {
        if (!slots)
            return;
        Prune();
        auto current = slots;
        for (auto& slot : *current)
            if (!slot->OwnerGone())
                slot->call(args...);
    }

    bool HasSubscribers() const {
        return slots && std::any_of(slots->begin(), slots->end(), [](auto& slot) { return !slot->Ended(); });
    }

private:
    using MethodBytes = std::array<std::byte, 2 * sizeof(void*)>;

    struct Slot {
        Handler call;
        Connection::State state;
        const void* owner = nullptr;
        std::shared_ptr<const Trackable::Life> ownerLife;
        MethodBytes method{};

        void Own(const Trackable* newOwner) {
            owner = newOwner;
            ownerLife = newOwner->GetLife();
        }
        bool OwnerGone() const { return state.ownerGone || (ownerLife && ownerLife->gone); }
        bool Ended() const { return state.removed || OwnerGone(); }
    };
    using Slots = std::vector<std::shared_ptr<Slot>>;

    template <class Method>
    static MethodBytes Identity(Method method) {
        static_assert(sizeof(method) <= sizeof(MethodBytes));
        MethodBytes bytes{};
        std::memcpy(bytes.data(), &method, sizeof(method));
        return bytes;
    }

    std::shared_ptr<Slot> Append(Handler handler) {
        if (slots && slots->size() >= pruneAt) {
            Prune();
            pruneAt = 2 * slots->size() + 8;
        }
        Unshare();
        slots->push_back(std::make_shared<Slot>());
        slots->back()->call = std::move(handler);
        return slots->back();
    }

    // A raise that is under way keeps the list that it walks.
    void Unshare() const {
        if (!slots)
            slots = std::make_shared<Slots>();
        else if (slots.use_count() > 1)
            slots = std::make_shared<Slots>(*slots);
    }

    void Prune() const {
        auto ended = [](auto& slot) { return slot->Ended(); };
        if (std::none_of(slots->begin(), slots->end(), ended))
            return;
        Unshare();
        // A freed handler may own the last reference to something that uses this event: free them last.
        Slots kept;
        for (auto& slot : *slots)
            if (!slot->Ended())
                kept.push_back(slot);
        std::swap(*slots, kept);
    }

    mutable std::shared_ptr<Slots> slots;
    std::size_t pruneAt = 8;
};

} // namespace Engine
