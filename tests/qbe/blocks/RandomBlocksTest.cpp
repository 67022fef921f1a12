/*
 * Composes random programs from the core blocks and checks that they leave nothing behind. The
 * test first defines composite blocks that end early, nest or run their inner sequence in unusual
 * places, then lists the strip heads and blocks to choose from, and finally starts the run.
 */
#include "qbe/blocks/CoreBlocks.h"
#include "tests/qbe/execution/RandomPrograms.h"

using namespace Programming;

namespace {

TEST(CoreBlocks, LeaveNothingBehind) {
    AddCoreBlocks();
    RandomPrograms<> play;
    // All definitions below share this record and change it on the way, so each `Define` depends
    // on the values set before it.
    PCompositeBlockDefinition record;
    // Its strips last 0.02 seconds, 0.05 seconds and forever, so some are still waiting when
    // another has finished.
    play.run.Define("Hurried",
                    "Start WaitForTime(0.02); Start WaitForTime(0.05) Say(1); StartOnTrue(true) WaitForTrue(false)");
    play.run.Define("Nested", "Start Hurried ForkJoin[Hurried | End]; Start WaitForTrue(false)");
    record.numberOfInnerSequences = 1;
    // The inner sequence appears in both branches of the fork, so it can be running twice at the
    // same time, and the loop repeats it.
    play.run.Define("Given", "Start VariableScope(1)[ForkJoin[StripParameter-1 | CountLoop(2)[StripParameter-1]]]",
                    record);
    // End arrives after 0.05 seconds, when the inner sequence may still be running.
    play.run.Define("Limited", "Start ForkJoin[StripParameter-1 | WaitForTime(0.05) End]", record);
    play.run.Define("Beside", "Start WaitForTime(0.05); StartOnTrue(Flag(1)) StripParameter-1", record);
    record.blockType = BlockType::Trigger;
    record.numberOfInnerSequences = 0;
    play.run.Define("WhenInside", "StartOnTrue(Flag(1)) Nested; StartOnEdge(Flag(2)) Nested", record);
    play.StripHeads = {"Start",
                       "Start",
                       "EventStart(1)",
                       "EventStart(GlobalVariableFetch(1))",
                       "StartOnTrue(Flag(1))",
                       "StartOnEdge(Flag(2))",
                       "StartOnTrue(Failing)",
                       "WhenInside"};
    // An underscore marks a place for inner blocks. Loops without a fixed number of rounds contain
    // Pause(1), since rounds that take no time would all run in the same frame and might never let
    // it finish. Some inputs fail on purpose, so errors have to clean up too.
    play.Blocks = {"Say(1)",
                   "Say(ReceiveFloatEvent(GlobalVariableFetch(1)))",
                   "SendFloatEvent(RandomOperator(0, 2), 1)",
                   "GlobalVariableStore(1, RandomOperator(0, 2))",
                   "WaitForTime(0.01)",
                   "WaitForTime(0.05)",
                   "WaitForTrue(Flag(1))",
                   "WaitForTrue(Edge(Flag(2)))",
                   "WaitForTrue(IfBool(Flag(1), Failing, false))",
                   "EventTrigger(1)",
                   "EventTrigger(GlobalVariableFetch(1))",
                   "InterruptOthers",
                   "End!",
                   "Fail",
                   "IfSwitch(Flag(1))[_|_]",
                   "ForkJoin[_|_]",
                   "SwitchCase(GlobalVariableFetch(1) | 0, 1, 1)[_|_|_|_]",
                   "LoopForever[Pause(1) _]!",
                   "CountLoop(RandomOperator(-1, 3))[_]",
                   "WhileLoop(Flag(2))[Pause(1) _]",
                   "WhileLoop(IfBool(Flag(1), Failing, true))[Pause(1) _]",
                   "VariableScope(1)[_]",
                   "Hurried",
                   "Nested",
                   "Given[_]",
                   "Limited[_]",
                   "Beside[_]"};
    play.LeaveNothingBehind(1000);
}

} // namespace
