#pragma once

#include "engine/core/Event.h"

#include <any>
#include <map>

namespace Programming {

// Passes values between programs, the widgets of control pads and the app, as numbered events. An event can have
// providers: functions that send its current value on request. Subscriptions and providers end when the returned
// connection is destroyed.
class EventMediator {
public:
    static EventMediator& Instance();

    // Calls `onEvent` for each event with this number. An event that never had a provider keeps its last value, and
    // `onEvent` gets this value immediately. For all other events, call `RequestEvent` to ask for the current value.
    Engine::Connection Subscribe(int id, std::function<void(const std::any& data)> onEvent);
    // Adds a provider of the event. `eventRequest` is called when a subscriber asks for the current value with
    // `RequestEvent`, and has to send the value with `TriggerEvent`.
    Engine::Connection AddEventRequest(int id, std::function<void()> eventRequest);

    void TriggerEvent(int id, std::any data);
    // Asks the providers to send the current value as an event. Returns false if the event never had a provider.
    bool RequestEvent(int id);

private:
    struct Channel {
        Engine::Event<const std::any&> subscribers;
        Engine::Event<> requests;
        bool isProvided = false;
        std::any last;
    };
    std::map<int, Channel> channels;
};

} // namespace Programming
