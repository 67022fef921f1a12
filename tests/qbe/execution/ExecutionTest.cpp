/*
 * Runs small block programs frame by frame and compares what their blocks said with the expected
 * text. A test writes strips onto the canvas, starts the manager and lets frames pass. `Frames`
 * returns the words and clears them, so what is said after the last frame must be read from
 * `Said`. Besides the order of strips, the tests cover interruption, triggers, deletion of running
 * blocks and listeners that see blocks run.
 */
#include "ProgramRun.h"
#include "tests/foundation/LogRecorder.h"

using namespace Programming;

namespace {

using Words = std::vector<std::string>;

TEST(Programs, RunTheirStripsSideBySide) {
    // In `said`, a bar separates two frames, so three frames always give two bars. In "2 | 1 |",
    // the second strip speaks in the first frame, the paused strip in the second, and nobody in
    // the third.
    struct {
        const char *program, *said;
    } cases[]{
        {"Start Say(1) Say(2)", "1 2 | |"},
        // Strips take turns, one block at a time.
        {"Start Say(1) Say(2) Say(3); Start Say(4) Say(5)", "1 4 2 5 3 | |"},
        {"Start Pause(1) Say(1); Start Say(2)", "2 | 1 |"},
        {"Start Both[Say(1) Pause(1) Say(2) | Say(3)] Say(4)", "1 3 | 2 4 |"},
        {"Start Both[ | ] Say(1)", "1 | |"},
        {"Start Say(Sum(1, Sum(2, 3)))", "6 | |"},
        {"Start Signal(1) Say(1); EventStart(1) Say(2); EventStart(2) Say(3); EventStart(1) Say(4)", "1 2 4 | |"},
        // If another strip starts a running strip again, the first run is interrupted.
        {"Start Pause(1) Signal(1); Start Signal(1) Say(1); EventStart(1) Hold(2)", "1 | 2! |"},
        // If a block fails, the program continues with the next block.
        {"Start Fail Say(1)", "1 | |"},
        {"Start Say(Failing) Say(1)", "1 | |"},
        // A strip only runs if its first block can start it, such as `Start` or `EventStart`.
        {"Say(1) Say(2)", "| |"},
    };
    for (auto& [program, said] : cases) {
        SCOPED_TRACE(program);
        ProgramRun run;
        run.Write(program);
        run.Manager.GlobalStart();
        EXPECT_EQ(run.Frames(3), said);
        run.Manager.GlobalStop();
        EXPECT_FALSE(run.Runner.RootScope()->IsExecuting());
        // A stop must also remove the waits of blocks such as `Pause` from the dispatcher, not
        // only end the threads.
        EXPECT_EQ(run.Dispatcher.Count(), 0u);
    }
}

TEST(Programs, AreInterruptedInPartsOrWhole) {
    // `Hold` speaks only when it is interrupted, so a word with an exclamation mark shows what was
    // ended. In the first case, `Both` counts the interrupted lane of Hold(1) as finished, and
    // goes on to Say(3) once the other lane has said 2.
    struct {
        const char *program, *said;
    } cases[]{
        // `Alone` ends all other strips. Its own strip continues, and so does the block `Both` around it.
        {"Start Both[Hold(1) | Alone Say(2)] Say(3); Start Hold(4)", "4! 1! 2 3 | |"},
        {"Start Both[Both[Hold(1) | Hold(2)] Say(5) | Pause(1) Alone] Say(3)", "| 1! 2! 3 |"},
        {"Start Alone Say(1); When(1) Hold(2)", "1 | |"},
        // `Finish` ends all strips, even its own.
        {"Start Hold(1); Start Both[Hold(2) | Finish Say(3)] Say(4)", "1! 2! | |"},
    };
    for (auto& [program, said] : cases) {
        SCOPED_TRACE(program);
        ProgramRun run;
        run.Write(program);
        run.Manager.GlobalStart();
        EXPECT_EQ(run.Frames(3), said);
    }
}

TEST(Programs, LeaveTheScreenItsShareOfEachFrame) {
    ProgramRun run;
    LogRecorder log;
    // The empty inner loop never waits, so the frame could not end if the runner did not cut it
    // off. Pause(2) must still end on time: 1 comes in the third frame.
    run.Write("Start Again[Pause(1)]; Start Again[Again[]]; Start Pause(2) Say(1)");
    run.Manager.GlobalStart();
    EXPECT_EQ(run.Frames(8), "| | 1 | | | | |");
    Words busy;
    // Keeps each warning from its last digit on, which is enough because eight frames give counts
    // of one digit. The expected counts double, so a long overload does not flood the log.
    for (auto& record : log.records)
        if (record.find("quite busy") != std::string::npos)
            busy.push_back(record.substr(record.find_last_of("0123456789")));
    EXPECT_EQ(busy, (Words{"1 frames.", "2 frames.", "4 frames.", "8 frames."}));
}

TEST(Triggers, StartTheirStripWhenTheirConditionHolds) {
    ProgramRun run;
    auto& trigger = run.Write("When(Flag(1)) Say(1) Pause(1) Say(2)");
    run.Write("WhenAgain(Flag(2)) Say(3) Hold(4)");
    Words looks;
    auto connection = BlockEvents::Instance().TriggerListening.Connect([&](InstructionBlock& block, bool listens) {
        if (&block == &trigger)
            looks.push_back(listens ? "on" : "off");
    });
    run.Manager.GlobalStart();
    EXPECT_EQ(run.Frames(2), "|");
    run.Flags = {1};
    EXPECT_EQ(run.Frames(4), "1 | 2 1 | 2 1 | 2 1");
    run.Flags = {2};
    // The first strip still finishes with 2 although its flag is gone. The second is restarted in
    // each frame, which interrupts the Hold(4) of the frame before.
    EXPECT_EQ(run.Frames(3), "2 3 | 4! 3 | 4! 3");
    EXPECT_EQ(looks, (Words{"on", "off", "on"}));
    run.Manager.GlobalStop();
    EXPECT_EQ(std::exchange(run.Said, ""), "4!");
    EXPECT_EQ(looks.back(), "off");
}

TEST(Triggers, JoinARunThatIsGoingOn) {
    ProgramRun run;
    run.Flags = {1};
    run.Write("Start Pause(3) Alone");
    run.Manager.GlobalStart();
    run.Frames(1);
    run.Write("When(Flag(1)) Say(1) Hold(2)");
    EXPECT_EQ(run.Frames(1), "1");
    // Pause(3) ends during these frames and `Alone` interrupts Hold(2), whose word is dropped with
    // the result.
    run.Frames(4);
    // After `Alone` has ended all other strips, new triggers do not start any more.
    run.Write("When(Flag(1)) Say(3)");
    EXPECT_EQ(run.Frames(2), "|");
}

TEST(Triggers, ThatFailDoNotHoldAndSaySoOnce) {
    ProgramRun run;
    LogRecorder log;
    run.Write("When(Failing) Say(1)");
    run.Write("When(1) Say(2)");
    run.Manager.GlobalStart();
    // A failing condition counts as false and does not keep the other trigger from starting. It is
    // checked in each frame, but its failure is logged only once.
    EXPECT_EQ(run.Frames(3), "2 | 2 | 2");
    EXPECT_EQ(
        std::ranges::count_if(log.records, [](auto& record) { return record.find("failed") != std::string::npos; }), 1);
}

TEST(Programs, StopWhereABlockIsDeleted) {
    ProgramRun run;
    int sounds = 0;
    run.Manager.PlayInterruptSound = [&] { ++sounds; };
    run.Write("Start Both[Hold(1) | Again[Pause(1)]] Say(2); Start Hold(3)");
    run.Manager.GlobalStart();
    run.Frames(1);
    // Say(2) has not been reached yet, so deleting it interrupts nothing. Pause(1) is running, so
    // deleting it ends its whole strip, including Hold(1) in the other lane, while Hold(3) goes
    // on.
    run.Find("Say").View->DeleteBlock();
    EXPECT_EQ(sounds, 0);
    run.Find("Pause").View->DeleteBlock();
    EXPECT_EQ(sounds, 1);
    EXPECT_EQ(run.Frames(2), "1! |");
    run.Canvas.World.DeleteAllSnapBlocks();
    EXPECT_EQ(run.Said, "3!");
    EXPECT_EQ(sounds, 2);
    EXPECT_FALSE(run.Runner.RootScope()->IsExecuting());
}

TEST(Programs, ShowWhatRuns) {
    ProgramRun run;
    run.Write("Start Pause(Sum(1, 0)) Say(1)");
    Words shown;
    auto note = [&](const char* kind, const BlockEvents::Execution& event) {
        shown.push_back(kind + event.Block.Definition()->TypeName() + (event.Executing ? "+" : "-"));
        // The event is noted before the throw, so both events of `Say` are in the list. The
        // program must still say 1 and end normally.
        if (event.Block.Definition()->TypeName() == "Say")
            throw std::runtime_error("a failing listener");
    };
    auto instructions =
        run.Runner.InstructionExecutionHook.Connect([&](ExecutionType type, const BlockEvents::Execution& event) {
            if (type == ExecutionType::Program)
                note("", event);
        });
    auto reporters = run.Runner.DataBlockExecutionHook.Connect(
        [&](ExecutionType, const BlockEvents::Execution& event) { note("in it ", event); });
    std::string busy;
    auto status = run.Runner.ExecutionStatusChanged.Connect([&](Execution& execution, bool runs) {
        busy += std::string(ToText(execution.ExecutionType)) + (runs ? "+ " : "- ");
    });
    run.Manager.GlobalStart();
    EXPECT_EQ(run.Frames(2), "| 1");
    EXPECT_EQ(shown, (Words{"Start+", "Start-", "Pause+", "in it Sum+", "Pause-", "in it Sum-", "Say+", "Say-"}));
    EXPECT_EQ(busy, "Program+ Program- ");
}

// A listener may restart the program while a block begins or ends. The old run must then execute no more blocks,
// because they could start motors that nothing stops again.
TEST(Programs, CanBeStoppedByWhoeverSeesThemRun) {
    for (bool begins : {true, false}) {
        ProgramRun run;
        LogRecorder log;
        run.Write("Start Say(1) Say(2)");
        auto shown = run.Runner.InstructionExecutionHook.Connect(
            [&, left = 1](ExecutionType, const BlockEvents::Execution& event) mutable {
                // `left` drops only on matching events, so the restart comes once, at the second
                // `Say`. If it comes as that block begins, the first run never says 2, which gives
                // "1 | 1 2" instead of "1 2 | 1 2".
                if (event.Block.Definition()->TypeName() == "Say" && event.Executing == begins && left-- == 0)
                    run.Manager.GlobalStart();
            });
        run.Manager.GlobalStart();
        EXPECT_EQ(run.Frames(2), begins ? "1 | 1 2" : "1 2 | 1 2");
        EXPECT_FALSE(run.Runner.RootScope()->IsExecuting());
        EXPECT_TRUE(std::ranges::none_of(log.records, [](auto& record) { return record.starts_with("ERROR"); }));
    }
}

} // namespace
