#pragma once

#include "Radio.h"

#include <chrono>
#include <deque>

namespace Ble {

struct Packet {
    Ble::Characteristic characteristic{};
    Bytes data{};
    int id = -1;
    // Identifies the values that the packet sets (see `JoinGroups`). No other packet overtakes a packet of group 0.
    int group = 0;
    bool mayBeReplaced = false;
    // Whether later packets that set the same values depend on this packet and must not overtake it. If true, this
    // packet only replaces packets with exactly the same `group`.
    bool isCondition = false;
    std::optional<int> sequenceNumber{}; // requests a report when the packet has been transmitted
    bool softAck = false;
};

// Limits how many packets may be sent within a time window with `SendStrategy::NoAck`.
struct NoAckWindow {
    int packetCount = 1;
    std::chrono::milliseconds length{50};
    std::chrono::nanoseconds start{};
    int sent = 0;

    bool Admit(std::chrono::nanoseconds now);
};

// The packets that wait to be sent on one connection. They are sent in order, one at a time. A newer command replaces a
// waiting one that it makes pointless, so that a stop does not wait behind a thousand changes of speed.
class PacketQueue {
public:
    // With soft acknowledgement, the device acknowledges one in `SoftAckRun` packets. The system accepts all other
    // packets at once and sends them later, so only an acknowledgement shows how much has really been sent.
    static constexpr int SoftAckRun = 50;

    // How many packets of the same group may wait. A program can send commands faster than the connection transmits
    // them. Without this limit, a stop would wait behind thousands of them.
    static constexpr int MostOfGroup = 8;

    struct Write {
        Packet packet;
        bool acknowledged;
    };

    PacketQueue(SendStrategy newStrategy, NoAckWindow& newWindow) : strategy(newStrategy), window(newWindow) {}

    // Adds a packet. Returns the packets that it replaces, and the oldest packet of its group if too many are waiting.
    std::vector<Packet> Add(Packet packet);
    // Returns the next packet to send. Returns nothing if no packet is waiting, if the previous one is still being
    // written, or if no more packets may be sent in the current time window.
    std::optional<Write> StartWriting(std::chrono::nanoseconds now);
    // Ends the current write, so that the next one can start. Returns the packet that was being written, if any.
    std::optional<Packet> FinishWriting() { return std::exchange(writing, std::nullopt); }
    // Removes and returns all packets in order, including the one that is being written.
    std::vector<Packet> TakeAll();

private:
    const SendStrategy strategy;
    NoAckWindow& window;
    std::deque<Packet> waiting;
    std::optional<Packet> writing;
    int softlyWritten = 0; // how many packets of the current `SoftAckRun` have been written
};

} // namespace Ble
