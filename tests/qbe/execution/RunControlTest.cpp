/*
 * Checks how programs are started, stopped, calibrated and reset, by comparing a text trace of
 * what the blocks say. A test writes strips, calls the manager and then runs frames; Frames(n)
 * returns the words of n frames with a bar between them, starting with what was said since the
 * previous call. An interrupted Hold shows up as its value with an exclamation mark. The fixture
 * prepares a program whose calibration and two initializations run before the strips and whose
 * backdrops run beside them, which fixes the frame in which a word is expected.
 */
#include "ProgramRun.h"
#include "qbe/model/IBlockActions.h"
#include "tests/foundation/LogRecorder.h"

using namespace Programming;

struct Engine::Pointer {}; // a simple stand-in, which the tests pass to `OnSingleTap`

namespace {

struct RunControl : testing::Test {
    ProgramRun run;
    LogRecorder log;
    PProgram program;

    RunControl() {
        run.Define("/calibrate", "Start Say('C') Pause(1)");
        run.Define("/initialize", "Start Say('I') Pause(1)");
        run.Define("/backdrop", "Start Say('B') Hold('B')");
        run.Define("mine", "Start Say('M')");
        program.calibration = {"/calibrate"};
        program.initialization = {"/initialize", "/initialize"};
        // Two of the four entries cannot be built: Say lacks its parameter and "nowhere" is not
        // defined. They are logged and skipped, so two backdrops remain and a run says B twice.
        program.backdrops = {"/backdrop", "Say", "nowhere", "/backdrop"};
        run.Manager.SetupPreExecution(program);
    }
};

TEST_F(RunControl, PreparesTheHubsOnceAndEachRunAnew) {
    run.Write("Start Say(1) Hold(2)");
    auto tell = [&](bool hasBegun) { run.Say(hasBegun ? "begun" : "refused"); };
    run.Manager.GlobalStart(tell);
    run.Manager.GlobalStart(tell);
    EXPECT_EQ(run.Frames(6), "refused C | I | I begun | 1 B B | |");
    EXPECT_EQ(log.Count("ERROR Could not instantiate blocks: Block with typename 'Say' does not take zero parameters"),
              1);
    EXPECT_EQ(log.Count("WARN Building backdrop sequence for 'nowhere' failed."), 1);
    run.Manager.GlobalStart();
    // A start during a run first interrupts what holds, and it skips C because the calibration
    // still counts.
    EXPECT_EQ(run.Frames(4), "B! B! 2! I | I | 1 B B |");
    run.Manager.GlobalStop();
    EXPECT_EQ(run.Frames(2), "B! B! 2! |");
}

// If a program is stopped while its start is still being prepared, it must not start later by itself.
TEST_F(RunControl, CanBeStoppedWhileItPrepares) {
    run.Write("Start Say(1)");
    for (int frames : {0, 1, 2, 3}) {
        SCOPED_TRACE(frames);
        run.Manager.ResetCalibrationState();
        run.Manager.GlobalStart();
        run.Frames(frames);
        run.Manager.GlobalStop();
        EXPECT_EQ(run.Runner.CurrentExecution(), nullptr);
        EXPECT_EQ(run.Frames(3), "| |");
    }
    run.Manager.GlobalStart();
    EXPECT_EQ(run.Frames(4), "I | I | 1 B B |");
}

TEST_F(RunControl, RunsWhatIsTapped) {
    auto& strip = run.Write("Start Say(1) Pause(1) Say(2)");
    auto& trigger = run.Write("When(1) Say(3) Hold(4)");
    program = {};
    run.Manager.SetupPreExecution(program);
    struct Actions final : Engine::Trackable, IBlockActions {
        bool DuplicateUnderPointer(Block&, Engine::Pointer&) override { return false; }
        bool DuplicateInPlace(Block&, Engine::Pointer&) override { return false; }
        void EndValuePicking() override {}
        void EditComment(CommentBlock&) override {}
    } actions;
    IBlockActions::Current = actions;
    Engine::Pointer pointer;
    strip.OnSingleTap(pointer);
    EXPECT_EQ(run.Frames(3), "1 | 2 |");
    strip.OnSingleTap(pointer);
    run.Frames(1);
    // The strip is in its pause here. The tap starts it from the beginning, so the next frame says
    // 1 and not 2.
    strip.OnSingleTap(pointer);
    trigger.OnSingleTap(pointer);
    EXPECT_EQ(run.Frames(2), "1 3 | 2");
    // A second tap switches the trigger off. The strip that it has started must continue.
    trigger.OnSingleTap(pointer);
    EXPECT_EQ(run.Frames(2), "|");
    run.Manager.SetAllowExecuteOnSingleTap(false);
    strip.OnSingleTap(pointer);
    run.Manager.SetAllowExecuteOnSingleTap(true);
    run.Manager.ExecutionRequestOverwriteHandle = [] { return false; };
    strip.OnSingleTap(pointer);
    trigger.OnSingleTap(pointer);
    run.Manager.GlobalStart();
    EXPECT_EQ(run.Frames(2), "|");
}

TEST_F(RunControl, ForgetsWhatWasDeletedMeanwhile) {
    run.Manager.StartRootExecutionThread(run.Write("Start Say(1)"));
    run.Frames(1);
    // The strip is deleted while its start waits for the preparation. The hub blocks run
    // regardless, but no 1 follows.
    run.Find("Start").View->DeleteBlock();
    EXPECT_EQ(run.Frames(5), "I | I | B B | |");
}

TEST_F(RunControl, CalibratesAgainWhenAHubHasChanged) {
    program.initialization.reset();
    program.backdrops.reset();
    run.Manager.SetupPreExecution(program);
    run.Write("Start Say(1)");
    run.Manager.GlobalStart();
    EXPECT_EQ(run.Frames(3), "C | 1 |");
    // The program has ended by itself. After a hub has changed, the next start must calibrate again.
    run.Manager.ResetCalibrationState();
    run.Manager.GlobalStart();
    EXPECT_EQ(run.Frames(3), "C | 1 |");
    run.Write("Start Hold(2)");
    run.Manager.GlobalStart();
    run.Frames(2);
    // The reset takes effect although Calibrate is refused during the run, so the next start
    // calibrates: it interrupts Hold(2), says C and reaches the strip one frame later.
    run.Manager.ResetCalibrationState();
    run.Manager.Calibrate();
    EXPECT_EQ(log.Count("WARN Cannot calibrate - an execution is in progress"), 1);
    run.Manager.GlobalStart();
    EXPECT_EQ(run.Frames(2), "2! C | 1");
    run.Manager.GlobalStop();

    // A calibration with a library block also counts for the next project. A calibration with a custom block does not,
    // because each project has its own custom blocks.
    for (auto [name, wanted] : {std::pair("/calibrate", "1 |"), {"mine", "M | 1"}}) {
        program.calibration = {name};
        run.Manager.SetupPreExecution(program);
        run.Manager.Calibrate();
        run.Frames(3);
        run.Manager.HandleProjectClosed();
        run.Manager.GlobalStart();
        EXPECT_EQ(run.Frames(2), wanted);
        run.Manager.GlobalStop();
    }
}

TEST_F(RunControl, BringsEverythingToRest) {
    run.Manager.StopSounds = [&] { run.Say("sounds"); };
    run.Manager.ResetMaxPower = [] { throw std::runtime_error("no controller"); };
    run.Manager.ResetAllOutputs = [&] { run.Say("outputs"); };
    auto reset = run.Runner.OnExecutionEnvironmentReset.Connect([&] { run.Say("variables"); });
    auto ended = run.Runner.OnProgramExecutionEndedFromWithin.Connect([&] { run.Say("ended"); });
    auto changed = run.Runner.OnExecutionChanged.Connect(
        [&](Execution* old, Execution* now) { run.Say(std::string(old ? "old" : "none") + (now ? "-new" : "-none")); });
    program = {};
    run.Manager.SetupPreExecution(program);
    run.Write("Start Hold(1); Start Pause(1) Finish Say(2)");
    run.Manager.GlobalStart();
    // Finish ends the run in frame 2. The failing ResetMaxPower is recorded as an error, and the
    // steps after it still happen.
    EXPECT_EQ(run.Frames(4), "none-new | 1! sounds old-none variables outputs ended | |");
    run.Manager.GlobalStop();
    EXPECT_EQ(run.Said, "sounds variables outputs");
    EXPECT_EQ(run.Errors, std::vector<std::string>(2, "std::runtime_error: no controller"));
}

// The app may stop a program inside the callback that reports its start or end.
TEST_F(RunControl, CanBeStoppedByWhoeverHearsOfTheRun) {
    run.Write("Start Say(1) Pause(1)");
    for (bool heard : {true, false})
        for (int count = 1; count <= 4; ++count) {
            SCOPED_TRACE(testing::Message() << count << (heard ? " starts" : " ends"));
            auto status = run.Runner.ExecutionStatusChanged.Connect([&, left = count](Execution&, bool runs) mutable {
                // The listener has its own copy of the count, so the stop comes at the chosen
                // start or end and not again.
                if (runs == heard && --left == 0)
                    run.Manager.GlobalStop();
            });
            run.Manager.ResetCalibrationState();
            run.Manager.GlobalStart();
            run.Frames(8);
            run.Manager.GlobalStop();
            status.End();
            run.Said.clear();
            run.Manager.GlobalStart();
            // Four frames are enough even when calibration and both initializations are still due:
            // C, I, I, then the strip and the backdrops.
            run.Frames(4);
            EXPECT_TRUE(run.Runner.RootScope()->IsExecuting());
            run.Manager.GlobalStop();
            run.Said.clear();
        }
    EXPECT_EQ(run.Errors, std::vector<std::string>());
}

TEST_F(RunControl, StartsAndStopsWhenListenersFail) {
    int rests = 0;
    run.Manager.ResetAllOutputs = [&] { ++rests; };
    auto fail = [](auto...) { throw std::runtime_error("a failing listener"); };
    auto changed = run.Runner.OnExecutionChanged.Connect(fail);
    auto reset = run.Runner.OnExecutionEnvironmentReset.Connect(fail);
    run.Write("Start Say(1) Hold(2)");
    run.Manager.GlobalStart();
    EXPECT_EQ(run.Frames(4), "C | I | I | 1 B B");
    run.Manager.GlobalStop();
    // Outputs are reset after the reset signal, so a throwing listener there must not cut the
    // sequence short.
    EXPECT_EQ(rests, 1);
    EXPECT_EQ(run.Runner.CurrentExecution(), nullptr);
}

} // namespace
