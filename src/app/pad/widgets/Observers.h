#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

#include <functional>

namespace Kinetra {

// A part of a widget's template that shows its value. The widget finds all of them by itself.
template <class T>
class IObserver {
public:
    // `instant`: without an animation.
    virtual void ValueChanged(const T& value, bool instant) = 0;

protected:
    ~IObserver() = default;
};

// A part that has a value of its own to report.
template <class T>
class IReporter {
public:
    Engine::Event<const T&> Changed;

protected:
    ~IReporter() = default;
};

// Whatever a line of code can show: `Shows<bool>([&view](bool on, bool) { view.lamp->SetColor(on ? Good : Edge); })`.
template <class T>
class Shows final : public Engine::Component, public IObserver<T> {
public:
    explicit Shows(std::function<void(const T& value, bool instant)> newShow) : show(std::move(newShow)) {}
    void ValueChanged(const T& value, bool instant) override { show(value, instant); }

private:
    std::function<void(const T&, bool)> show;
};

} // namespace Kinetra
