#pragma once

#include "devicesdk/device/PacketDropping.h"

#include <cstdint>
#include <deque>

namespace Voxa {

// Keeps the completion callbacks of the commands that were sent to a port, in order. A port runs one command and can
// queue one more. Its feedback reports the results of the oldest commands.
//
// A completion callback may send or clear commands, or release the service that owns the tracker. The service must
// therefore keep itself alive while it calls the tracker.
class ServiceCommandTracker {
public:
    using Completion = std::function<void(bool)>;

    // `newOnReady` is called when a command has ended and the port has room for another one.
    explicit ServiceCommandTracker(std::function<void()> newOnReady) : onReady(std::move(newOnReady)) {}
    ServiceCommandTracker(const ServiceCommandTracker&) = delete;
    ServiceCommandTracker& operator=(const ServiceCommandTracker&) = delete;

    bool HasRoomForMoreQueued() const { return waiting.size() < SERVICE_QUEUE_SIZE; }
    // Adds a command that was sent. If it is dropped on the way, call `PacketDropped` with the same `packet`.
    void CommandSent(Completion completion, std::shared_ptr<ObservablePacketDropFeedback> packet);
    // Reports the command of this packet as not completed.
    void PacketDropped(const ObservablePacketDropFeedback& packet);
    // Reports the results of the commands that have ended, according to a feedback byte from the hub. Throws, and
    // changes nothing, if this feedback is not possible in the current state.
    void FeedbackReceived(std::uint8_t feedback);
    // Reports all commands as not completed, because the port will not respond any more.
    void Clear();

private:
    static constexpr std::size_t SERVICE_QUEUE_SIZE = 2;

    enum class State { Idle, BusyEmpty, BusyFull };
    struct Transition;
    struct Element {
        Completion completion;
        std::shared_ptr<ObservablePacketDropFeedback> packet;
    };

    void OnCommandDone(bool isCompleted);

    std::function<void()> onReady;
    std::deque<Element> waiting;
    State state = State::Idle;
};

} // namespace Voxa
