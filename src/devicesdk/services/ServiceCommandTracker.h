#pragma once

#include "devicesdk/device/PacketDropping.h"

#include <cstdint>
#include <deque>

namespace Voxa {

// Remembers, in the order of sending, who waits for which command. A port runs one command and can hold one more; its
// feedback tells what became of the oldest ones.
//
// Any completion may send, clear or end everything, so whoever calls in here holds the tracker.
class ServiceCommandTracker {
public:
    using Completion = std::function<void(bool)>;

    // `onReady` is called after a command is done when at most one is left.
    explicit ServiceCommandTracker(std::function<void()> newOnReady) : onReady(std::move(newOnReady)) {}
    ServiceCommandTracker(const ServiceCommandTracker&) = delete;
    ServiceCommandTracker& operator=(const ServiceCommandTracker&) = delete;

    bool HasRoomForMoreQueued() const { return waiting.size() < SERVICE_QUEUE_SIZE; }
    // Whoever owns the feedback's packet may report it dropped.
    void CommandSent(Completion completion, std::shared_ptr<ObservablePacketDropFeedback> packet);
    // Ends the command whose packet that was.
    void PacketDropped(const ObservablePacketDropFeedback& packet);
    // Fails, and changes nothing, when the port reports what cannot be.
    void FeedbackReceived(std::uint8_t feedback);
    // Nothing that was sent will be answered any more.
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
