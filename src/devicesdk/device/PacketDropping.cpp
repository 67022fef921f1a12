/*
 * Hands out packet IDs and, when a packet is dropped, leads from its ID back to the sender's
 * feedback object, whose action then runs.
 */
#include "PacketDropping.h"

#include "foundation/logging/Log.h"

#include <algorithm>
#include <limits>

namespace Voxa {

static Logger::ILog& log = Logger::LogManager::GetLogger("Voxa.ObservablePacketDropFeedback");

void ObservablePacketDropFeedback::OnDropped() {
    if (!action) {
        log.Error("Packet OnDropped is lost - no observer!");
        return;
    }
    auto current = action; // a copy, because the action may call `Unsubscribe`, which would destroy it while it runs
    current();
}

int PacketDroppedMap::Add(const std::shared_ptr<ObservablePacketDropFeedback>& feedback) {
    if (waiting.size() >= nextPruningSize) {
        std::erase_if(waiting, [](auto& entry) { return entry.second.expired(); });
        // Doubling spreads the cost of pruning over many calls: with 20 live entries left the next
        // pruning comes at 40, with 3 left at 16.
        nextPruningSize = std::max(2 * waiting.size(), TRIVIALITY_THRESHOLD);
    }
    // After the largest int the IDs go on at 1, and IDs still in the map are skipped.
    do
        packetID = packetID == std::numeric_limits<int>::max() ? 1 : packetID + 1;
    while (waiting.contains(packetID));
    waiting.emplace(packetID, feedback);
    return packetID;
}

std::shared_ptr<ObservablePacketDropFeedback> PacketDroppedMap::TryGetAndRemoveValue(int droppedPacketID) {
    auto entry = waiting.extract(droppedPacketID);
    return entry ? entry.mapped().lock() : nullptr;
}

} // namespace Voxa
