#pragma once

#include <functional>
#include <memory>
#include <unordered_map>

namespace Voxa {

// Tells whoever sent a packet that it never left.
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
    bool MayBeReplaced = false; // by a newer one of its group, which may be as well
    bool IsCondition = false;   // what follows in its groups needs it, and must not overtake it
};

// Finds the sender of a dropped packet. Most packets are never dropped and nobody says so: their entries go once the
// sender has let go of the feedback.
class PacketDroppedMap {
public:
    explicit PacketDroppedMap(int lastPacketID = 1) : packetID(lastPacketID) {}

    // Answers the packet's new ID.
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
