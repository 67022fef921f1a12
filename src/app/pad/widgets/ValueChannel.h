#pragma once

#include "engine/core/Vectors.h"
#include "qbe/execution/EventSubscriber.h"

#include <map>

namespace Kinetra {

// Connects a widget to the blocks that use it. They exchange values as numbered events. The number is the address of
// the widget, which its blocks also contain.
class AnyChannel {
public:
    virtual void AssignID(std::optional<int> id) = 0;

protected:
    ~AnyChannel() = default;
};

// A channel for values of a single type. It sends the widget's values, and receives all values that are sent to the
// widget's address, even those of the widget itself. When a block asks for the value, the channel sends the last value
// again. The channel adds itself to the widget's list of channels, so that the widget can bind all of them at once.
//
// For example, toggles send `bool`, sliders `float`, and joysticks `Vector2`. Widgets with several values use pairs of
// a key and a value, see `KeyChannel`.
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

    // Sends a value. Does nothing if the widget has no address.
    void TriggerEvent(const T& value) {
        if (!trigger || !IsFinite(value))
            return;
        latestSetValue = Limited(value);
        // Uses a copy of `trigger`, because subscribers may change the address, which replaces `trigger`.
        auto sender = *trigger;
        sender.TriggerEvent(latestSetValue);
    }

    // Limits all values that are sent or received from now on. If the last value is outside the limits, sends the
    // limited value at once.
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
    // Sends the last value again. The widget itself does not receive it, because some widgets treat a value as a
    // command.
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

// A channel for pairs of a key and a value. It keeps the last value of each key. When a block asks for a value, the
// channel sends all these pairs again. The widget itself ignores the repeated pairs, because a key can be a command.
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
