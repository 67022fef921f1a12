#pragma once

#include "engine/core/Clock.h"
#include "engine/core/Event.h"
#include "engine/core/Vectors.h"
#include "engine/scene/Component.h"

#include <algorithm>
#include <cmath>
#include <concepts>
#include <functional>
#include <optional>

namespace Kinetra {

// A component in a widget's template that shows its value. A `ValueWidget` finds these components by itself.
template <class T>
class IObserver {
public:
    // `instant`: without an animation.
    virtual void ValueChanged(const T& value, bool instant) = 0;

protected:
    ~IObserver() = default;
};

// A component that has a value and reports its changes. Nothing uses this interface at present.
template <class T>
class IReporter {
public:
    Engine::Event<const T&> Changed;

protected:
    ~IReporter() = default;
};

// Maps a whole number to a state from 0 to `count` - 1. For example, if `count` is 3, 3 becomes 0 and -1 becomes 2.
inline std::size_t StateOf(float number, std::size_t count) {
    float rest = std::fmod(number, float(count));
    return std::size_t(rest < 0 ? rest + float(count) : rest);
}

// Shows a value with a lambda: `Shows<bool>([&view](bool on, bool) { view.lamp->SetColor(on ? Good : Edge); })`.
template <class T>
class Shows final : public Engine::Component, public IObserver<T> {
public:
    explicit Shows(std::function<void(const T& value, bool instant)> newShow) : show(std::move(newShow)) {}
    void ValueChanged(const T& value, bool instant) override { show(value, instant); }

private:
    std::function<void(const T&, bool)> show;
};

// Runs an action after `Ask` was called, but at most once per frame. So a program can send thousands of values without
// running the action for each value.
class OnceAFrame final : public Engine::Component {
public:
    explicit OnceAFrame(std::function<void()> newAction) : action(std::move(newAction)) {}

    void Ask() { isAsked = true; }
    void Forget() { isAsked = false; }
    void Update() override {
        if (std::exchange(isAsked, false))
            action();
    }

private:
    std::function<void()> action;
    bool isAsked = false;
};

// Shows a value with an animation: the shown value approaches the latest one, fast at first and then more slowly. A
// higher `newRate` makes this faster. Without a rate, there is no animation.
//
// `newAim` adjusts a value before it is shown, for example to limit the value. `newOnTheWay` adjusts the values during
// the animation, for example to whole numbers. With `newOnTheWay`, small changes are not animated, because they would
// flicker.
template <class T>
class Follows final : public Engine::Component, public IObserver<T> {
public:
    explicit Follows(std::function<void(const T& value)> newShow, std::optional<float> newRate = {},
                     T (*newAim)(T) = nullptr, T (*newOnTheWay)(T) = nullptr)
        : show(std::move(newShow)), rate(newRate), aim(newAim), onTheWay(newOnTheWay) {}

    void ValueChanged(const T& value, bool instant) override {
        target = aim ? aim(value) : value;
        if (instant)
            Show(target);
    }
    void Update() override {
        if (shown == target)
            return;
        float share = rate ? std::min(*rate * Time().DeltaTime(), 1.0f) : 1;
        auto next = shown + (target - shown) * share;
        Show(IsNear(next) ? target : next);
    }

private:
    bool IsNear(const T& value) const {
        const float near = onTheWay ? 2.5f : 0.1f;
        // Long numbers are not animated, because `float` is too coarse for the last small steps, and could overflow.
        if constexpr (std::same_as<T, float>)
            return std::abs(target - value) < near || std::max(std::abs(target), std::abs(value)) > 1e6f;
        else
            return (target - value).Length() < near;
    }
    void Show(const T& value) {
        shown = value;
        show(onTheWay && shown != target ? onTheWay(shown) : shown);
    }

    std::function<void(const T&)> show;
    std::optional<float> rate;
    T (*aim)(T);
    T (*onTheWay)(T);
    T target{}, shown{};
};

} // namespace Kinetra
