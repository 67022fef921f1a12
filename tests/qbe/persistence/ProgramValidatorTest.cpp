/*
 * Checks which programs the validator accepts, with what exact message it refuses others, and how
 * uses of user-made blocks are changed to match their definitions. Cases are texts that NewProject
 * turns into a project; ErrorIn gives the message that validation throws, or an empty text if it
 * passes. The last test rewrites projects with FitUsesToDefinitions and validates one of the
 * results.
 */
#include "qbe/persistence/checks/ProgramValidator.h"
#include "ProjectTest.h"
#include "qbe/persistence/library/LibraryBlockDefinition.h"

using namespace Programming;

namespace {

struct ProgramChecks : ProjectTest {
    // Only thrown errors count here. Warnings are the return value of ValidateProject and are
    // dropped, so a program with old blocks gives an empty text.
    std::string ErrorIn(const PProject& project) {
        return ErrorOf([&] { ProgramValidator::ValidateProject(project); });
    }
};

TEST_F(ProgramChecks, TellWhatIsWrongWithAProgram) {
    registry.SetLibraryBlockSet({std::make_shared<ErroneousCompositeBlockDefinition>("/Bad", "Kind: why")});
    auto definitions =
        std::vector{UserMade("Own", {PDataType::Bool}, "Start"), UserMade("Lanes", {}, "Start StripParameter-1"),
                    UserMade("Value", {}, "=TimerRead", BlockType::Reporter)};
    // Lanes uses StripParameter-1 inside, which needs at least one inner sequence. With 0 the
    // definition itself would be refused, and the programs expected to pass below would fail.
    definitions[1]->numberOfInnerSequences = 1;
    struct Case {
        const char *program, *error;
    };
    // A bar separates lanes, so [] is one empty lane, [|] is two, and ten bars make the 11 lanes
    // that exceed 2-10. Literals and plugged blocks are counted apart: PlaySound(1, 2) has too
    // many literals, PlaySound(TimerRead, TimerRead) too many blocks. GlobalVariableFetch passes
    // with two literals but not with three, although its message expects 1.
    for (auto [program, error] : std::vector<Case>{
             {"Start Own(true) Lanes[Own(false)] PlaySound(1:Value); StartOnTrue(false:EqualOperator(1, 2.5))", ""},
             {"Start GlobalVariableStore(1, 0:GlobalVariableFetch(1, 2))", ""},
             {"Start SwitchCase(1)[|]", ""},
             {"Start InterruptOthers(1, 2, 'x')", ""}, // the block has no inputs, so the values are ignored
             {"Start; ;", "Sequence cannot be empty"},
             {"WaitForTime(1) Start", R"(Invalid snap: "WaitForTime" -> "Start")"},
             {"End WaitForTime(1)", R"(Invalid snap: "End" -> "WaitForTime")"},
             {"Start CountLoop(1)[Start]", R"(Invalid snap: <parent> -> "Start")"},
             {"Start TimerRead", R"(Not an instruction block: "TimerRead")"},
             {"Start SwitchCase[]", R"(Block "SwitchCase" has wrong number of inner sequences (1 vs expected 2-10))"},
             {"Start SwitchCase[||||||||||]",
              R"(Block "SwitchCase" has wrong number of inner sequences (11 vs expected 2-10))"},
             {"Start CountLoop(1)", R"(Block "CountLoop" has wrong number of inner sequences (0 vs expected 1))"},
             {"=Start", R"(Not a reporter block: "Start")"},
             {"Start Unheard", R"(Unknown block: "Unheard")"},
             {"Start /Unheard", R"(Unknown block: "/Unheard")"},
             {"Start /Bad", "Library block \"/Bad\" had an error. \nKind: why"},
             {"=Parameter-N1", R"(Block is not available in this context: "Parameter-N1")"},
             {"Start PlaySound(1, 2)", R"(Block "PlaySound" has wrong number of literal parameters (2 vs expected 1))"},
             {"Start GlobalVariableStore(1, 0:GlobalVariableFetch(1, 2, 3))",
              R"(Block "GlobalVariableFetch" has wrong number of literal parameters (3 vs expected 1))"},
             {"Start PlaySound(TimerRead, TimerRead)",
              R"(Block "PlaySound" has wrong number of block parameters (2 vs expected 1))"},
             {"Start CountLoop(true)[]", R"(Block "CountLoop" has invalid literal parameter type for parameter #1)"},
             {"Start GlobalVariableStore(1, 'x')",
              R"(Block "GlobalVariableStore" has invalid literal parameter type for parameter #2)"},
             {"Start Own(false:TimerRead)", R"(Block "Own" has invalid block parameter type for parameter #1)"},
         }) {
        SCOPED_TRACE(program);
        EXPECT_EQ(ErrorIn(NewProject(program, definitions)), error);
    }
}

TEST_F(ProgramChecks, TellWhatIsWrongWithUserMadeBlocks) {
    struct Case {
        std::vector<PDataType> parameters;
        const char *inside, *error;
    };
    // A parameter block is named by type and position: with Dec and Bool, N1 and B2 exist. With a
    // single Dec, B1 has the wrong type and N2 the wrong position.
    for (auto [parameters, inside, error] : std::vector<Case>{
             {{PDataType::Dec, PDataType::Bool}, "Start CountLoop(1:Parameter-N1)[]; =Parameter-B2", ""},
             {{PDataType::Dec}, "=Parameter-B1", R"(Block is not available in this context: "Parameter-B1")"},
             {{PDataType::Dec}, "=Parameter-N2", R"(Block is not available in this context: "Parameter-N2")"},
             {{}, "Start StripParameter-1", R"(Block is not available in this context: "StripParameter-1")"},
         }) {
        SCOPED_TRACE(inside);
        EXPECT_EQ(ErrorIn(NewProject("Start", {UserMade("Own", parameters, inside)})), error);
    }
    // Names must be unique even if both definitions are empty.
    EXPECT_EQ(ErrorIn(NewProject("", {UserMade("Own", {}, ""), UserMade("Own", {}, "")})),
              R"(Reused composite block name: "Own")");
}

TEST_F(ProgramChecks, LetOnlyWholeInstructionsRunBesideTheProgram) {
    auto project = NewProject("", {UserMade("Own", {}, "Start")});
    struct Case {
        const char *name, *error;
    };
    for (auto [name, error] : std::vector<Case>{
             {"Own", ""},
             {"Start", R"(In calibration sequence: Not an instruction block: "Start")"},
             {"PlaySound", R"(In calibration sequence: Block "PlaySound" is not allowed because it takes parameters)"},
             {"LoopForever",
              R"(In calibration sequence: Block "LoopForever" is not allowed because it has inner sequences)"},
             {"StripParameter-1",
              R"(In calibration sequence: Block is not available in this context: "StripParameter-1")"},
         }) {
        // The sequence is a list of names with no room for values or lanes, so blocks that need
        // them are refused. InterruptOthers stands first and passes, so the error comes from the
        // second name.
        project.program->calibration = {"InterruptOthers", name};
        EXPECT_EQ(ErrorIn(project), error);
    }
}

TEST_F(ProgramChecks, WarnOfOldBlocks) {
    auto project = NewProject("Start ShowButton ShowButton");
    std::string warning = "Reference to deprecated block: 'ShowButton'. It is not recommended to use this block.";
    // Each use gives its own warning, so two ShowButton blocks give the same text twice.
    EXPECT_EQ(ProgramValidator::ValidateProject(project), std::vector(2, warning));
    PersistenceManager::SaveProjectToDisk(project);
    using PersistenceManager::LoadProject;
    // FailOnWarnings alone just writes the warnings to the log, as one entry; an exception also
    // needs FailOnValidationError.
    EXPECT_NO_THROW(LoadProject(folder, {.FailOnWarnings = true}));
    EXPECT_EQ(log.Count("ERROR Program validation error: Warnings: " + warning + "\n" + warning), 1);
    EXPECT_THROW(LoadProject(folder, {.FailOnValidationError = true, .FailOnWarnings = true}),
                 ProgramValidationException);
}

TEST_F(ProgramChecks, UsesFollowTheirDefinitions) {
    struct Case {
        std::vector<PDataType> parameters;
        int lanes;
        const char *program, *fitted;
        BlockType type = BlockType::Instruction;
    };
    // A block that no longer fits is moved onto the canvas. For a Bool input, 0.5:TimerRead leaves
    // the literal true, and TimerRead, which gives a number, becomes a free data block. SwitchCase
    // with four lanes needs three case values, so 2 stays and 1 and 3 fill up. Where Own defines 0
    // lanes, lanes in use still count: End in the second lane gives both outer uses two lanes, but
    // two empty ones shrink to one. As a reporter, Own leaves its strip, Start and End close up,
    // and its inner Start becomes a strip.
    for (auto [parameters, lanes, program, fitted, type] : std::vector<Case>{
             {{PDataType::Bool}, 0, "Start Own(5.5, 6)", "Start Own(true)"},
             {{PDataType::Dec}, 0, "Start Own(true)", "Start Own(1)"},
             {{PDataType::Dec}, 0, "Start Own(none)", "Start Own(0)"},
             {{PDataType::Bool}, 0, "Start Own(0.5:TimerRead)", "Start Own(true); =TimerRead"},
             {{PDataType::Bool}, 0, "Start Own(0.5:Negate, 2:Negate)", "Start Own(true:Negate); =Negate"},
             {{}, 2, "Start Own[End] LoopForever[Own]", "Start Own[End|] LoopForever[Own[|]]"},
             {{}, 0, "Start Own[Own[|]|End] Own", "Start Own[Own[|]|End] Own[|]"},
             {{}, 0, "Start Own[|]", "Start Own[]"},
             {{}, 0, "InterruptOthers(1:TimerRead)", "InterruptOthers(1); =TimerRead"},
             {{}, 0, "SwitchCase(0 | 2, none)[End|||]", "SwitchCase(0 | 2, 1, 3)[End|||]"},
             {{}, 0, "SwitchCase(0 | 4, 5, 6)[|End]", "SwitchCase(0 | 4)[|End]"},
             {{}, 0, "StartOnTrue(false:TimerRead)", "StartOnTrue(false:TimerRead)"}, // invalid, but left unchanged
             {{}, 0, "Start; ;", "Start; "},                                          // the same
             {{}, 0, "Start Own[Start] End; Own", "Start End; Start; =Own; =Own", BlockType::Reporter},
             {{}, 0, "Start Own[Own]", "Start; =Own; =Own", BlockType::Reporter},
             {{}, 0, "Own End; LoopForever[Own]", "Own End; LoopForever[]; Own", BlockType::Trigger},
             {{}, 1, "WaitForTime(1:Own); =Own", "WaitForTime(1); Own[]; Own[]"},
         }) {
        SCOPED_TRACE(program);
        auto own = UserMade("Own", parameters, "");
        own->numberOfInnerSequences = lanes;
        own->blockType = type;
        own->outputType = PDataType::Dec;
        auto project = NewProject(program, {own});
        FitUsesToDefinitions(project);
        EXPECT_EQ(CanvasText::Write(project.program->mainCanvas), fitted);
    }
    auto project = NewProject("", {UserMade("Own", {PDataType::Dec}, "Start WaitForTrue(true:Parameter-B1)")});
    FitUsesToDefinitions(project);
    auto& inside = project.compositeBlockDefinitions[0]->canvas;
    // The canvas inside a definition is fitted too: parameter 1 is a number, so B1 is renamed to
    // N1 and can no longer stay in the Bool input of WaitForTrue.
    EXPECT_EQ(CanvasText::Write(inside), "Start WaitForTrue(true); =Parameter-N1");
    // The block set free needs a place of its own, or it would lie on top of the strip.
    EXPECT_NE(inside.positionedDataBlocks[0].position, inside.positionedSequences[0].position);
    EXPECT_EQ(ErrorIn(project), "");
}

} // namespace
