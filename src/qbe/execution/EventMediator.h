#pragma once

#include "engine/core/Event.h"

#include <any>
#include <map>

namespace Programming {

// Carries values between programs, the widgets of control pads and the app, by the number of an event. An event
// remembers its last value for whoever comes later, unless somebody provides it: then it is asked for.
class EventMediator {
public:
    static EventMediator& Instance();

    // Both last as long as the returned connection.
    Engine::Connection Subscribe(int id, std::function<void(const std::any& data)> onEvent);
    Engine::Connection AddEventRequest(int id, std::function<void()> eventRequest);

    void TriggerEvent(int id, std::any data);
    // Whether the event is, or once was, provided. The value comes as an event.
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
