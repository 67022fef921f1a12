/*
 * Defines blocks out of strips written as text, uses them in a program and compares what is said,
 * frame by frame. A bar separates two frames, so three frames give two bars, and "1!" appears when
 * `Hold(1)` is cut off. Definitions outlive the blocks on the canvas: a test deletes the blocks
 * between two programs but keeps using the same definitions. Inside a definition, `Parameter-N1`
 * or `Parameter-B1` reads what the user gives, and `StripParameter-1` runs the lane that the user
 * fills.
 */
#include "ProgramRun.h"
#include "tests/foundation/LogRecorder.h"

using namespace Programming;

namespace {

struct UserMadeBlocks : testing::Test {
    ProgramRun run;

    static PCompositeBlockDefinition Record(BlockType type, std::vector<PDataType> parameters, int lanes = 0) {
        PCompositeBlockDefinition record;
        record.blockType = type;
        record.numberOfInnerSequences = lanes;
        record.outputType = PDataType::Dec;
        // The list is optional and must be created before anything is added, and it exists even if
        // there are no parameters.
        record.parameters.emplace();
        for (auto parameter : parameters)
            record.parameters->emplace_back().type = parameter;
        return record;
    }
    static PCompositeBlockDefinition Instruction(int lanes = 0) {
        return Record(BlockType::Instruction, {PDataType::Dec}, lanes);
    }

    std::string Run(std::string_view program, int frames = 3) {
        run.Write(program);
        run.Manager.GlobalStart();
        return run.Frames(frames);
    }
};

// Both strips of `Greet` start in the first frame, giving "3 and", and the caller goes on in the
// frame in which the longer one ends. `Nothing` has no strip with a `Start`, so it ends at once.
// `Four` hands its own lane on to `Twice`, so `Greet(1)` runs twice with the 0 between.
TEST_F(UserMadeBlocks, RunWhatTheyHoldWithWhatTheirUserGives) {
    run.Define("Greet", "Start Say(Parameter-N1) Pause(1) Say('!'); Start Say('and')", Instruction());
    run.Define("Twice", "Start StripParameter-1 Say(Parameter-N1) StripParameter-1", Instruction(1));
    run.Define("Nothing", "Say(1)", Instruction());
    run.Define("Four", "Start Twice(Parameter-N1)[StripParameter-1]", Instruction(1));
    EXPECT_EQ(Run("Start Greet(Sum(1, 2)) Say(4)"), "3 and | ! 4 |");
    run.Canvas.World.DeleteAllSnapBlocks();
    EXPECT_EQ(Run("Start Twice(0)[Say(1) Say(2)] Nothing Say(3)"), "1 2 0 1 2 3 | |");
    run.Canvas.World.DeleteAllSnapBlocks();
    EXPECT_EQ(Run("Start Four(0)[Greet(1)] Twice(5)[] Say(6)", 4), "1 and | ! 0 1 and | ! 5 6 |");
}

TEST_F(UserMadeBlocks, RunWhatWasPutIntoThemMeanwhile) {
    run.Define("Greet", "Start Say(1)", Instruction());
    EXPECT_EQ(Run("Start Greet(0)", 1), "1");
    auto& record =
        *dynamic_cast<ICompositeBlockDefinition&>(*run.Find("Greet").Definition()).SerializableBlockDefinition;
    // Doubles the only strip directly in the stored record. The revision is raised along with it,
    // and the next start must run both strips.
    record.canvas.positionedSequences.push_back(record.canvas.positionedSequences.front());
    ++record.canvasRevision;
    run.Manager.GlobalStart();
    EXPECT_EQ(run.Frames(1), "1 1");
}

// `Holding` outlasts its first strip, because `Hold(2)` keeps another `Start` strip running until
// `Finish` cuts everything off. In `Weak` only a `When` strip is left after the pause, and that
// does not keep the block alive.
TEST_F(UserMadeBlocks, EndWithTheirStripsAndWithTheirCaller) {
    run.Define("Holding", "Start Pause(2); When(1) Hold(1); Start Hold(2); Start Pause(3) Finish", Instruction());
    run.Define("Weak", "Start Pause(1); When(1) Hold(1)", Instruction());
    EXPECT_EQ(Run("Start Weak(1) Say(3)"), "1! | 3 |");
    run.Canvas.World.DeleteAllSnapBlocks();
    EXPECT_EQ(Run("Start Holding(1) Say(3)", 5), "| | | 2! 1! 3 |");
    run.Manager.GlobalStart();
    run.Frames(2);
    // Deleting the block must cut off both holds at once, without another frame. The caller ends
    // with it, so 3 is not said.
    run.Find("Holding").View->DeleteBlock();
    EXPECT_EQ(run.Said, "2! 1!");
    EXPECT_FALSE(run.Runner.RootScope()->IsExecuting());
}

TEST_F(UserMadeBlocks, EndTheLanesThatTheyWereGiven) {
    // `Finish` ends the given lane after two frames, even though `Again` would repeat it for ever:
    // 1, 1, then the caller's 2.
    run.Define("Limited", "Start Both[StripParameter-1 | Pause(2) Finish]", Instruction(1));
    run.Define("Beside", "Start Pause(2); When(1) StripParameter-1", Instruction(1));
    run.Define("Overlapping", "Start Both[StripParameter-1 | Pause(1) StripParameter-1]", Instruction(1));
    for (auto [program, said] : {std::pair("Start Limited(1)[Again[Say(1) Pause(1)]] Say(2)", "1 | 1 | 2 | |"),
                                 {"Start Limited(1)[Both[Hold(1) | Limited(1)[Hold(3)]]] Say(2)", "| | 1! 3! 2 | |"},
                                 {"Start Beside(1)[Both[Hold(1) |]] Say(2)", "| 1! | 2 | |"},
                                 // `Overlapping` starts its lane a second time, which interrupts the first run.
                                 {"Start Overlapping(1)[Both[Say(1) | Hold(3)]]", "1 | 3! 1 | | |"}}) {
        SCOPED_TRACE(program);
        EXPECT_EQ(Run(program, 5), said);
        run.Canvas.World.DeleteAllSnapBlocks();
        // Text that is left from one program would otherwise be counted with the next.
        run.Said.clear();
    }
    // If the block that is running in the lane is deleted, the lane ends.
    Run("Start Beside(1)[Until(Flag(1)) Say(1)] Say(2)", 1);
    // The flag is not set, so `Until` is still waiting when it is removed. The lane ends without
    // saying 1, and the caller goes on to 2.
    run.Canvas.Delete(SnapModelLogic::PickUp(run.Find("Until")));
    EXPECT_EQ(run.Frames(3), "| 2 |");
}

// The strip inside runs first, and the user's blocks follow when it ends. With flag 1 that is 1, a
// pause, then 4 from `Outer` and 5 from the program, and then 1 again because the flag still
// holds. With flag 2, `WhenAgain` starts its strip anew and cuts off its own `Hold(3)`, so 4 and 5
// are not reached.
TEST_F(UserMadeBlocks, StartStripsWhenATriggerInsideHolds) {
    auto trigger = Record(BlockType::Trigger, {PDataType::Bool});
    run.Define("WhenEither", "When(Parameter-B1) Say(1) Pause(1); WhenAgain(Flag(2)) Say(2) Hold(3)", trigger);
    run.Define("Outer", "WhenEither(Parameter-B1) Say(4)", trigger);
    EXPECT_EQ(Run("Outer(Flag(1)) Say(5)"), "| |");
    run.Flags = {1};
    EXPECT_EQ(run.Frames(3), "1 | 4 5 | 1");
    run.Flags = {2};
    EXPECT_EQ(run.Frames(3), "4 5 | 2 | 3! 2");
    run.Flags = {};
    EXPECT_EQ(run.Frames(2), "|");
    run.Manager.GlobalStop();
    EXPECT_EQ(run.Said, "3!");
}

// A failing head must stop neither the other strip of the same block, which leads to "2 3", nor
// another strip that waits for the signal, which says 5.
TEST_F(UserMadeBlocks, StartTheirOtherStripsWhenTheHeadOfOneFails) {
    run.Define("WhenEither", "When(Failing) Say(1); When(Flag(1)) Say(2)", Record(BlockType::Trigger, {}));
    run.Flags = {1};
    EXPECT_EQ(Run("WhenEither Say(3) Hold(4); Start Pause(1) Signal(1); EventStart(Failing); EventStart(1) Say(5)"),
              "2 3 | 5 |");
}

TEST_F(UserMadeBlocks, GiveTheValueOfWhatTheyHold) {
    auto reporter = Record(BlockType::Reporter, {PDataType::Dec, PDataType::Dec});
    run.Define("Double", "Sum(Parameter-N1, Parameter-N1)", reporter);
    run.Define("Both2", "Sum(Double(Parameter-N2), Parameter-N1)", reporter);
    run.Define("Empty", "Say(1)", reporter);
    // The inner `Double` gives 20 as the second parameter of `Both2`, which doubles it and adds 1:
    // 41. A block without a value gives none, and a parameter read outside a user-made block gives
    // 0.
    EXPECT_EQ(Run("Start Say(Both2(1, Double(10, 0))) Say(Empty) Say(Double(Parameter-N1, 0))"), "41 none 0 | |");
}

// The nesting is cut off at a fixed depth, after which the callers continue. `Deep` says 1 at 98
// levels before the program says 2, and `Sum2` adds 1 at as many.
TEST_F(UserMadeBlocks, ThatHoldThemselvesEnd) {
    LogRecorder log;
    run.Define("Deep", "Start Say(1) Deep", Instruction());
    run.Define("Wide", "Start Wide Wide", Instruction());
    run.Define("Sum2", "Sum(1, Sum2)", Record(BlockType::Reporter, {}));
    run.Define("Tree", "Sum(Tree, Tree)", Record(BlockType::Reporter, {}));
    auto said = Run("Start Deep Say(2)", 1);
    EXPECT_EQ(std::ranges::count(said, '1'), 98);
    EXPECT_TRUE(said.ends_with(" 2"));
    EXPECT_EQ(log.Count("INFO Recursion depth reached"), 1);
    run.Canvas.World.DeleteAllSnapBlocks();
    EXPECT_EQ(Run("Start Say(Sum2)", 1), "98");
    run.Canvas.World.DeleteAllSnapBlocks();
    // With two calls at each level, visiting the whole tree would take about 2 to the power of 98
    // steps, so the evaluation has to give up early.
    EXPECT_EQ(Run("Start Say(Tree)", 1), "0");
    run.Canvas.World.DeleteAllSnapBlocks();
    // Each call reads the parameter of its caller twice.
    run.Define("Doubling", "Start Say(Parameter-N1) Doubling(Sum(Parameter-N1, Parameter-N1))", Instruction());
    // Followed back through the callers, the parameter of the sixth call, 32, would take 32 reads,
    // and twice as many with each further level. The values must be kept for the run to end.
    EXPECT_TRUE(Run("Start Doubling(1) Say(2)", 1).starts_with("1 2 4 8 16 32 "));
    run.Canvas.World.DeleteAllSnapBlocks();
    Run("Start Wide Say(2)", 1);
    std::string last;
    // `Wide` doubles its calls at each level and may need many frames. The loop waits for the
    // first text, and `last` stays empty if none comes within 1000.
    for (int frame = 0; last.empty() && frame < 1000; ++frame)
        last = run.Frames(1);
    EXPECT_EQ(last, "2");
}

} // namespace
