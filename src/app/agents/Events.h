#pragma once

#include "engine/core/Lifetime.h"

#include <functional>
#include <memory>
#include <string>
#include <variant>
#include <vector>

namespace Kinetra {

// What an agent has to say. It climbs from parent to parent until one stops it or the root acts. Events are shared: an
// agent may change one on its way, or keep it and send it on when its own view has left.
struct EventArgs {
    virtual ~EventArgs() = default;
};
using EventPtr = std::shared_ptr<EventArgs>;

// The event as one of a kind or of one derived from it; none when it is another.
template <class T>
std::shared_ptr<T> As(const EventPtr& event) {
    return std::dynamic_pointer_cast<T>(event);
}

class IMediator {
public:
    virtual ~IMediator() = default;
    virtual void Notify(const EventPtr& event) = 0;
};

// What the back key is to do now. It rests while its owner leaves, and goes with it.
struct BackNavigationPushEventArgs : EventArgs {
    BackNavigationPushEventArgs(IMediator& newOwner, std::function<void()> newAction)
        : Owner(newOwner), Action(std::move(newAction)) {}
    Engine::Ref<IMediator> Owner;
    std::function<void()> Action;
};
struct BackNavigationPopEventArgs : EventArgs {
    explicit BackNavigationPopEventArgs(IMediator& newOwner) : Owner(newOwner) {}
    Engine::Ref<IMediator> Owner;
};

// A button of the app's own does what the back key does.
struct BackPressedEventArgs : EventArgs {};

// What people do, for the tracker.
struct TrackingEventArgs : EventArgs {
    explicit TrackingEventArgs(std::string name) : Name(std::move(name)) {}
    std::string Name;
};
struct NavigationTrackingEventArgs : TrackingEventArgs {
    using TrackingEventArgs::TrackingEventArgs;
};
struct Parameter {
    std::string Name;
    std::variant<int, bool, std::string> Value;
};
struct EventTrackingEventArgs : TrackingEventArgs {
    explicit EventTrackingEventArgs(std::string name, std::vector<Parameter> parameters = {})
        : TrackingEventArgs(std::move(name)), Parameters(std::move(parameters)) {}
    std::vector<Parameter> Parameters;
};

// Who wants several fingers to count, or only one; the latest wish that was not taken back holds.
namespace TouchInputEvents {
struct TouchInputEvent : EventArgs {
    explicit TouchInputEvent(const IMediator* source) : Source(source) {}
    const IMediator* Source;
};
struct EnableMultiTouch : TouchInputEvent {
    using TouchInputEvent::TouchInputEvent;
};
struct DisableMultiTouch : TouchInputEvent {
    using TouchInputEvent::TouchInputEvent;
};
struct RevertMultiTouch : TouchInputEvent {
    using TouchInputEvent::TouchInputEvent;
};
} // namespace TouchInputEvents

} // namespace Kinetra
