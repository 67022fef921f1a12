/*
 * Checks how programs pass values through numbered channels to themselves, and how they exchange
 * values with widgets and the app. Sending stores a value, and receiving reads the last one or
 * gets it from a subscriber that provides it. The programs run for a single frame, so a value must
 * arrive in the frame that sends or requests it.
 */
#include "CoreBlockRun.h"
#include "qbe/execution/EventSubscriber.h"
#include "tests/foundation/LogRecorder.h"

using namespace Programming;

namespace {

// The first input of these blocks is the number of a channel. Channels keep their last values when a program ends, so
// each program uses its own channel.
TEST(EventBlocks, ExchangeValues) {
    // A channel without a value reads as false or 0. Types do not share values: the float 3 on
    // channel 109 leaves its boolean false. After a change of channel the dictionary block falls
    // back to 0, unlike `ReceiveFloatEvent`.
    struct {
        const char *program, *said;
    } cases[]{
        {"Start Say(ReceiveBooleanEvent(101)) SendBooleanEvent(101, true) Say(ReceiveBooleanEvent(101))", "false true"},
        {"Start SendFloatEvent(102, 3) Say(ReceiveFloatEvent(102)) SendFloatEvent(102, 4) Say(ReceiveFloatEvent(102))",
         "3 4"},
        // If the channel of `ReceiveFloatEvent` changes, the block keeps its value until the new channel has one.
        {"Start SendFloatEvent(103, 3) GlobalVariableStore(1, 103) CountLoop(2)"
         "[Say(ReceiveFloatEvent(GlobalVariableFetch(1))) GlobalVariableStore(1, 104)]",
         "3 3"},
        {"Start SendVector2FloatEvent(105, 1, 2) Say(ReceiveVector2FloatEvent(105, 0))"
         " Say(ReceiveVector2FloatEvent(105, 1)) Say(ReceiveVector2FloatEvent(105, 2))",
         "1 2 none"},
        {"Start CountLoop(2)[Say(ReceiveFloatDictionaryEvent(106, 1)) SendFloatDictionaryEvent(106, 1, 2.5)"
         " SendFloatDictionaryEvent(106, 2, 4)] Say(ReceiveFloatDictionaryEvent(106, 1))"
         " Say(ReceiveFloatDictionaryEvent(106, 2))",
         "0 2.5 0 4"},
        {"Start SendFloatDictionaryEvent(107, 1, 2.5) GlobalVariableStore(1, 107) CountLoop(2)"
         "[Say(ReceiveFloatDictionaryEvent(GlobalVariableFetch(1), 1)) GlobalVariableStore(1, 108)]",
         "2.5 0"},
        {"Start SendFloatEvent(109, 3) Say(ReceiveBooleanEvent(109))", "false"},
    };
    for (auto& [program, said] : cases) {
        SCOPED_TRACE(program);
        CoreBlockRun run;
        EXPECT_EQ(run.Trace(program, 1), said);
    }
}

TEST(EventBlocks, AskWhoeverProvidesAValue) {
    // The last function runs when a program reads channel 110. It answers by triggering the event
    // itself, so the 7 is there before `Say` needs it.
    EventSubscriber<float> widget(
        110, [](float) {}, [] { EventTrigger<float>(110).TriggerEvent(7.0f); });
    CoreBlockRun run;
    EXPECT_EQ(run.Trace("Start Say(ReceiveFloatEvent(110))", 1), "7");
}

TEST(EventBlocks, HandNumbersToTheApp) {
    CoreBlockRun run;
    LogRecorder log;
    EXPECT_EQ(run.Trace("Start SendValueOutOfQBE(2.5, Failing) Say(1)", 1), "1");
    // With no listener connected, the failing input must not even leave an error in the log.
    EXPECT_TRUE(std::ranges::none_of(log.records, [](auto& text) { return text.starts_with("ERROR"); }));
    // `Trace` adds its program to the canvas, so the old one would start again with the new one.
    run.Canvas.World.DeleteAllSnapBlocks();
    auto app = SendValueOutOfQBEInstruction::OnBlockExecuted.Connect(
        [&](int channel, float value) { run.Say(std::to_string(channel) + ":" + Engine::ShortestText(value)); });
    // The channel is rounded to a whole number, 2.5 to 3, but the value keeps its fraction.
    EXPECT_EQ(run.Trace("Start SendValueOutOfQBE(2.5, 1.5)", 1), "3:1.5");
}

} // namespace
