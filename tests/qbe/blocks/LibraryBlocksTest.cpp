/*
 * Runs the library blocks from the real assets against simple blocks for sensors, motors and
 * sounds. A test sets values in `sensed`, the library blocks read them through the sensor blocks,
 * and the actor blocks say their inputs as text that the test compares. The fixture registers
 * these simple blocks before it loads the library. Other tests check that the definitions load and
 * that the sounds exist.
 */
#include "CoreBlockRun.h"
#include "engine/services/Storage.h"
#include "qbe/persistence/library/BlockLibrary.h"
#include "qbe/persistence/library/LibraryBlockDefinition.h"
#include "qbe/sound/ConfigurableAudioBank.h"
#include "tests/foundation/LogRecorder.h"

using namespace Programming;

namespace {

// Simple implementations of the blocks for sensors, motors and sounds. The blocks for sensors return the values that a
// test has stored in `sensed`.
std::map<std::string, float> sensed;
// The name is a template argument, so each sensor gets a plain function without captures. A
// template cannot take a string literal for a pointer, which is why the names below are arrays. A
// sensor that no test has set reads as 0, because the map adds the missing entry.
template <const char* Name>
Value Sense(const Operands&) {
    return sensed[Name];
}
constexpr char colour[] = "colour", distance[] = "distance", tilt[] = "tilt", button[] = "button",
               reports[] = "reports";

// SpeedAndSteeringConverter picks one of its first two inputs: the second if input 2 is 0,
// otherwise the first. The joystick reporters depend on this to return 40 as speed and 30 as
// steering for the vector (30, 40).
const ReporterRow sensors[]{
    {"ColorSensor", Sense<colour>},
    {"GenericDistanceSensor", Sense<distance>},
    {"DrivebaseTiltGetOrientationAddressablePort", Sense<tilt>},
    {"ButtonSensor", Sense<button>},
    {"SensorIsReporting", Sense<reports>},
    {"SpeedAndSteeringConverter", [](const Operands& read) -> Value { return read.Number(read.Int(2) == 0 ? 1 : 0); }}};

// Joins the inputs with slashes, so a motor block with the inputs 1 and 70 says `1/70`.
void SayAll(const Operands& read, ExecutionThread&) {
    std::string text;
    for (std::size_t i = 0; i < read.Count(); ++i)
        text += (i ? "/" : "") + TestBlocks::TextOf(read.Raw(i));
    ProgramRun::Current->Say(text);
}
const InstructionRow actors[]{
    {"PlaySoundWithEffects", SayAll}, {"MotorPower", SayAll}, {"TachoMotorAdvancedSpeedPosition", SayAll}};

struct LibraryBlocks : testing::Test {
    CoreBlockRun run;
    LogRecorder log;

    LibraryBlocks() {
        Engine::Storage::SetCurrent(
            {std::make_shared<Engine::FolderPackage>(ASSETS), std::filesystem::temp_directory_path() / "nothing", {}});
        AddBlocks(sensors);
        AddBlocks(actors);
        BlockLibrary::UpdateLibraryBlocks();
        // `sensed` is global and would otherwise carry values from one test into the next.
        sensed.clear();
    }
    ~LibraryBlocks() override { Engine::Storage::SetCurrent({}); }
};

TEST_F(LibraryBlocks, AreAllThatThePaletteOffers) {
    auto& registry = *BlockDefinitionManager::Instance;
    EXPECT_EQ(registry.GetLibraryBlockNames().size(), 30);
    // A definition that could not be loaded is still registered, as an erroneous one, so the
    // number of names alone proves little.
    for (auto& name : registry.GetLibraryBlockNames())
        EXPECT_FALSE(dynamic_cast<ErroneousCompositeBlockDefinition*>(registry.GetLibraryBlockDefinition(name).get()))
            << name;
    EXPECT_EQ(std::ranges::count_if(log.records, [](auto& text) { return text.starts_with("ERROR"); }), 0);
}

TEST_F(LibraryBlocks, HaveAllTheirSounds) {
    ConfigurableAudioBank bank;
    bank.Initialize(nullptr);
    auto ids = bank.GetAudioClipIds();
    for (int id : ids) {
        auto clip = bank.GetAudioClip(id);
        ASSERT_TRUE(clip) << id;
        EXPECT_GT(clip->Seconds(), 0.2) << clip->name;
        EXPECT_LT(clip->Seconds(), 5) << clip->name;
    }
    // Each bank needs at least four sounds in a row, for example 1200 to 1203. `includes` needs
    // both ranges in ascending order, so this also relies on `GetAudioClipIds` returning sorted
    // numbers.
    for (int first : {100, 1100, 1140, 1150, 1160, 1200, 1500, 2100, 2200, 3100, 3300, 3600, 4000, 5200})
        EXPECT_TRUE(std::ranges::includes(ids, std::vector{first, first + 1, first + 2, first + 3})) << first;
    for (auto name : {"Interrupt", "ui_block_drag_from_toolbox", "ui_block_delete", "ui_block_connect_rev1",
                      "ui_block_drop_on_canvas", "TriggerOn", "ui_duplicate", "ui_undo", "ui_redo"})
        EXPECT_TRUE(InteractionAudioBank::GetAudioClip(name)) << name;
}

// Numbers of sounds count from 1, so CarDriving(2) plays 1200 + 2 - 1 = 1201. Dog has four sounds:
// 4 gives 2103, 5 wraps around to 2100, and 0 gives 2099, one below the first. TrainDriving plays
// the same position from three banks.
TEST_F(LibraryBlocks, DoWhatTheirNamesSay) {
    struct Case {
        const char *program, *said;
    };
    for (auto [program, said] : std::vector<Case>{
             {"Start /FreePlay/Sounds/1200-CarDriving(2) /FreePlay/Sounds/0100-InTheHouse "
              "/FreePlay/Sounds/GenericSound(7)",
              "1201 100 7"},
             {"Start /FreePlay/Sounds/1140-1150-1160-TrainDriving(3)", "1142 1152 1162"},
             {"Start /FreePlay/Sounds/2100-Dog(4) /FreePlay/Sounds/2100-Dog(5) /FreePlay/Sounds/2100-Dog(0)",
              "2103 2100 2099"},
             {"Start /Generic/Motors/MotorStreamPower(1, 70)", "1/70"},
             {"Start /CustomController/DisplayInstruction(21, 5) Say(/CustomController/SliderReporter(21)) "
              "Say(/CustomController/MultibuttonReporter(21))",
              "5 5"},
             {"Start SendVector2FloatEvent(22, 30, 40) Say(/CustomController/JoystickReporter(22, 1)) "
              "Say(/CustomController/JoystickSpeedReporter(22)) Say(/CustomController/JoystickSteeringReporter(22))",
              "40 40 30"},
             {"Start SendBooleanEvent(23, true) Say(/CustomController/ButtonReporter(23)) "
              "Say(/CustomController/ToggleReporter(23))",
              "true true"},
         }) {
        SCOPED_TRACE(program);
        EXPECT_EQ(run.Trace(program, 1), said);
        run.Manager.GlobalStop();
        // Without this, the next `Trace` would start the earlier programs as well.
        run.Canvas.World.DeleteAllSnapBlocks();
    }
    EXPECT_EQ(run.Trace("Start /Generic/Motors/MotorStreamServoSteering(1, -50)", 1), "")
        << "the block must wait until the hub has reported the position of the motor";
    EXPECT_EQ(run.Frames(2, 1), "| 1/100/-45/2/false");
}

TEST_F(LibraryBlocks, WaitForWhatSensorsSee) {
    struct Case {
        const char *kind, *sensor;
        float limit, before, after;
    };
    // All sensors read 0 here, which would satisfy each of the three conditions. The blocks still
    // wait, because SensorIsReporting is 0 as well.
    EXPECT_EQ(run.Trace("Start /Generic/Wait/WaitForColor(0, 0) Say(1); "
                        "Start /Generic/Wait/WaitForDistanceLessThan(0, 10) Say(2); "
                        "Start /Generic/Wait/WaitForOrientation(-1, 0) Say(3)",
                        3),
              "| |")
        << "0 must not count if the sensor has reported nothing";
    run.Manager.GlobalStop();
    run.Canvas.World.DeleteAllSnapBlocks();
    sensed[reports] = 1;
    // `before` must not meet the condition and `after` must. A distance of 10 is not less than 10,
    // but 9 is.
    for (auto [kind, sensor, limit, before, after] :
         std::vector<Case>{{"Color", colour, 9, 3, 9},
                           {"DistanceLessThan", distance, 10, 10, 9},
                           {"DistanceLessThan", distance, 10, -1, 0}, // -1 is no distance
                           {"Orientation", tilt, 1, 0, 1}}) {
        SCOPED_TRACE(kind);
        auto inputs = "(0, " + Engine::ShortestText(limit) + ")";
        sensed[sensor] = before;
        run.Write("Start /Generic/Wait/WaitFor" + std::string(kind) + inputs + " Say(1)");
        // The trigger block starts a strip of its own, so one change of the sensor tests both
        // kinds of block.
        run.Write("/Generic/Trigger/TriggerOn" + std::string(kind) + inputs + " Say(2) Hold(3)");
        run.Manager.GlobalStart();
        EXPECT_EQ(run.Frames(2), "|");
        sensed[sensor] = after;
        // The trigger reacts in the first frame after the change, the waiting block in the second.
        EXPECT_EQ(run.Frames(2), "2 | 1");
        run.Manager.GlobalStop();
        run.Canvas.World.DeleteAllSnapBlocks();
        // Hold(3) can leave its `3!` here when the program stops, which would then turn up in the
        // text of the next case.
        run.Said.clear();
    }
    sensed[button] = 1;
    // The second input is the state to compare with: the sensor reads 1, so 1 gives true and -1
    // gives false.
    EXPECT_EQ(run.Trace("Start Say(/Generic/Hub66/Button(0, 1)) Say(/Generic/Hub66/Button(0, -1))", 1), "true false");
}

} // namespace
