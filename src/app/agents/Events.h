#pragma once

#include "engine/core/Lifetime.h"

#include <functional>
#include <memory>
#include <string>
#include <variant>
#include <vector>

namespace Kinetra {

// Base of the events that agents send. An event goes from parent to parent until one of them stops it or it reaches the
// root. On the way, an agent may change the event. It may also hold the event back and pass it on later, for example
// after its view has closed.
struct EventArgs {
    virtual ~EventArgs() = default;
};
using EventPtr = std::shared_ptr<EventArgs>;

template <class T>
std::shared_ptr<T> As(const EventPtr& event) {
    return std::dynamic_pointer_cast<T>(event);
}

class IMediator {
public:
    virtual ~IMediator() = default;
    virtual void Notify(const EventPtr& event) = 0;
};

// Sets what the back key does. While the owner leaves, the key does nothing; after that, the action is removed.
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

// Sent by back buttons on the screen, to do the same as the back key.
struct BackPressedEventArgs : EventArgs {};

// Reports an action of the user to the analytics.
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

// Requests to turn multi-touch on or off. The latest request applies, until its sender reverts it. Then the one before
// it applies again.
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
