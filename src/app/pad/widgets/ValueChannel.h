#pragma once

#include "engine/core/Vectors.h"
#include "qbe/execution/EventSubscriber.h"

#include <map>

namespace Kinetra {

// A widget's address is the number of an event in the running program.
class AnyChannel {
public:
    virtual void AssignID(std::optional<int> id) = 0;

protected:
    ~AnyChannel() = default;
};

// Links a widget to the program: sends values, hears those of others and its own, and answers who asks for the last
// one. It joins the list of its owner's channels, who binds them all at once.
//
// Buttons and toggles send `bool`, most others `float`, joysticks `Vector2`; those that have several things to say send
// a key with a value, see `KeyChannel`.
template <class T>
class ValueChannel final : public AnyChannel {
public:
    using Limits = std::pair<T, T>;
    using Listener = std::function<void(const T&)>;

    ValueChannel(std::vector<AnyChannel*>& channels, Listener newOnChannelUpdated)
        : onChannelUpdated(std::move(newOnChannelUpdated)) {
        channels.push_back(this);
    }
    ValueChannel(const ValueChannel&) = delete;

    void AssignID(std::optional<int> id) override {
        subscriber.reset();
        trigger.reset();
        if (!id)
            return;
        trigger.emplace(*id);
        subscriber.emplace(
            *id, [this](const T& value) { UpdateChannel(value); }, [this] { Repeat(); });
    }

    // Without a program nobody hears it.
    void TriggerEvent(const T& value) {
        if (!trigger || !IsFinite(value))
            return;
        latestSetValue = Limited(value);
        // Its hearers may change the address.
        auto sender = *trigger;
        sender.TriggerEvent(latestSetValue);
    }

    // Sends the last value anew when it lies outside.
    void SetLimits(std::optional<Limits> newLimits) {
        limits = newLimits;
        if (auto limited = Limited(latestSetValue); !(limited == latestSetValue))
            TriggerEvent(limited);
    }
    T Limited(const T& value) const {
        if constexpr (std::same_as<T, float>)
            return limits ? std::clamp(value, limits->first, limits->second) : value;
        else if constexpr (std::same_as<T, Engine::Vector2>)
            return limits ? T{std::clamp(value.x, limits->first.x, limits->second.x),
                              std::clamp(value.y, limits->first.y, limits->second.y)}
                          : value;
        else
            return value;
    }

private:
    static bool IsFinite(const T& value) {
        if constexpr (std::same_as<T, float>)
            return std::isfinite(value);
        else if constexpr (std::same_as<T, Engine::Vector2>)
            return std::isfinite(value.x) && std::isfinite(value.y);
        else
            return true;
    }
    // Its own widget does not hear it again: to some, a value is a command.
    void Repeat() {
        isRepeating = true;
        TriggerEvent(latestSetValue);
        isRepeating = false;
    }
    void UpdateChannel(const T& value) {
        if (isRepeating || !IsFinite(value))
            return;
        latestSetValue = Limited(value);
        onChannelUpdated(latestSetValue);
    }

    Listener onChannelUpdated;
    std::optional<Limits> limits;
    T latestSetValue{};
    bool isRepeating = false;
    std::optional<Programming::EventTrigger<T>> trigger;
    std::optional<Programming::EventSubscriber<T>> subscriber;
};

// Keeps the last value of each key, and repeats them all to who asks. Its own widget does not hear that: to it, a key
// can be a command.
class KeyChannel final : public AnyChannel {
public:
    using Pair = std::pair<int, float>;
    using Listener = std::function<void(int key, float value)>;

    KeyChannel(std::vector<AnyChannel*>& channels, Listener newOnChannelUpdated)
        : onChannelUpdated(std::move(newOnChannelUpdated)) {
        channels.push_back(this);
    }
    KeyChannel(const KeyChannel&) = delete;

    void AssignID(std::optional<int> id) override;
    void TriggerEvent(int key, float value);

private:
    void UpdateChannel(const Pair& pair);
    void Repeat();

    Listener onChannelUpdated;
    std::map<int, float> cachedValues;
    bool isRepeating = false;
    std::optional<Programming::EventTrigger<Pair>> trigger;
    std::optional<Programming::EventSubscriber<Pair>> subscriber;
};

} // namespace Kinetra
