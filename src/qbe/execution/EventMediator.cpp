#include "EventMediator.h"

namespace Programming {

EventMediator& EventMediator::Instance() {
    static EventMediator instance;
    return instance;
}

Engine::Connection EventMediator::Subscribe(int id, std::function<void(const std::any&)> onEvent) {
    auto& channel = channels[id];
    auto connection = channel.subscribers.Connect(onEvent);
    if (channel.last.has_value() && !channel.isProvided)
        onEvent(std::any(channel.last));
    return connection;
}

Engine::Connection EventMediator::AddEventRequest(int id, std::function<void()> eventRequest) {
    auto& channel = channels[id];
    channel.isProvided = true;
    return channel.requests.Connect(std::move(eventRequest));
}

void EventMediator::TriggerEvent(int id, std::any data) {
    // Ignores events with new numbers if this many numbers are in use. Otherwise a program that sends events with more
    // and more numbers would fill the memory.
    constexpr std::size_t mostChannels = 10'000;
    if (channels.size() >= mostChannels && !channels.contains(id))
        return;
    auto& channel = channels[id];
    channel.subscribers(data);
    if (!channel.isProvided)
        channel.last = std::move(data);
}

bool EventMediator::RequestEvent(int id) {
    auto found = channels.find(id);
    if (found == channels.end() || !found->second.isProvided)
        return false;
    found->second.requests();
    return true;
}

} // namespace Programming
