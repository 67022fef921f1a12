#include "blebridge/PacketQueue.h"

#include <gtest/gtest.h>

using namespace Ble;

namespace {

// Makes a packet from a name such as "L2". "L" and "R" control the left and the right motor, "P" controls both. "M"
// sets the mode that later commands to the left motor need. No other packet may overtake "-". A lowercase letter stands
// for a packet that newer packets must not replace.
Packet Named(const std::string& name) {
    constexpr int left = 100, right = 101;
    int group = 0;
    switch (std::tolower(name[0])) {
    case 'l':
        group = left;
        break;
    case 'r':
        group = right;
        break;
    case 'p':
        group = JoinGroups(left, right);
        break;
    case 'm':
        group = JoinGroups(400, left);
    }
    return {.data = Bytes(name.begin(), name.end()),
            .group = group,
            .mayBeReplaced = std::isupper(name[0]) != 0,
            .isCondition = name[0] == 'M'};
}

std::string NamesOf(const std::vector<Packet>& packets) {
    std::string names;
    for (auto& packet : packets)
        names.append(names.empty() ? "" : " ").append(packet.data.begin(), packet.data.end());
    return names;
}

TEST(PacketQueue, ANewerCommandTakesThePlaceOfThoseItMakesPointless) {
    struct Case {
        std::string sent, kept, replaced;
    };
    for (auto& [sent, kept, replaced] : {
             Case{"L1 R1 L2 R2 L3", "L3 R2", "L1 R1 L2"},
             Case{"L1 l2 L3 L4", "L1 l2 L4", "L3"},
             Case{"L1 r2 L3", "L3 r2", "L1"},
             Case{"L1 -1 L2 -2 -3 L3", "L1 -1 L2 -2 -3 L3", ""},
             Case{"L1 P1 L2", "P1 L2", "L1"}, // L2 must stay behind P1, which also sets the left motor
             Case{"L1 R1 P1 R2 P2 L3", "P2 L3", "R1 L1 R2 P1"},
             Case{"P1 r1 P2", "P1 r1 P2", ""},
             Case{"L1 M1 L2 R1 M2 L3", "L1 M2 L3 R1", "M1 L2"},
             // Too many commands for one motor are waiting.
             Case{"-1 r1 l1 l2 l3 l4 l5 l6 l7 l8 r2 l9", "-1 r1 l2 l3 l4 l5 l6 l7 l8 r2 l9", "l1"},
         }) {
        SCOPED_TRACE(sent);
        NoAckWindow window;
        PacketQueue queue(SendStrategy::HardAck, window);
        queue.Add(Named("L0")); // is being written, so it cannot be replaced
        ASSERT_TRUE(queue.StartWriting({}));
        std::vector<Packet> dropped;
        std::istringstream names(sent);
        for (std::string name; names >> name;)
            std::ranges::move(queue.Add(Named(name)), std::back_inserter(dropped));
        EXPECT_EQ(NamesOf(dropped), replaced);
        EXPECT_EQ(NamesOf(queue.TakeAll()), "L0 " + kept);
    }
}

} // namespace
