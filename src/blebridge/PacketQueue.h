#pragma once

#include "Radio.h"

#include <chrono>
#include <deque>

namespace Ble {

struct Packet {
    Ble::Characteristic characteristic{};
    Bytes data{};
    int id = -1;
    int group = 0; // 0 is passed by no other packet
    bool mayBeReplaced = false;
    // Later packets of its groups need it, and stay behind it. It replaces only its like.
    bool isCondition = false;
    std::optional<int> sequenceNumber{}; // asks for a report when it is transmitted
    bool softAck = false;
};

// Without acknowledgement, so many packets may go out in so long.
struct NoAckWindow {
    int packetCount = 1;
    std::chrono::milliseconds length{50};
    std::chrono::nanoseconds start{};
    int sent = 0;

    bool Admit(std::chrono::nanoseconds now);
};

// The packets for one connection: first in, first out, one at a time. A command that a newer one makes pointless leaves
// the line, so that a stop does not wait behind a thousand speeds.
class PacketQueue {
public:
    // No radio can tell when a packet without acknowledgement has left it. One in so many asks for one, or a long
    // stream would count as transmitted while it still waits in the system.
    static constexpr int SoftAckRun = 50;

    struct Write {
        Packet packet;
        bool acknowledged;
    };

    PacketQueue(SendStrategy newStrategy, NoAckWindow& newWindow) : strategy(newStrategy), window(newWindow) {}

    // Answers those that it replaces.
    std::vector<Packet> Add(Packet packet);
    // None while one is being written or nothing may be.
    std::optional<Write> StartWriting(std::chrono::nanoseconds now);
    // None when nothing was being written.
    std::optional<Packet> FinishWriting() { return std::exchange(writing, std::nullopt); }
    // In their order.
    std::vector<Packet> TakeAll();

private:
    const SendStrategy strategy;
    NoAckWindow& window;
    std::deque<Packet> waiting;
    std::optional<Packet> writing;
    int softlyWritten = 0; // since the last acknowledgement
};

} // namespace Ble
