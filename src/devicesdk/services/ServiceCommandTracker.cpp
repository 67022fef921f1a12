#include "ServiceCommandTracker.h"

#include "engine/core/EnumText.h"
#include "engine/core/Guard.h"
#include "foundation/logging/Log.h"

#include <algorithm>
#include <span>
#include <stdexcept>

namespace Voxa {

using Engine::ToText;

static Logger::ILog& log = Logger::LogManager::GetLogger("Voxa.ServiceCommandTracker");

namespace {

// The bits of a feedback byte.
enum InEvent : std::uint8_t { BusyEmpty = 0x01, Completed = 0x02, Discarded = 0x04, Idle = 0x08, BusyFull = 0x10 };
constexpr std::uint8_t AllEvents = 0x1F;

std::string EventText(std::uint8_t event) {
    std::string text;
    constexpr std::string_view names[]{"BusyEmpty", "Completed", "Discarded", "Idle", "BusyFull"};
    for (std::size_t bit = 0; bit < std::size(names); ++bit)
        if (event >> bit & 1)
            text.append(text.empty() ? "" : ", ").append(names[bit]);
    return text.empty() ? "0" : text;
}

// Calls a completion callback. If it throws an exception, this is only logged, so that the next callbacks are still
// called.
void Complete(const ServiceCommandTracker::Completion& completion, bool isCompleted) {
    Engine::Guard("ServiceCommandTracker", [&] { completion(isCompleted); });
}

constexpr bool done[]{true}, discarded[]{false}, bothDone[]{true, true}, bothDiscarded[]{false, false},
    discardedThenDone[]{false, true}, bothDiscardedThenDone[]{false, false, true};

} // namespace

struct ServiceCommandTracker::Transition {
    State from;
    int event;
    // One entry for each command that has ended, the oldest first: true if it was completed, false if it was discarded.
    std::span<const bool> results;
    State to;
};

void ServiceCommandTracker::CommandSent(Completion completion, std::shared_ptr<ObservablePacketDropFeedback> packet) {
    waiting.push_back({std::move(completion), std::move(packet)});
}

void ServiceCommandTracker::PacketDropped(const ObservablePacketDropFeedback& packet) {
    auto found = std::ranges::find_if(waiting, [&](auto& element) { return element.packet.get() == &packet; });
    if (found == waiting.end())
        return;
    auto element = std::move(*found);
    waiting.erase(found);
    Complete(element.completion, false);
}

void ServiceCommandTracker::FeedbackReceived(std::uint8_t feedback) {
    static constexpr Transition transitions[]{
        {State::Idle, BusyEmpty, {}, State::BusyEmpty},
        {State::Idle, Idle | Completed, done, State::Idle},
        {State::Idle, Idle | Discarded, {}, State::Idle},
        {State::BusyEmpty, BusyEmpty | Discarded, discarded, State::BusyEmpty},
        {State::BusyEmpty, Idle | Completed, done, State::Idle},
        {State::BusyEmpty, Idle | Discarded, discarded, State::Idle},
        {State::BusyEmpty, Idle | Discarded | Completed, discardedThenDone, State::Idle},
        {State::BusyEmpty, BusyFull, {}, State::BusyFull},
        {State::BusyFull, BusyEmpty | Completed, done, State::BusyEmpty},
        {State::BusyFull, BusyEmpty | Discarded, bothDiscarded, State::BusyEmpty},
        {State::BusyFull, Idle | Completed, bothDone, State::Idle},
        {State::BusyFull, Idle | Discarded, bothDiscarded, State::Idle},
        {State::BusyFull, Idle | Discarded | Completed, bothDiscardedThenDone, State::Idle},
    };
    auto event = feedback & AllEvents;
    auto found = std::ranges::find_if(transitions, [&](auto& t) { return t.from == state && t.event == event; });
    if (found == std::end(transitions))
        throw std::runtime_error("Unexpected event: " + EventText(static_cast<std::uint8_t>(event)) +
                                 " in state: " + ToText(state));
    if (state == State::Idle && event == (Idle | Discarded))
        log.Info("Non-existent command discarded - hub non-compliance detected : ", EventText(feedback & AllEvents));
    state = found->to;
    auto known = std::min(found->results.size(), waiting.size());
    if (known < found->results.size())
        log.Info("Non-existent command completed - queue is extra empty.");
    // The number of results is limited before the loop, because callbacks may send new commands, and this feedback does
    // not report on those.
    for (bool isCompleted : found->results.first(known))
        OnCommandDone(isCompleted);
}

void ServiceCommandTracker::OnCommandDone(bool isCompleted) {
    if (waiting.empty())
        return; // a callback has cleared the queue
    auto element = std::move(waiting.front());
    waiting.pop_front();
    Complete(element.completion, isCompleted);
    if (waiting.size() <= 1)
        Engine::Guard("ServiceCommandTracker", onReady);
}

void ServiceCommandTracker::Clear() {
    state = State::Idle;
    // The queue is emptied first, so that commands sent by a callback stay in it.
    for (auto& element : std::exchange(waiting, {}))
        Complete(element.completion, false);
}

} // namespace Voxa
