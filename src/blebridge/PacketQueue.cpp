#include "PacketQueue.h"

namespace Ble {

namespace {

// Tells whether a packet sets `any` or `all` of the values that another packet sets. The group of a packet identifies
// the values that the packet sets (see `JoinGroups`).
struct Overlap {
    bool any, all;
};

Overlap Compare(int group, int other) {
    auto [first, second] = MembersOf(group);
    auto sets = [&](int member) { return member == first || member == second; };
    auto [otherFirst, otherSecond] = MembersOf(other);
    return {sets(otherFirst) || sets(otherSecond), sets(otherFirst) && sets(otherSecond)};
}

} // namespace

std::vector<Packet> PacketQueue::Add(Packet packet) {
    std::vector<Packet> replaced;
    auto place = waiting.end();
    for (auto at = place; packet.mayBeReplaced && at != waiting.begin();) {
        --at;
        auto [any, all] = Compare(packet.group, at->group);
        if (at->group != 0 && (packet.isCondition ? at->group != packet.group : !any))
            continue;
        if (!all || !at->mayBeReplaced)
            break;
        replaced.push_back(std::move(*at));
        at = place = waiting.erase(at);
    }
    // The packet takes the place of the one that it replaces. Otherwise a command that is sent again and again would
    // return to the end of the queue each time, and might never be sent.
    int group = waiting.insert(place, std::move(packet))->group;
    if (group != 0 && std::ranges::count(waiting, group, &Packet::group) > MostOfGroup) {
        auto oldest = std::ranges::find(waiting, group, &Packet::group);
        replaced.push_back(std::move(*oldest));
        waiting.erase(oldest);
    }
    return replaced;
}

std::optional<PacketQueue::Write> PacketQueue::StartWriting(std::chrono::nanoseconds now) {
    bool acknowledges = strategy != SendStrategy::NoAck;
    if (writing || waiting.empty() || (!acknowledges && !window.Admit(now)))
        return std::nullopt;
    writing = std::move(waiting.front());
    waiting.pop_front();
    bool soft = writing->sequenceNumber ? writing->softAck : strategy == SendStrategy::SoftAck;
    softlyWritten = soft ? (softlyWritten + 1) % SoftAckRun : 0;
    return Write{*writing, acknowledges && softlyWritten == 0};
}

std::vector<Packet> PacketQueue::TakeAll() {
    std::vector<Packet> all;
    if (auto first = FinishWriting())
        all.push_back(std::move(*first));
    std::ranges::move(std::exchange(waiting, {}), std::back_inserter(all));
    return all;
}

bool NoAckWindow::Admit(std::chrono::nanoseconds now) {
    if (now - start >= length) {
        // The next time window begins where the previous one ended, and not at this call, which may come up to a frame
        // later. Otherwise fewer packets than allowed would be sent.
        start = now - start < 2 * length ? start + length : now;
        sent = 0;
    }
    if (sent >= packetCount)
        return false;
    ++sent;
    return true;
}

} // namespace Ble
