#include "CoreBlockRun.h"

using namespace Programming;

namespace {

TEST(VariableBlocks, KeepValuesByNumber) {
    struct {
        const char *program, *said;
    } cases[]{
        {"Start Say(GlobalVariableFetch(1)) GlobalVariableStore(1, 'a') LocalVariableStore(1, true)"
         " Say(GlobalVariableFetch(1)) Say(LocalVariableFetch(1)) Say(PlusOperator(LocalVariableFetch(1), 1))",
         "none a true 2"},
        {"Start GlobalVariableStore(2.5, 1) GlobalVariableStore(-2.5, 2) Say(GlobalVariableFetch(3))"
         " Say(GlobalVariableFetch(-3))",
         "1 2"},
        // `VariableScope(4)` gives its lane a global variable 4 of its own. The lane shares the other global variables.
        {"Start GlobalVariableStore(4, 1) GlobalVariableStore(5, 2) VariableScope(4)[Say(GlobalVariableFetch(4))"
         " Say(GlobalVariableFetch(5)) GlobalVariableStore(4, 3) GlobalVariableStore(5, 4) Say(GlobalVariableFetch(4))"
         " Say(ReportValueFromOutsideQBE(4))] Say(GlobalVariableFetch(4)) Say(GlobalVariableFetch(5))",
         "none 2 3 7 1 4"},
        {"Start LocalVariableStore(1, 1) GlobalVariableStore(1, 2) Inside Say(LocalVariableFetch(1))"
         " Say(GlobalVariableFetch(1))",
         "none 2 1 3"},
        // `Given` is a custom block with a global variable 1 of its own. It sets this variable to 8, then runs its
        // lane. The lane must read this global variable, but the local variable 1 of the strip around `Given`.
        {"Start LocalVariableStore(1, 1) GlobalVariableStore(1, 2) Given[Say(LocalVariableFetch(1))"
         " Say(GlobalVariableFetch(1))] Say(GlobalVariableFetch(1))",
         "1 8 2"},
    };
    for (auto& [program, said] : cases) {
        SCOPED_TRACE(program);
        CoreBlockRun run;
        run.Define("Inside", "Start Say(LocalVariableFetch(1)) LocalVariableStore(1, 5) Say(GlobalVariableFetch(1))"
                             " GlobalVariableStore(1, 3)");
        PCompositeBlockDefinition record;
        record.numberOfInnerSequences = 1;
        run.Define("Given", "Start VariableScope(1)[GlobalVariableStore(1, 8) StripParameter-1]", record);
        run.Runner.RootScope()->GlobalVariableScope().SetValue({VariableKind::FromOutside, 4}, 7.0f);
        EXPECT_EQ(run.Trace(program, 1), said);
    }
}

TEST(VariableBlocks, AreEmptyWhenAFinishedProgramStartsAgain) {
    CoreBlockRun run;
    run.Write("Start Say(GlobalVariableFetch(1)) Say(LocalVariableFetch(1))"
              " GlobalVariableStore(1, 5) LocalVariableStore(1, 5)");
    for (int start = 0; start < 2; ++start) {
        run.Manager.GlobalStart();
        EXPECT_EQ(run.Frames(2), "none none |");
    }
}

TEST(VariableBlocks, MeasureTime) {
    CoreBlockRun run;
    run.Write("Start Say(TimerRead) TimerPreset(5) WaitForTime(2) Say(UnaryMathOperator(1, TimerRead))"
              " TimerStop WaitForTime(2) Say(UnaryMathOperator(1, TimerRead)) TimerReset"
              " Say(UnaryMathOperator(1, TimerRead))");
    run.Manager.GlobalStart();
    EXPECT_EQ(run.Frames(8, 1), "0 | | | 8 | | | 8 0 |");
}

} // namespace
