/*
 * Gives simulated sensors a reading, runs programs that say what a reporter block returns, and
 * compares the text. The order matters: `Use` first tells the sensors which reporters the project
 * contains, since this decides the mode in which they report, and only then does a reporter return
 * a fresh value. The first tests cover the blocks, including their results when nothing is
 * measured and the commands that configure sensors. The later ones check `SensorController`, which
 * keeps the latest readings by sensor type and by port, drops them when a sensor or its mode goes
 * away, and brings back the mode that a program has changed.
 */
#include "HubRun.h"
#include "devicesdk/ModeNumbers.h"
#include "engine/services/MotionSensors.h"
#include "qbe/hardware/HardwareBlocks.h"
#include "qbe/hardware/sensors/GlintSensorController.h"
#include "qbe/persistence/RecordVisitors.h"

#include <gtest/gtest.h>

using namespace Programming;
using Voxa::DeviceType;
using enum Voxa::IOType;

namespace {

struct SensorRun : HubRun {
    explicit SensorRun(std::initializer_list<DeviceType> types) : HubRun(types) { AddSensorBlocks(); }

    // Simulates that the project contains only these reporters. This decides which values the sensors report.
    void Use(std::initializer_list<std::string> reporters) {
        // Each reporter gets its own stack. The visitors look at a saved copy of the canvas, so
        // the blocks can be deleted before they run and do not take part in later programs.
        for (auto& reporter : reporters)
            Write("Start Say(" + reporter + ")");
        PCanvas canvas;
        ProjectSerializer::Save(Canvas.World, canvas);
        Canvas.World.DeleteAllSnapBlocks();
        PProject project;
        project.program = std::make_shared<PProgram>();
        BlockVisitorList::Current().RunAllBlockVisitors(canvas, project);
        // The hubs need some frames to take over the new modes and send a first reading. Tests
        // that set a `delay` on a hub make this wait too short on purpose.
        Frames(20);
    }

    // Frees the port before attaching the new sensor, then waits until the hub has announced it.
    // The commands sent meanwhile are dropped, so that a test can compare what it causes itself.
    void Plug(std::size_t hub, int port, Voxa::IOType type) {
        Hubs[hub]->Detach(port);
        Hubs[hub]->Attach(port, type);
        Frames(100);
        Told();
    }

    // Meant for types that are connected once. With several sensors it returns the first, and with
    // none `at` throws, which fails the test.
    Voxa::IVoxaService& Only(Voxa::IOType type) { return *SensorController::Instance->ServicesForIOType(type).at(0); }
};

TEST(SensorBlocks, SayWhatSensorsMeasure) {
    // Sensors that neither hub has yet are plugged into port A of the second hub.
    SensorRun run{DeviceType::Hub64, DeviceType::Hub128};
    // `Reading` holds the raw values that the sensor sends in `Mode`. `Said` pairs each reporter
    // with the text it must return for them.
    struct Case {
        Voxa::IOType Type;
        int Mode;
        std::vector<double> Reading;
        std::initializer_list<std::pair<const char*, const char*>> Said;
    };
    // Ports from 100 are on the second hub, while -1 and -101 mean the sensors built into the
    // first and second hub. Some readings are rearranged on the way. The Glint values {5, 7, 0,
    // 60} hold the color first, the distance second and the reflection last. The built-in tilt
    // sensor swaps two axes, so the accelerations {1, 2, 3} give 2 for axis 0 and 1 for axis 1.
    // The Gantrix accelerometer negates its first value, 12 becoming -12. The VM sends hundredths,
    // so 250 is read as 2.5.
    for (auto& [type, mode, reading, said] : std::initializer_list<Case>{
             {VQIOTypeGlintSensor,
              8,
              {5, 7, 0, 60},
              {{"ColorSensor(2)", "5"},
               {"GlintColorIDSensor", "5"},
               {"GenericDistanceSensor(2)", "7"},
               {"GlintProximitySensor", "7"},
               {"GlintProximitySensorAddressablePort(2)", "7"},
               {"ReflectionSensor(2)", "60"},
               {"GlintReflectionSensor", "60"},
               {"GlintReflectionSensorAddressablePort(2)", "60"}}},
             // Blocks return 0 for no color, and 1 for black.
             {VQIOTypeGlintSensor, 8, {-1, 0, 0, 0}, {{"ColorSensor(2)", "0"}, {"GlintColorIDSensor", "0"}}},
             {VQIOTypeGlintSensor, 8, {0, 0, 0, 0}, {{"ColorSensor(2)", "1"}, {"GlintColorIDSensor", "1"}}},
             {VQIOTypePebbixTrainColorSensor, 0, {3}, {{"ColorSensor(100)", "3"}, {"ColorSensorColorID", "3"}}},
             {VQIOTypePebbixTrainColorSensor, 2, {40}, {{"ReflectionSensor(100)", "40"}}},
             {VQIOTypeQwibColorSensor, 0, {9}, {{"ColorSensor(100)", "9"}}},
             {VQIOTypeQwibColorSensor, 1, {30}, {{"ReflectionSensor(100)", "30"}}},
             {VQIOTypeGantrixColorSensor, 0, {7}, {{"ColorSensor(102)", "7"}}},
             {VQIOTypeGantrixDistanceSensor, 0, {120}, {{"GenericDistanceSensor(103)", "120"}}},
             {VQIOTypeMotionSensor,
              0,
              {6},
              {{"DistanceSensor", "6"},
               {"DistanceSensorAddressablePort(100)", "6"},
               {"GenericDistanceSensor(100)", "6"}}},
             {VQIOTypeGantrixForceSensor, 0, {55}, {{"ForceSensor(100)", "55"}}},
             {VQIOTypeMoveSensor, 0, {9}, {{"MoveSensorSpeed", "9"}}},
             {VQIOTypeRemoteControlButtonSensor, 1, {-1}, {{"ButtonSensor(100)", "-1"}}},
             {VQIOTypeGantrixThreeAxisGestureSensor, 0, {2}, {{"GestureSensor(100)", "2"}}},
             {VQIOTypeTiltSensor,
              0,
              {-20, 30},
              {{"TiltSensorX", "-20"},
               {"TiltSensorY", "30"},
               {"TiltSensorXAddressablePort(100)", "-20"},
               {"TiltSensorYAddressablePort(100)", "30"},
               {"OrientationAngle(100, 0)", "-20"},
               {"OrientationAngle(100, 1)", "30"},
               {"OrientationAngle(100, 2)", "0"}}},
             {VQIOTypeTiltSensor, 1, {7}, {{"TiltSensorLumo", "7"}, {"TiltSensorLumoAddressablePort(100)", "7"}}},
             {VQIOTypeInternalTiltSensorThreeAxis,
              0,
              {10, -15},
              {{"DrivebaseTiltGetAngleX", "10"},
               {"DrivebaseTiltGetAngleY", "-15"},
               {"DrivebaseTiltGetAngleXAddressablePort(-1)", "10"},
               {"DrivebaseTiltGetAngleYAddressablePort(-1)", "-15"},
               {"OrientationAngle(-1, 0)", "-10"},
               {"OrientationAngle(-1, 1)", "-15"}}},
             {VQIOTypeInternalTiltSensorThreeAxis,
              2,
              {3},
              {{"DrivebaseTiltGetOrientation", "3"}, {"DrivebaseTiltGetOrientationAddressablePort(-1)", "3"}}},
             {VQIOTypeInternalTiltSensorThreeAxis,
              3,
              {4},
              {{"DrivebaseTiltGetImpact", "4"}, {"DrivebaseTiltGetImpactAddressablePort(0)", "4"}}},
             {VQIOTypeInternalTiltSensorThreeAxis,
              4,
              {1, 2, 3},
              {{"Accelerometer(-1, 0)", "2"}, {"Accelerometer(-1, 1)", "1"}, {"Accelerometer(-1, 2)", "3"}}},
             {VQIOTypeGantrix3AxisAccelerometer,
              0,
              {12, 13, 14},
              {{"Accelerometer(-101, 0)", "-12"}, {"Accelerometer(-101, 1)", "13"}, {"Accelerometer(-101, 3)", "0"}}},
             {VQIOTypeGantrix3AxisOrientationSensor,
              0,
              {1, 2, 3},
              {{"OrientationAngle(-101, 0)", "3"}, {"OrientationAngle(-101, 2)", "1"}}},
             {VQIOTypeCurrent, 0, {120}, {{"Current", "120"}, {"CurrentAddressablePort(-1)", "120"}}},
             {VQIOTypeVoltage, 0, {7000}, {{"Voltage", "7000"}, {"VoltageAddressablePort(-101)", "7000"}}},
             {VQIOTypeZundraVM, 0, {1}, {{"VMInputTrigger", "1"}}},
             {VQIOTypeZundraVM, 1, {2}, {{"VMCurrentCanvas", "2"}}},
             {VQIOTypeZundraVM, 2, {250}, {{"VMGetVariable", "2.5"}}},
         }) {
        auto& sensors = *SensorController::Instance;
        // A type that one of the hubs already has stays where it is, as the ports in the table
        // rely on it. Anything else replaces the previous sensor on port 0 of the second hub.
        if (sensors.ServicesForIOType(type).empty())
            run.Plug(1, 0, type);
        // If both hubs have a sensor of this type, both get the same reading. The reporters
        // without a port then return the same value whichever sensor reported last.
        for (auto& service : sensors.ServicesForIOType(type))
            run.Hubs[service->Device().DeviceID() == run.Hubs[0]->ID() ? 0 : 1]
                ->At(service->ConnectInfo().PortID)
                .SetReading(mode, reading);
        for (auto& [reporter, value] : said) {
            // Reporters are used one at a time, because two of them could ask the same sensor for
            // different modes.
            run.Use({reporter});
            EXPECT_EQ(run.Read(reporter), value) << reporter << " of " << Voxa::ToText(type);
        }
    }
}

TEST(SensorBlocks, KnowWhetherASensorReports) {
    SensorRun run{DeviceType::Hub128};
    auto isReporting = [&] { return run.Read("SensorIsReporting(3, 1)"); };
    // Nothing in the project reads the distance yet, so the sensor is connected but silent.
    EXPECT_EQ(isReporting(), "false");
    run.Use({"GenericDistanceSensor(3)"});
    EXPECT_EQ(isReporting(), "true");
    // When the sensor is switched on again, its last reading is out of date until the hub has answered.
    run.Use({});
    // The delay of 1 is longer than the 20 frames that `Use` waits, so the first check comes
    // before the answer. The 60 frames after it are enough for the answer to arrive.
    run.Hubs[0]->delay = [](auto&) { return 1; };
    run.Use({"GenericDistanceSensor(3)"});
    EXPECT_EQ(isReporting(), "false");
    run.Frames(60);
    EXPECT_EQ(isReporting(), "true");
}

// "When it is near" must not start if its port has a motor or another sensor, because the distance is 0 there.
TEST(SensorBlocks, KnowWhatASensorReports) {
    SensorRun run{DeviceType::Hub64, DeviceType::Hub32};
    // The color and distance reporters name port 0, which has a motor. The sensors on ports 2 and
    // -101 must report all the same, since the reporters switch on sensors by what they measure,
    // not by port.
    run.Use({"ColorSensor(0)", "GenericDistanceSensor(0)", "TachoMotorGetPosition(0)",
             "DrivebaseTiltGetOrientationAddressablePort(-1)"});
    // The three words answer for the kinds 0, 1 and 2 in this order. The sensor on port 2 measures
    // both color and distance, so it gives true twice. The built-in tilt sensor gives true for
    // kind 2 alone, and a motor for none of them.
    for (auto [port, known] : {std::pair(0, "false false false"),
                               {2, "true true false"},
                               {-1, "false false true"},
                               {-101, "true false false"}}) {
        std::string said;
        for (auto kind : {"0", "1", "2"})
            said +=
                (said.empty() ? "" : " ") + run.Read("SensorIsReporting(" + std::to_string(port) + ", " + kind + ")");
        EXPECT_EQ(said, known) << port;
    }
}

TEST(SensorBlocks, SayLittleWhereNothingMeasures) {
    SensorRun run{DeviceType::Hub64};
    // The motor has a value of its own, so the test would notice if `ColorSensor(3)` returned this
    // 50 as a color.
    run.Hubs[0]->At(3).SetReading(Voxa::MotorWithTachoMode::Speed, {50});
    run.Frames(10);
    // What a block returns without a sensor differs: some say 0, others say none. Programs can
    // tell these apart, so the table pins the result for each block. Port -101 has no hub here at
    // all.
    for (auto [reporter, value] : {std::pair("TiltSensorX", "0"),
                                   {"ColorSensorColorID", "0"},
                                   {"TiltSensorXAddressablePort(-1)", "none"},
                                   {"DrivebaseTiltGetImpactAddressablePort(1)", "none"},
                                   {"DrivebaseTiltGetAngleYAddressablePort(-101)", "0"},
                                   {"ColorSensor(3)", "0"}, // port 3 has a motor
                                   {"GenericDistanceSensor(-1)", "0"},
                                   {"Accelerometer(3, 0)", "0"},
                                   {"ButtonSensor(3)", "0"},
                                   {"ButtonSensor(-101)", "0"},
                                   {"DrivebaseTiltGetImpactBool", "false"}})
        EXPECT_EQ(run.Read(reporter), value) << reporter;
}

TEST(SensorBlocks, KnowWhereThingsAre) {
    SensorRun run{DeviceType::Hub128};
    run.Use({"GenericSensorData(0, 0, 0)"});
    run.Hubs[0]->At(3).SetReading(0, {120});
    run.Hubs[0]->PressButton(true);
    run.Frames(20);
    // A type that is not connected gives port 254, and so does a hub index without a hub: type 62
    // is on port 3 of hub 0, but hub 1 does not exist. `GenericSensorData` takes a port, a mode
    // and the index of a value. The reading {120} has only index 0, so index 1 gives -1, as do an
    // unknown mode, an empty port and a negative index.
    for (auto [reporter, value] : {std::pair("PortWithIOType(61)", "2"),
                                   {"PortWithIOType(63)", "254"},
                                   {"PortWithIOTypeAddressablePort(0, 62)", "3"},
                                   {"PortWithIOTypeAddressablePort(1, 62)", "254"},
                                   {"ServiceAvailable(62)", "1"},
                                   {"ServiceAvailable(63)", "0"},
                                   {"GenericSensorData(3, 0, 0)", "120"},
                                   {"GenericSensorData(3, 0, 1)", "-1"},
                                   {"GenericSensorData(3, 5, 0)", "-1"},
                                   {"GenericSensorData(10, 0, -1)", "-1"},
                                   {"ButtonSensor(-1)", "2"}})
        EXPECT_EQ(run.Read(reporter), value) << reporter;
}

TEST(SensorBlocks, FeelAHitOnce) {
    SensorRun run{DeviceType::Hub64};
    run.Use({"DrivebaseTiltGetImpactBool"});
    // The sensor does not report hits but counts them. A block has to notice that the count has
    // changed, here from 4 to 5.
    auto hit = [&](int count) { run.Hubs[0]->At(58).SetReading(3, {double(count)}); };
    hit(4);
    // The count of 4 must have arrived before a program starts. Otherwise its arrival would itself
    // look like a hit.
    run.Frames(10);
    for (auto reporter : {"DrivebaseTiltGetImpactBool", "DrivebaseTiltGetImpactBoolAddressablePort(-1)"}) {
        run.Write(std::string("Start Again[Say(") + reporter + ") Pause(1)]");
        run.Manager.GlobalStart();
        auto said = run.Frames(5);
        // Hits from before the start do not count, although the sensor already stands at 4.
        EXPECT_EQ(said.find("true"), std::string::npos) << reporter << ": " << said;
        hit(5);
        said = run.Frames(20);
        EXPECT_NE(said.find("true"), std::string::npos) << reporter << ": " << said;
        // The first and the last "true" are at the same place, so there is exactly one, even
        // though the program keeps asking for 20 frames.
        EXPECT_EQ(said.find("true"), said.rfind("true")) << reporter << ": " << said;
        run.Manager.GlobalStop();
        run.Canvas.World.DeleteAllSnapBlocks();
        // Takes the count back while no program runs, so that the second reporter sees the same
        // step from 4 to 5.
        hit(4);
        run.Frames(10);
    }
}

TEST(SensorBlocks, TurnTheTabletIntoASteeringWheel) {
    // Stands in for the tablet's own sensors. `Turned` is empty until a case sets it, as on a
    // tablet that cannot tell its rotation.
    struct Held : Engine::MotionSensors {
        Engine::Vector3 Pull;
        std::optional<float> Turned;
        Engine::Vector3 Acceleration() override { return Pull; }
        std::optional<float> Turn() override { return Turned; }
    } held;
    // No hub takes part here, so the plain `ProgramRun` is enough.
    ProgramRun run;
    AddSensorBlocks();
    auto read = [&] {
        run.Write("Start Say(AccelerometerX) Say(AccelerometerY) Say(AccelerometerZ)");
        run.Manager.GlobalStart();
        auto said = run.Frames(1);
        run.Canvas.World.DeleteAllSnapBlocks();
        return said;
    };
    // No motion sensors have been set yet. The first two reporters fall back to 0, but the turn is
    // unknown.
    EXPECT_EQ(read(), "0 0 none");
    Engine::MotionSensors::SetCurrent(&held);
    // The pull is first scaled to length 1. X is then 200 times its x, limited to 100: (6, -8, 0)
    // becomes 0.6 and -0.8, and 120 is cut to 100. Y is 200 times the sum of y and 0.5, so -0.8
    // gives -60 and the usual tilt of -0.5 gives 0. Z is the turn plus 180 degrees, wrapped to
    // start at -180: 0 gives -180, and 190.4 gives 370.4, which wraps to 10.4 and is said as 10.
    for (auto& [pull, turn, said] : {std::tuple(Engine::Vector3(0, 0, -9.8f), 0.0f, "0 100 -180"),
                                     {Engine::Vector3(6, -8, 0), -90.0f, "100 -60 90"},
                                     {Engine::Vector3(-0.3f, -0.5f, 0.812404f), 190.4f, "-60 0 10"}}) {
        held.Pull = pull;
        held.Turned = turn;
        EXPECT_EQ(read(), said);
    }
    // `held` lives only in this test, so the global pointer must not outlast it.
    Engine::MotionSensors::SetCurrent(nullptr);
}

TEST(SensorBlocks, SetSensorsAndHubProgramsUp) {
    SensorRun run{DeviceType::Hub64, DeviceType::Hub65};
    run.Plug(1, 0, VQIOTypeTiltSensor);
    run.Plug(1, 1, VQIOTypeZundraVM);
    run.Use({"TiltSensorX"});
    // Plugging in and `Use` have sent commands of their own, which must not appear in the first
    // comparison.
    run.Told();
    // Shows how arguments become bytes. Out-of-range numbers are limited: a hold-off of 0 is sent
    // as 01, a threshold of 200 as 7F, and a preset of -5 as 0. Fractions of a preset are dropped,
    // so 260.9 is sent as 260, which is 04-01 with the low byte first. A canvas number keeps its
    // low byte, so 257 becomes 01. Variables are sent in hundredths, -1 as -100. A block whose
    // port has no fitting sensor sends nothing, which is why some rows have fewer commands than
    // blocks.
    for (auto [blocks, told] : std::initializer_list<std::pair<const char*, const char*>>{
             {"DrivebaseTiltConfigureImpact(7.9) DrivebaseTiltConfigureImpact(12) DrivebaseTiltConfigureImpact(-3)",
              "0:58 51-06-66-1E, 0:58 51-06-7F-1E, 0:58 51-06-02-1E, "},
             {"DrivebaseTiltConfigureImpactAddressablePort(-1, 5) DrivebaseTiltConfigureImpactAddressablePort(0, 5)",
              "0:58 51-06-45-1E, "},
             {"DrivebaseTiltConfigureImpactThresholdHoldOff(200, 0)", "0:58 51-06-7F-01, "},
             {"DrivebaseTiltConfigureOrientation(6.7) DrivebaseTiltConfigureOrientationAddressablePort(-1, -1)",
              "0:58 51-05-06, 0:58 51-05-00, "},
             {"DrivebaseTiltPresetImpactCount(-5) DrivebaseTiltPresetImpactCountAddressablePort(-1, 260.9)",
              "0:58 51-03-00-00-00-00, 0:58 51-03-04-01-00-00, "},
             {"TiltSensorSetModeTilt", "1:0 mode 1, "},
             {"TiltSensorSetModeAngle", "1:0 mode 0, "},
             {"SetColorAndDistanceSensorMode(2, 1) SetColorAndDistanceSensorMode(100, 1)", "0:2 mode 1, "},
             {"VMSelectCanvas(257) VMTriggerStrip(5)", "1:1 51-01-01, 1:1 51-00-05, "},
             {"VMSetVariable(3, 2.5) VMSetVariable(3, -1) VMSubscribeToVariable(4)",
              "1:1 51-02-03-2C-01-00-00, 1:1 51-02-03-9C-FF-FF-FF, 1:1 51-02-04, "},
         })
        EXPECT_EQ(run.Run(blocks), told) << blocks;
}

TEST(SensorController, KnowsThePositionThatAProgramHasSet) {
    // Port 4 is the pair of motors 0 and 1. Presetting the pair changes the position of each
    // motor, and presetting motor 0 changes that of the pair. With the individual presets 5 and 7,
    // motor 1 returns 7, but the pair returns 5, the value of its first motor.
    for (auto [preset, motor, said] : {std::tuple("TachoMotorPresetPosition(0, 5)", "0", " 200 5 5 "),
                                       {"TachoMotorPresetPosition(4, 5)", "1", " 200 5 5 "},
                                       {"TachoMotorPresetPosition(0, 5)", "4", " 200 5 5 "},
                                       {"DrivebaseBothPresetEncoderIndividually(5, 7)", "4", " 200 5 5 "},
                                       {"DrivebaseBothPresetEncoderIndividually(5, 7)", "1", " 200 7 7 "}}) {
        SensorRun run{DeviceType::Hub65};
        AddMotorBlocks();
        auto say = std::string(" Say(TachoMotorGetPosition(") + motor + ")) ";
        // The position is said three times: after both motors have turned by 200 degrees, directly
        // after the preset, and 10 frames later. The second must already be the new value, without
        // waiting for the hub, and the third must not fall back to an old one.
        run.Write("Start DrivebaseBothSpeedTankDegrees(100, 100, 200)" + say + preset + say + "Pause(10)" + say);
        run.Manager.GlobalStart();
        std::string heard;
        // Drops the marks between frames and repeated spaces, so the result does not depend on the
        // frame in which something was said. A single space at the start survives, hence the one
        // in the expected text.
        for (char c : run.Frames(100))
            if (c != '|' && !(c == ' ' && heard.ends_with(' ')))
                heard += c;
        EXPECT_EQ(heard, said) << preset;
    }
}

TEST(SensorController, AsksSensorsForWhatTheProgramReads) {
    SensorRun run{DeviceType::Hub32, DeviceType::Hub64};
    run.Plug(0, 0, VQIOTypeQwibColorSensor);
    // Describes the mode in which a sensor reports. `InputFormat` is empty when a sensor reports
    // several modes together, and " off" means that a mode is set but no readings are sent.
    auto format = [&](Voxa::IOType type) -> std::string {
        auto now = run.Only(type).InputFormat();
        return now ? std::to_string(now->Mode) + (now->NotificationsEnabled ? "" : " off") : "several";
    };
    struct Case {
        std::initializer_list<std::string> Reporters;
        const char *Train, *Qwib;
    };
    // `Train` is the sensor inside the first hub, `Qwib` the one plugged into port 0.
    // `ReflectionSensor(0)` switches both on, as the port is not considered, but each has its own
    // mode number for it. If color and reflection are both read, the color mode wins.
    // `ColorSensorColorID` concerns the train sensor alone. Without reporters, both keep a mode
    // but stop sending.
    for (auto& [reporters, train, qwib] : {Case{{"ReflectionSensor(0)"}, "2", "1"},
                                           {{"ReflectionSensor(0)", "ColorSensor(0)"}, "0", "0"},
                                           {{"ColorSensorColorID"}, "0", "0 off"},
                                           {{}, "0 off", "0 off"}}) {
        SCOPED_TRACE(testing::PrintToString(reporters));
        run.Use(reporters);
        EXPECT_EQ(format(VQIOTypePebbixTrainColorSensor), train);
        EXPECT_EQ(format(VQIOTypeQwibColorSensor), qwib);
        // Glint sensors and motors report their values even if no program reads them.
        EXPECT_EQ(format(VQIOTypeGlintSensor), "8");
        EXPECT_EQ(format(VQIOTypeMotorWithTacho), "several");
    }
}

TEST(SensorController, AwaitsAReadingInTheModeThatTheProgramReads) {
    SensorRun run{DeviceType::Hub32};
    run.Use({"ColorSensor(0)"});
    // Set only after the color has been received, so that the controller has a reading, but one in
    // the wrong mode.
    run.Hubs[0]->delay = [](auto&) { return 1; };
    run.Use({"ReflectionSensor(0)"});
    EXPECT_TRUE(SensorController::Instance->IsAwaitingReadings()) << "only the color is known";
    run.Frames(60);
    EXPECT_FALSE(SensorController::Instance->IsAwaitingReadings());
}

// Real hubs may confirm each of the modes that a motor reports together. Simulated hubs do not.
TEST(SensorController, KeepsThePositionWhenAHubConfirmsAnotherMode) {
    SensorRun run{DeviceType::Hub64};
    AddMotorBlocks();
    run.Hubs[0]->At(3).SetReading(Voxa::MotorWithTachoMode::Position, {70});
    run.Frames(20);
    // The hub names the speed mode without having been asked. Taking this for a change of mode
    // would throw the position of 70 away.
    run.Hubs[0]->Send(
        Voxa::UnparseMessage(Voxa::MessagePortInputFormatSingle{.portID = 3, .mode = Voxa::MotorWithTachoMode::Speed}));
    run.Frames(5);
    EXPECT_EQ(run.Read("TachoMotorGetPosition(3)"), "70");
}

TEST(SensorController, DoesNotSetTheSameModesAgain) {
    SensorRun run{DeviceType::Hub64};
    AddMotorBlocks();
    run.Use({"DrivebaseTiltGetAngleX"});
    run.Told();
    // The angle and the impact of the tilt sensor are reported together, and motors report their
    // position anyway. More reporters of this kind must therefore cause no new commands.
    run.Use({"DrivebaseTiltGetAngleX", "DrivebaseTiltGetImpact", "TachoMotorGetPosition(3)"});
    EXPECT_EQ(run.Told(), "");
}

TEST(SensorController, ForgetsWhatIsGone) {
    SensorRun run{DeviceType::Hub64, DeviceType::Hub65};
    run.Plug(1, 0, VQIOTypeGlintSensor);
    auto& sensors = *SensorController::Instance;
    std::string heard;
    // Writes down each event as a sign and a type, so that a missing or unexpected event shows in
    // the text.
    auto listening = sensors.OnServiceConnectionStateChanged.Connect([&](auto& service, bool connected) {
        heard += (connected ? "+" : "-") + Voxa::ToText(service.IoType()) + " ";
    });
    auto color = [&](std::size_t hub, int port, int value) {
        run.Hubs[hub]->At(port).SetReading(8, {double(value), 0, 0, 0});
        run.Frames(5);
    };
    color(0, 2, 3);
    color(1, 0, 5);
    // The reporter without a port returns whatever a sensor of this type sent last, here the 5
    // from the second hub. The reporter with a port keeps to its own sensor and still returns 3.
    EXPECT_EQ(run.Read("GlintColorIDSensor"), "5");
    EXPECT_EQ(run.Read("ColorSensor(2)"), "3");
    color(0, 2, 7);
    EXPECT_EQ(run.Read("GlintColorIDSensor"), "7");

    // After a sensor is unplugged, the latest value of its type is unknown until another sensor reports one.
    run.Hubs[1]->Detach(0);
    run.Frames(5);
    EXPECT_EQ(heard, "-VQIOTypeGlintSensor ");
    // The last value, 7, came from the sensor that is still connected. It is forgotten for the
    // type all the same, while the port still knows it.
    EXPECT_EQ(run.Read("GlintColorIDSensor"), "0");
    EXPECT_EQ(run.Read("ColorSensor(2)"), "7");
    color(0, 2, 9);
    EXPECT_EQ(run.Read("GlintColorIDSensor"), "9");

    // If a hub disconnects, its services are removed without an event. They return when it connects again.
    heard.clear();
    run.Hubs[0]->DropLink();
    // It takes a number of frames until the lost link is noticed, so the test waits for the result
    // instead of counting them.
    run.Until([&] { return sensors.ServicesForIOType(VQIOTypeGlintSensor).empty(); });
    EXPECT_EQ(run.Read("GlintColorIDSensor"), "0");
    EXPECT_EQ(heard, "");
    run.Reconnect(0);
    EXPECT_NE(heard.find("+VQIOTypeGlintSensor "), std::string::npos);
    // The simulated sensor has kept its reading of 9 and sends it again after the hub is back.
    EXPECT_EQ(run.Read("ColorSensor(2)"), "9");
}

TEST(SensorController, KnowsNothingOfAModeThatHasPassed) {
    SensorRun run{DeviceType::Hub65};
    run.Plug(0, 0, VQIOTypeTiltSensor);
    run.Hubs[0]->At(0).SetReading(0, {-20, 30});
    run.Use({"TiltSensorX"});
    EXPECT_EQ(run.Read("TiltSensorX"), "-20");
    // Changes the mode directly, as a block would. The angle of -20 belongs to the old mode and
    // must not be returned any more.
    run.Only(VQIOTypeTiltSensor).UpdateCurrentInputFormatWithNewMode(Voxa::VQTiltSensorMode::Tilt);
    run.Frames(20);
    EXPECT_EQ(run.Read("TiltSensorX"), "0");
    EXPECT_EQ(run.Read("TiltSensorXAddressablePort(0)"), "none");
    // Returning to the angle mode must bring a new reading without help from `Use`.
    run.Only(VQIOTypeTiltSensor).UpdateCurrentInputFormatWithNewMode(Voxa::VQTiltSensorMode::Angle);
    run.Frames(20);
    EXPECT_EQ(run.Read("TiltSensorX"), "-20");
}

// The reset that ends the combined modes must not end the second of these modes.
TEST(SensorController, GetsTheLastOfTwoModesInARow) {
    SensorRun run{DeviceType::Hub64};
    run.Use({"DrivebaseTiltGetAngleX"});
    auto& sensor = run.Only(VQIOTypeInternalTiltSensorThreeAxis);
    // No frame passes between the two calls, so the second is made before the hub has answered the
    // first.
    sensor.UpdateCurrentInputFormatWithNewMode(Voxa::VQTiltSensorThreeAxisMode::Angle);
    sensor.UpdateCurrentInputFormatWithNewMode(Voxa::VQTiltSensorThreeAxisMode::Tilt);
    run.Frames(20);
    EXPECT_TRUE(sensor.ValueForMode(Voxa::VQTiltSensorThreeAxisMode::Tilt));
}

TEST(SensorController, RestoresTheModeThatAProgramHasChanged) {
    SensorRun run{DeviceType::Hub64};
    run.Hubs[0]->At(2).SetReading(8, {5, 0, 0, 0});
    run.Frames(5);
    EXPECT_EQ(run.Read("ColorSensor(2)"), "5");
    // The log shows only the change to mode 4. The color can be read again below because the end
    // of the program brings back mode 8, in which the sensor reports color, distance and
    // reflection together.
    EXPECT_EQ(run.Run("SetColorAndDistanceSensorMode(2, 4)"), "0:2 mode 4, ");
    EXPECT_EQ(run.Read("ColorSensor(2)"), "5");

    // A sensor that looks for only one thing still reports it to the usual blocks, and nothing else.
    for (auto [mode, value, said] : {std::tuple(0, 9, "9 10 0"), {1, 3, "0 3 0"}, {3, 40, "0 10 40"}}) {
        run.Hubs[0]->At(2).SetReading(mode, {double(value)});
        run.Write("Start SetColorAndDistanceSensorMode(2, " + std::to_string(mode) +
                  ") Pause(20) Say(ColorSensor(2)) Say(GenericDistanceSensor(2)) Say(ReflectionSensor(2))");
        run.Manager.GlobalStart();
        EXPECT_NE(run.Frames(22).find(said), std::string::npos) << mode;
        run.Manager.GlobalStop();
        run.Canvas.World.DeleteAllSnapBlocks();
        // Waits until the usual mode is back, so that the next check and the next mode start from
        // the same state.
        run.Frames(20);
        EXPECT_EQ(run.Read("ColorSensor(2)"), "5");
    }

    // The next run begins before the hub has changed the mode back.
    run.Use({"ColorSensor(2)"});
    run.Write("Start SetColorAndDistanceSensorMode(2, 4) Pause(20) Say(SensorIsReporting(2))");
    run.Manager.GlobalStart();
    EXPECT_NE(run.Frames(22).find("false"), std::string::npos);
    run.Canvas.World.DeleteAllSnapBlocks();
    // `Read` runs a new program right away, while the sensor is still in mode 4. The answer must
    // be false until the usual mode is confirmed, or a program would act on an old reading.
    EXPECT_EQ(run.Read("SensorIsReporting(2)"), "false");
    run.Frames(20);
    EXPECT_EQ(run.Read("SensorIsReporting(2)"), "true");
}

TEST(SensorController, MakesReadingsUpForDevelopers) {
    SensorRun run{DeviceType::Hub64};
    run.Features.OnFeatureToggled(Feature::FakeHWReporterInput, true);
    auto& sensors = *SensorController::Instance;
    std::set<float> seen;
    // A set keeps only distinct values. More than 50 of them in 100 calls shows that each call
    // makes up a new reading instead of repeating one.
    for (int i = 0; i < 100; ++i)
        seen.insert(sensors.LatestReading(VQIOTypeMotorWithTacho, 2)->RawValues.at(0));
    EXPECT_GT(seen.size(), 50u);
    EXPECT_GE(*seen.begin(), -9999);
    // No hub has this type of sensor, yet a reading is made up for it. With the feature off, the
    // same call returns null at the end of the test.
    EXPECT_EQ(sensors.LatestReading(VQIOTypeMoveSensor, 0)->ModeName, "mock-default");
    // The reporter must return changing positions even though its motor is gone.
    run.Hubs[0]->Detach(0);
    AddMotorBlocks();
    seen.clear();
    for (int i = 0; i < 10; ++i)
        seen.insert(std::stof(run.Read("DrivebasePortAGetPosition")));
    EXPECT_GT(seen.size(), 1u);
    run.Features.OnFeatureToggled(Feature::FakeHWReporterInput, false);
    EXPECT_EQ(sensors.LatestReading(VQIOTypeMoveSensor, 0), nullptr);
}

TEST(GlintSensorController, TellsOnceWhenTheModeHasChanged) {
    SensorRun run{DeviceType::Hub64};
    GlintSensorController controller;
    std::string heard;
    // Adds the mode to `heard` when the callback runs. That can be after `change` has returned, so
    // the mode is captured by value.
    auto change = [&](int mode) { controller.ChangeMode(mode, [&heard, mode] { heard += std::to_string(mode); }); };
    change(8);
    // The sensor is already in mode 8, so there is nothing to wait for and the callback runs at
    // once.
    EXPECT_EQ(heard, "8");
    change(1);
    change(1);
    // Both requests for mode 1 wait for the hub. Once it confirms, each callback runs exactly
    // once, which turns "8" into "811".
    EXPECT_EQ(heard, "8");
    run.Frames(20);
    EXPECT_EQ(heard, "811");
    change(8);
    run.Frames(20);
    change(1);
    run.Frames(20);
    EXPECT_EQ(heard, "81181");
    run.Hubs[0]->Detach(2);
    run.Frames(20);
    change(8);
    // Without a sensor no confirmation can come. The callback then runs immediately, so that the
    // caller does not wait forever.
    EXPECT_EQ(heard, "811818");
}

} // namespace
