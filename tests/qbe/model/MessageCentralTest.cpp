/*
 * Checks who hears a message and in which order: each subscriber appends its name and the value to
 * one shared string, so a single comparison covers recipients, values and sequence.
 */
#include "Programs.h"

#include "qbe/model/MessageCentral.h"

using namespace Programming;

namespace {

TEST(MessageCentral, AMessageReachesItsChannelAndThenWhoHearsAll) {
    auto block = MakeBlock("Sender", BlockShape::Regular);
    auto& sender = dynamic_cast<InstructionBlock&>(*block);
    MessageCentral central;
    std::string heard;
    auto hearAs = [&](const char* name) {
        return [&, name](InstructionBlock& from, float value) {
            EXPECT_EQ(&from, &sender);
            heard += name + std::to_string(static_cast<int>(value)) + " ";
        };
    };
    auto all = central.SubscribeToChannel(MessageCentral::catchAllChannel, hearAs("all"));
    auto five = central.SubscribeToChannel(5, hearAs("five"));
    auto six = central.SubscribeToChannel(6, hearAs("six"));

    central.SendMessageOnChannel(sender, 5, 1);
    // The exchange also empties the record, so the next comparison sees just the next message.
    EXPECT_EQ(std::exchange(heard, ""), "five1 all1 ");
    // A message on the catch-all channel goes to the subscribers of 5 and 6 too, and its own
    // subscriber hears it once.
    central.SendMessageOnChannel(sender, MessageCentral::catchAllChannel, 2);
    EXPECT_EQ(std::exchange(heard, ""), "all2 five2 six2 ");
    five.End();
    central.SendMessageOnChannel(sender, 5, 3);
    EXPECT_EQ(heard, "all3 ");
}

} // namespace
