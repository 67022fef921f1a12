/*
 * Runs short programs frame by frame and compares what they say with the expected text. The wait
 * blocks hold their strip until a time has passed or a condition is true, and the triggers start a
 * strip from a condition. Each program gets a fresh `CoreBlockRun`, whose clock, flags and manager
 * the tests drive directly.
 */
#include "CoreBlockRun.h"

using namespace Programming;

namespace {

// A wait of 0.0004 s ends at once, but 0.0005 s costs frames. 0.04 s is two frames long, and `Say`
// follows in the fourth frame.
TEST(WaitBlocks, HoldTheirStrip) {
    // In `said`, "|" separates the frames. A frame takes 20 ms.
    struct {
        const char *program, *said;
    } cases[]{
        {"Start WaitForTime(0) WaitForTime(-1) WaitForTime(0.0004) Say(1)", "1 | | | |"},
        {"Start WaitForTime(0.0005) Say(1)", "| | 1 | |"},
        {"Start WaitForTime(0.04) Say(1)", "| | | 1 |"},
        {"Start WaitForTime(3e38) Say(1); Start WaitForTime(-3e38) Say(2)", "2 | | | |"},
        {"Start WaitForTrue(true) Say(1)", "1 | | | |"},
        {"Start WaitForTrue(EqualOperator(GlobalVariableFetch(1), 1)) Say(1); Start Pause(1) GlobalVariableStore(1, 1) "
         "Say(2)",
         "| 2 | 1 | |"},
        {"Start WaitForTrue(IfBool(EqualOperator(GlobalVariableFetch(1), 1), Failing, false)) Say(1);"
         " Start Pause(1) GlobalVariableStore(1, 1) Say(2)",
         "| 2 | 1 | |"},
    };
    for (auto& [program, said] : cases) {
        SCOPED_TRACE(program);
        CoreBlockRun run;
        EXPECT_EQ(run.Trace(program, 5), said);
        run.Manager.GlobalStop();
        // The wait of 3e38 seconds is still going after five frames, so the stop has to clear it.
        EXPECT_EQ(run.Dispatcher.Count(), 0u);
    }
}

TEST(WaitBlocks, EndInTimeWhenTheClockIsSetBack) {
    struct : CoreBlockRun {
        using CoreBlockRun::clock;
    } run;
    run.Trace("Start WaitForTime(0.04) Say(1)", 1);
    run.clock.SetUtc(run.clock.Utc() - std::chrono::hours(1));
    // The 1 comes in the third of these frames, the fourth in all, just as without the change of
    // the clock.
    EXPECT_EQ(run.Frames(4), "| | 1 |");
}

TEST(ConditionTriggers, StartTheirStrips) {
    CoreBlockRun run;
    run.Flags = {1, 2};
    // `Flag(2)` is true from the outset, which does not count as an edge, so there is no 2.
    EXPECT_EQ(run.Trace("StartOnTrue(Flag(1)) Say(1) Pause(2); StartOnEdge(Flag(2)) Say(2) Hold(3)", 5),
              "1 | | 1 | | 1");
    run.Flags = {};
    run.Frames(2);
    run.Flags = {2};
    EXPECT_EQ(run.Frames(2), "2 |");
    run.Flags = {};
    EXPECT_EQ(run.Frames(1), "");
    run.Flags = {2};
    // The new edge restarts the strip during `Hold(3)`, which says `3!` when it is cut off.
    EXPECT_EQ(run.Frames(1), "3! 2");

    // `StartOnEdge` starts its strip when its condition becomes true. The condition was false before the stop and is
    // true at the next start, so the strip must start.
    run.Flags = {};
    run.Frames(1);
    run.Manager.GlobalStop();
    // The text of this frame is dropped, so that nothing said during the stop gets into the last
    // comparison.
    run.Frames(1);
    run.Flags = {2};
    run.Manager.GlobalStart();
    EXPECT_EQ(run.Frames(1), "2");
}

} // namespace
