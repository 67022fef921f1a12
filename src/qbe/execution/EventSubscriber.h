#pragma once

#include "EventMediator.h"
#include "engine/core/Guard.h"
#include "foundation/logging/Log.h"

namespace Programming {

// Subscribes to an event with values of type `T`: `bool`, `float`, `Engine::Vector2`, or `std::pair<int, float>` for a
// key with its value. With `onEventRequested`, it also becomes a provider of the event.
template <class T>
class EventSubscriber {
public:
    EventSubscriber(int newEventId, std::function<void(const T&)> onEventReceived,
                    std::function<void()> onEventRequested = {})
        : eventId(newEventId) {
        auto& mediator = EventMediator::Instance();
        received = mediator.Subscribe(eventId, [onEventReceived, hasWarned = false](const std::any& data) mutable {
            if (auto value = std::any_cast<T>(&data))
                onEventReceived(*value);
            else if (!std::exchange(hasWarned, true)) // warns only once, because a loop can send thousands of events
                Logger::LogManager::GetLogger("Programming.EventSubscriber")
                    .Warn("Cannot handle event with ", Engine::NameOf(data.type()), ". Expecting ",
                          Engine::NameOf(typeid(T)));
        });
        if (onEventRequested)
            requested = mediator.AddEventRequest(eventId, std::move(onEventRequested));
    }

    EventSubscriber(EventSubscriber&&) = default;
    EventSubscriber& operator=(EventSubscriber&&) = default;

    // Asks the providers to send the current value to `onEventReceived`. Returns false if the event never had a
    // provider.
    bool RequestEvent() const { return EventMediator::Instance().RequestEvent(eventId); }

private:
    int eventId;
    Engine::Connection received, requested;
};

// Triggers an event. If a value does not have the type `T`, logs a warning instead.
template <class T>
class EventTrigger {
public:
    explicit EventTrigger(int newEventId) : eventId(newEventId) {}

    void TriggerEvent(const std::any& eventData) const {
        if (eventData.type() == typeid(T))
            EventMediator::Instance().TriggerEvent(eventId, eventData);
        else
            Logger::LogManager::GetLogger("Programming.EventTrigger")
                .Warn("Cannot trigger event with ", Engine::NameOf(eventData.type()), ". Expecting ",
                      Engine::NameOf(typeid(T)));
    }

private:
    int eventId;
};

} // namespace Programming
