#include "ProgramRun.h"
#include "tests/foundation/LogRecorder.h"

using namespace Programming;

namespace {

// What programs say, frame by frame.
TEST(Programs, RunTheirStripsSideBySide) {
    struct {
        const char *program, *said;
    } cases[]{
        {"Start Say(1) Say(2)", "1 2 | |"},
        // One block each in turn.
        {"Start Say(1) Say(2) Say(3); Start Say(4) Say(5)", "1 4 2 5 3 | |"},
        {"Start Pause(1) Say(1); Start Say(2)", "2 | 1 |"},
        {"Start Both[Say(1) Pause(1) Say(2) | Say(3)] Say(4)", "1 3 | 2 4 |"},
        {"Start Both[ | ] Say(1)", "1 | |"},
        {"Start Say(Sum(1, Sum(2, 3)))", "6 | |"},
        // An error ends its block, not the program.
        {"Start Fail Say(1)", "1 | |"},
        {"Start Say(Failing) Say(1)", "1 | |"},
        // What begins with another block never runs.
        {"Say(1) Say(2)", "| |"},
    };
    for (auto& [program, said] : cases) {
        SCOPED_TRACE(program);
        ProgramRun run;
        run.Write(program);
        run.Manager.GlobalStart();
        run.Frames(1); // until the calibration is done
        EXPECT_EQ(run.Frames(3), said);
        EXPECT_FALSE(run.Runner.RootScope()->IsExecuting());
    }
}

} // namespace
