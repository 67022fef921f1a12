/*
 * Checks the order in which branches, loops, events and interruptions run their blocks. Each case
 * gets a fresh `CoreBlockRun`, runs for three frames and is then stopped, after which nothing may
 * be left executing. A second test deletes a running block and expects everything around it to end
 * too.
 */
#include "CoreBlockRun.h"

using namespace Programming;

namespace {

TEST(FlowBlocks, DecideWhatRunsNext) {
    // Pause(1) moves what follows to the next frame, and Hold(1) says `1!` when it is cut off. The
    // last branch of SwitchCase runs if no case matches: 2.001 still counts as 2, but 1.999 does
    // not. CountLoop rounds 2.5 to 3 and reads its count once, so storing 5 inside the loop still
    // gives two rounds. An event that triggers its own strip restarts it, so Say(2) is never
    // reached.
    struct {
        const char *program, *said;
    } cases[]{
        {"Start IfSwitch(true)[Pause(1) Say(1) | Say(2)] Say(3)", "| 1 3 |"},
        {"Start IfSwitch(false)[Say(1) | Say(2)] Say(3)", "2 3 | |"},
        {"Start IfSwitch(false)[Say(1) | ] Say(3)", "3 | |"},
        {"Start ForkJoin[Pause(1) Say(1) | Say(2)] Say(3)", "2 | 1 3 |"},
        {"Start ForkJoin[Pause(1) Say(1) | ] Say(3)", "| 1 3 |"},

        {"Start SwitchCase(2.0005 | 2, 3)[Say(2) | Say(3) | Say(0)] Say(9)", "2 9 | |"},
        {"Start SwitchCase(2.001 | 2, 3)[Say(2) | Say(3) | Say(0)] Say(9)", "2 9 | |"},
        {"Start SwitchCase(1.999 | 2, 3)[Say(2) | Say(3) | Say(0)] Say(9)", "0 9 | |"},
        {"Start SwitchCase(1 | 2)[Say(2) | ] Say(9)", "9 | |"},
        // All matching cases run side by side.
        {"Start SwitchCase(2 | 2, 2, 5)[Say(1) | Pause(1) Say(2) | Say(5) | Say(0)] Say(9)", "1 | 2 9 |"},

        {"Start CountLoop(2.5)[Say(1)] Say(2)", "1 1 1 2 | |"},
        {"Start CountLoop(-1)[Say(1)] Say(2)", "2 | |"},
        {"Start CountLoop(2)[] Say(2)", "2 | |"},
        {"Start GlobalVariableStore(1, 2) CountLoop(GlobalVariableFetch(1))[GlobalVariableStore(1, 5) Say(1)] Say(2)",
         "1 1 2 | |"},
        {"Start WhileLoop(LessThanOperator(GlobalVariableFetch(1), 3))"
         "[GlobalVariableStore(1, PlusOperator(GlobalVariableFetch(1), 1)) Say(GlobalVariableFetch(1))] Say(0)",
         "1 2 3 0 | |"},
        {"Start WhileLoop(Failing)[Say(1)] Say(2)", "2 | |"},
        {"Start LoopForever[Say(1) Pause(1)]", "1 | 1 | 1"},
        {"Start LoopForever[]; Start Pause(1) Say(1) Pause(1) Say(2)", "| 1 | 2"},

        {"Start Say(1) EventTrigger(3) Say(2); EventStart(3) Say(3); EventStart(4) Say(4); EventStart(3) Say(5)",
         "1 2 3 5 | |"},
        {"Start EventTrigger(1); EventStart(1) Say(1) Pause(1) EventTrigger(1) Say(2)", "1 | 1 | 1"},
        {"Start Hold(1); Start LoopForever[InterruptOthers Say(2) Pause(1)]", "1! 2 | 2 | 2"},
        {"Start Hold(1); Start LoopForever[Pause(1) End]", "| 1! |"},
    };
    for (auto& [program, said] : cases) {
        SCOPED_TRACE(program);
        CoreBlockRun run;
        EXPECT_EQ(run.Trace(program), said);
        run.Manager.GlobalStop();
        // This holds for endless programs too: stopping must end the scopes and empty the
        // dispatcher.
        EXPECT_FALSE(run.Runner.RootScope()->IsExecuting());
        EXPECT_EQ(run.Dispatcher.Count(), 0u);
    }
}

TEST(FlowBlocks, EndWithWhatRunsInThem) {
    for (auto block :
         {"IfSwitch(true)[Hold(1)|]", "ForkJoin[Hold(1) | Say(2)]", "SwitchCase(1 | 1)[Hold(1)|]",
          "LoopForever[Hold(1)]", "CountLoop(5)[Hold(1)]", "WhileLoop(true)[Hold(1)]", "VariableScope(1)[Hold(1)]"}) {
        SCOPED_TRACE(block);
        CoreBlockRun run;
        run.Trace(std::string("Start ") + block);
        run.Find("Hold").View->DeleteBlock();
        // `Trace` has already returned earlier text, such as the 2 from ForkJoin. A single `1!`
        // shows that the loops did not begin another round after their block was deleted.
        EXPECT_EQ(run.Said, "1!");
        EXPECT_FALSE(run.Runner.RootScope()->IsExecuting());
    }
}

} // namespace
