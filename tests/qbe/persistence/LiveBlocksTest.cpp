/*
 * Loads stored canvases into a live canvas world and serializes that world again, checking what
 * comes out at each end. Programs are written as text: CanvasText::Read makes the stored form,
 * Show loads it, and Saved reads the world back. The tests on interfaces and flavours use the same
 * world, so their helpers empty it between programs.
 */
#include "ProjectTest.h"
#include "qbe/persistence/canvas/ProjectDeserializer.h"
#include "qbe/persistence/canvas/ProjectSerializer.h"
#include "qbe/persistence/canvas/ValueFlavours.h"
#include "qbe/records/FeatureManager.h"

using namespace Programming;

namespace {

struct LiveBlocks : ProjectTest {
    // Gives std::nullopt on success and otherwise the message for the user, so a test must compare
    // the result to notice a failure.
    std::optional<std::string> Show(const PCanvas& stored) {
        return ProjectDeserializer::LoadBlockViews(stored, canvas);
    }
    PCanvas Saved() {
        PCanvas saved;
        ProjectSerializer::Save(canvas.World, saved);
        return saved;
    }
    // Empties the world first, so that blocks shown by an earlier call cannot add parameters or an
    // output to this interface.
    ProjectSerializer::Interface InterfaceOf(std::string_view inside) {
        canvas.World.DeleteAllSnapBlocks();
        EXPECT_EQ(Show(CanvasText::Read(inside)), std::nullopt) << inside;
        PCanvas saved;
        return ProjectSerializer::Save(canvas.World, saved);
    }
    template <class T = Block>
    T& Find(std::string_view typeName) {
        for (auto& block : canvas.World.GetAllSnapBlocks())
            if (auto found = dynamic_cast<T*>(block.get()); found && found->Definition()->TypeName() == typeName)
                return *found;
        throw std::invalid_argument("There is no " + std::string(typeName));
    }
};

TEST_F(LiveBlocks, AreStoredAsTheyWereRead) {
    auto program = "Start CountLoop(3)[WaitForTime(1:PlusOperator(1, 2:TimerRead)) End] "
                   "IfSwitch(true:Negate(false))[|StopSoundChannel(0)] "
                   "SwitchCase(0 | 1, 2.5)[||LoopForever[]]; PlaySound(-1); =EqualOperator(0:TimerRead, 1); =TimerRead";
    auto stored = CanvasText::Read(program);
    EXPECT_EQ(Show(stored), std::nullopt);
    EXPECT_EQ(CanvasText::Write(Saved()), program);
    EXPECT_EQ(Saved().positionedSequences.at(1).position, stored.positionedSequences.at(1).position);
    EXPECT_EQ(Saved().positionedDataBlocks.at(0).PositionedObject.literalParams,
              stored.positionedDataBlocks.at(0).PositionedObject.literalParams);

    // The copy runs from the given block to the end of its strip: IfSwitch and SwitchCase make 2,
    // while Start and CountLoop before them and the blocks in the lanes are not counted.
    auto copy = ProjectSerializer::CreateSerializablePositionedSequence(Find<InstructionBlock>("IfSwitch"));
    EXPECT_EQ(copy.PositionedObject.instructions.size(), 2);
    ProjectDeserializer::CreateAndPlaceStrip(ProjectDeserializer::DeserializeSequence(copy.PositionedObject), {7, 8},
                                             canvas);
    EXPECT_EQ(Saved().positionedSequences.at(2).position, Engine::Vector2(7, 8));
}

TEST_F(LiveBlocks, AreNeverMadeFromLessThanWasStored) {
    // SwitchCase needs one lane more than it has case values: in 0 | 1, 2 the values 1 and 2 call
    // for three lanes, but [End|End] gives two. Other entries put a block where its kind does not
    // belong.
    for (auto damaged : {"Unheard", "TimerRead", "=Start", "Start CountLoop(1)", "Start IfSwitch(true)[End]",
                         "Start SwitchCase(0)[End|End]", "Start SwitchCase(0 | 1, 2)[End|End]", "End WaitForTime(1)",
                         "Start CountLoop(1)[Start]", "WaitForTrue(true:TimerRead)", "Start End[End]",
                         "InterruptOthers(0:TimerRead)"}) {
        SCOPED_TRACE(damaged);
        EXPECT_EQ(Show(CanvasText::Read(damaged)), "Error when loading program");
        // Loading is all or nothing: in Start CountLoop(1) the Start alone would be fine, yet no
        // view of it may stay.
        EXPECT_TRUE(canvas.Views().empty());
    }
    EXPECT_EQ(log.Count("ERROR Error when loading program: std::invalid_argument: unknown operation: Unheard"), 1);
}

TEST_F(LiveBlocks, ShowCommentsThatHaveATextWhereTheyAreSwitchedOn) {
    PCanvas stored;
    stored.positionedCommentBlocks = {{PCommentBlock("Comment", "c1"), {1, 2}}, {PCommentBlock("Comment", "c2"), {}}};
    ProjectLinks::Current().TryGetComment = [](auto& id) { return id == "c1" ? std::optional("Hello") : std::nullopt; };
    EXPECT_EQ(Show(stored), std::nullopt);
    EXPECT_TRUE(canvas.Views().empty());

    FeatureManager features;
    features.Initialize(nullptr);
    features.Enable(Feature::CommentBlocks, Mode::Release);
    EXPECT_EQ(Show(stored), std::nullopt);
    EXPECT_EQ(Find<CommentBlock>("Comment").CommentContent, "Hello");
    // No text was found for c2, so it got no block and is missing here. The text of c1 is not
    // saved either, just the identifier it is looked up by.
    EXPECT_EQ(Common::SerializeToJson(*Saved().positionedCommentBlocks, {.compact = true}),
              R"([{"position":{"x":1.0,"y":2.0},"PositionedObject":{"operation":"Comment","identifier":"c1"}}])");
}

TEST_F(LiveBlocks, SayWhatAUserMadeBlockTakesAndGives) {
    using enum ValueFlavourType;
    struct Case {
        const char* inside;
        std::vector<ValueFlavour> parameters;
        PDataType type;
        ValueFlavour output;
    };
    // The list reaches up to the highest parameter number used, so Parameter-B2 alone gives two
    // entries, the unused first one Plain. A parameter used twice keeps a flavour only if its uses
    // agree: two powers give Power, but a power and a time give Plain.
    for (auto& [inside, parameters, type, output] : std::vector<Case>{
             {"", {}, PDataType::Dec, Plain},
             {"=TimerRead; =Negate(true)", {}, PDataType::Dec, Time},
             {"=Negate(true:Parameter-B2)", {Plain, Plain}, PDataType::Bool, Plain},
             {"MotorPower(0, 50:Parameter-N1); MotorPower(0, 1:PlusOperator(1, 1:Parameter-N1))",
              {Power},
              PDataType::Dec,
              Plain},
             {"MotorPower(0, 50:Parameter-N1); WaitForTime(1:Parameter-N1)", {Plain}, PDataType::Dec, Plain},
             {"=Parameter-N2; WaitForTime(1:Parameter-N3)", {Plain, Plain, Time}, PDataType::Dec, Plain}}) {
        SCOPED_TRACE(inside);
        auto result = InterfaceOf(inside);
        EXPECT_EQ(result.ParameterValueFlavours, parameters);
        EXPECT_EQ(result.OutputType, type);
        EXPECT_EQ(result.OutputValueFlavour, output);
    }
}

// Tests which flavour (the meaning of a number) each input of a block has in a program.
struct Flavours : LiveBlocks {
    std::string Of(std::string_view program, std::string_view typeName) {
        EXPECT_EQ(Show(CanvasText::Read(program)), std::nullopt) << program;
        ValueFlavourUpdater updater(canvas.World);
        updater.MarkAllAsDirty();
        updater.UpdateFlavours();
        auto& block = Find(typeName);
        std::string text;
        for (auto& parameter : block.Parameters()) {
            EXPECT_EQ(parameter->ValueFlavour(), ValueFlavourCalculator::CalculateValueFlavour(*parameter));
            text += ToText(*parameter->ValueFlavour()) + " ";
        }
        if (auto reporter = dynamic_cast<DataBlock*>(&block))
            text += "gives " + ToText(ValueFlavourCalculator::CalculateOutputValueFlavour(*reporter));
        // Without this, Find could return a block of the same type from an earlier program.
        canvas.World.DeleteAllSnapBlocks();
        return text;
    }
};

TEST_F(Flavours, FollowFromWhatIsPluggedIntoWhat) {
    struct Case {
        const char *program, *block, *flavours;
    };
    // In the first case the speed input of TachoMotorSpeed makes both inputs of PlusOperator
    // Speed, but the plugged TimerRead makes its result Time. Dividing a speed by a speed gives
    // Plain, while a speed divided by a literal stays Speed. A free sum of a speed and a time
    // takes its input flavour from the first, and the mixed result is Plain.
    for (auto [program, block, flavours] : std::vector<Case>{
             {"TachoMotorSpeed(0, 0:PlusOperator(1, 1:TimerRead))", "PlusOperator", "Speed Speed gives Time"},
             {"TachoMotorSpeed(0, 0:PlusOperator(1, 1:MinusOperator(1, 1)))", "MinusOperator",
              "Speed Speed gives Plain"},
             {"TachoMotorSpeed(0, 0:MultiplyOperator(1:TachoMotorGetSpeed(0), 1))", "MultiplyOperator",
              "Speed Plain gives Speed"},
             {"=DivisionOperator(1:TachoMotorGetSpeed(0), 1:TachoMotorGetSpeed(0))", "DivisionOperator",
              "Plain Plain gives Plain"},
             {"=DivisionOperator(1:TachoMotorGetSpeed(0), 1)", "DivisionOperator", "Plain Plain gives Speed"},
             {"=PlusOperator(1:TachoMotorGetSpeed(0), 1:TimerRead)", "PlusOperator", "Speed Speed gives Plain"},
             {"=EqualOperator(1, 1:TimerRead)", "EqualOperator", "Time Time gives Plain"}})
        EXPECT_EQ(Of(program, block), flavours) << program;
}

} // namespace
