#pragma once

#include <functional>
#include <memory>
#include <unordered_map>

namespace Voxa {

// Calls an action of the packet's sender if the packet is dropped instead of being sent.
class ObservablePacketDropFeedback {
public:
    void Subscribe(std::function<void()> newAction) { action = std::move(newAction); }
    void Unsubscribe() { action = nullptr; }
    void OnDropped();

private:
    std::function<void()> action;
};

struct PacketDroppingInfo {
    int Group = 0;
    std::shared_ptr<ObservablePacketDropFeedback> Feedback;
    bool MayBeReplaced = false; // a newer packet of this group replaces this packet if both have this flag
    bool IsCondition = false;   // later packets of this group must not be sent before this packet
};

// Finds the sender's feedback object when a packet is dropped, by the packet's ID. From time to time, `Add` removes
// entries whose feedback objects no longer exist.
class PacketDroppedMap {
public:
    explicit PacketDroppedMap(int lastPacketID = 1) : packetID(lastPacketID) {}

    // Stores the feedback object of a packet, and returns a new ID for the packet.
    int Add(const std::shared_ptr<ObservablePacketDropFeedback>& feedback);
    std::shared_ptr<ObservablePacketDropFeedback> TryGetAndRemoveValue(int droppedPacketID);
    std::size_t Size() const { return waiting.size(); }

private:
    static constexpr std::size_t TRIVIALITY_THRESHOLD = 16;

    std::unordered_map<int, std::weak_ptr<ObservablePacketDropFeedback>> waiting;
    std::size_t nextPruningSize = TRIVIALITY_THRESHOLD;
    int packetID;
};

} // namespace Voxa
