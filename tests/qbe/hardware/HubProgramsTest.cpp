/*
 * Runs whole programs on several simulated hubs, first a fixed one and then many random ones. The
 * fixed program has three strips that run at once, and the test steps through it by frames, while
 * it changes a sensor reading, drops a hub and finally stops everything. For the random ones,
 * `RandomHubPrograms` supplies the blocks and two hooks: one disturbs the hubs through
 * `FourHubs::Meddle`, the other reports motors that still turn. A frame lasts 20 ms, so the frame
 * counts below are also times.
 */
#include "HubRun.h"
#include "qbe/blocks/CoreBlocks.h"
#include "qbe/hardware/HardwareBlocks.h"
#include "tests/hubsim/TurningMotors.h"
#include "tests/qbe/execution/RandomPrograms.h"

using namespace Programming;
using Voxa::DeviceType;

namespace {

TEST(HubPrograms, DriveTwoHubsAndOutliveOne) {
    HubRun run{DeviceType::Hub64, DeviceType::Hub65};
    AddCoreBlocks();
    AddMotorBlocks();
    AddLightBlocks();
    AddSensorBlocks();
    // Color 3 keeps the third strip in its loop, which ends only when the sensor reports 9.
    run.Hubs[0]->At(2).SetReading(8, {3, 0, 0, 0});
    run.Hubs[0]->Detach(3);
    run.Hubs[0]->Attach(3, Voxa::IOType::VQIOTypeZintleLEDMatrix);
    run.Frames(100);
    run.Write("Start CountLoop(2)[TachoMotorSpeedDegrees(0, 50, 180)] Say(1) TachoMotorSpeed(1, -30) WaitForTime(9);"
              "Start SynchroTachoMotorSpeedSteering(104, 50, 20) WaitForTime(0.5) Say(2)"
              " TachoMotorSpeedDuration(100, 50, 60) Say(3) TachoMotorHold(100) Say(4);"
              "Start WhileLoop(NotEqualOperator(ColorSensor(2), 9))[WaitForTime(0.1)] ZintleLEDMatrix(3, 0, 9, 10, 1)"
              " Say(5)");
    run.Manager.GlobalStart();
    auto motor = [&](std::size_t hub, int port) -> auto& {
        return *run.Hubs[hub]->At(port).Motors()[0];
    };
    // 24 frames are 0.48 seconds, just before the wait of the second strip ends. Steering 20 slows
    // one motor of the pair: 50 * (1 - 2 * 0.2) = 30.
    run.Frames(24);
    EXPECT_NEAR(motor(1, 0).Speed(), 50, 1);
    EXPECT_NEAR(motor(1, 1).Speed(), 30, 1);
    auto said = run.Frames(100);
    EXPECT_LT(said.find('2'), said.find('1'));
    // Two rounds of 180 degrees add up to 360, so the loop waited for each turn to finish before
    // it started the next.
    EXPECT_EQ(motor(0, 0).Position(), 360);
    EXPECT_NEAR(motor(0, 1).Speed(), -30, 1);

    EXPECT_EQ(said.find('5'), std::string::npos);
    run.Hubs[0]->At(2).SetReading(8, {9, 0, 0, 0});
    EXPECT_NE(run.Frames(10).find('5'), std::string::npos);
    // The first pixel holds both values in one byte: brightness 10 is the upper half (A) and color
    // 9 the lower half.
    EXPECT_TRUE(Ble::ToText(run.Hubs[0]->At(3).Written(2)).starts_with("A9-00-"));

    // The program continues without the lost hub.
    run.Hubs[1]->DropLink();
    // The second strip was in a block that takes 60 seconds. It gets to 3 and 4 within 10 frames
    // only because the loss of the hub ends that block. The motor of the other hub must keep its
    // speed.
    said = run.Frames(10);
    EXPECT_LT(said.find('3'), said.find('4'));
    EXPECT_NEAR(motor(0, 1).Speed(), -30, 1);

    // Discards what was sent so far, so that the checks below see only the commands caused by the
    // stop.
    run.Told();
    run.Manager.GlobalStop();
    run.Frames(40);
    EXPECT_EQ(motor(0, 1).Speed(), 0);
    EXPECT_TRUE(run.Told().starts_with("0:0 51-00-7F, "));
    // A stop works in two phases: the motors are braked at once, and the joined port is released
    // (51-00-00) only between 40 and 60 frames later.
    run.Frames(20);
    EXPECT_EQ(run.Told(), "0:16 51-00-00, ");
}

struct FourHubs : HubRun {
    FourHubs() : HubRun{DeviceType::Hub64, DeviceType::Hub65, DeviceType::Hub32, DeviceType::Hub128} {
        AddCoreBlocks();
        AddMotorBlocks();
        AddLightBlocks();
        AddSensorBlocks();
    }

    // At random, disconnects or reconnects hubs, and unplugs or plugs in motors.
    void Meddle(std::mt19937& random) {
        auto& manager = *Voxa::VoxaDeviceManager::Instance();
        auto& hub = *Hubs[random() % Hubs.size()];
        // The numbers 6 to 11 change nothing, so half of the calls leave the hubs alone.
        // Reconnecting has three numbers and dropping has one, which keeps hubs from staying lost
        // for long.
        switch (random() % 12) {
        case 0:
            hub.DropLink();
            break;
        case 1:
            // The port may be empty already, from an earlier call that drew the same hub.
            if (hub.Find(0))
                hub.Detach(0);
            break;
        case 2:
            hub.Attach(0, random() % 2 ? Voxa::IOType::VQIOTypeMotorWithTacho : Voxa::IOType::VQIOTypeTrainMotor);
            break;
        case 3:
        case 4:
        case 5:
            for (auto& device : manager.Devices())
                if (device->State() == Voxa::DeviceState::DisconnectedAdvertising)
                    manager.ConnectToDevice(*device);
        }
    }

    // Returns the motors that still turn one second after a stop.
    std::string MotorsThatTurn() {
        Frames(50);
        return HubSim::TurningMotors(Hubs);
    }
};

struct RandomHubPrograms : RandomPrograms<FourHubs> {
    // Both hooks use the hubs of `run`. The blocks address all four hubs, and some name a port
    // that may have no suitable motor at that moment, or a hub that is disconnected.
    RandomHubPrograms() {
        FramesPerStep = 10;
        ActOutside = [this](auto& random) { run.Meddle(random); };
        LeftOutside = [this] { return run.MotorsThatTurn(); };
        StripHeads = {"Start"};
        Blocks = {"Say(1)",
                  "Say(2)",
                  "MotorPower(0, 50)",
                  "MotorPower(200, -50)",
                  "MotorBrake(100)",
                  "MotorFloat(301)",
                  "TachoMotorSpeed(0, 50)",
                  "TachoMotorSpeed(100, RandomOperator(-100, 100))",
                  "TachoMotorSpeedDuration(300, 50, 1)",
                  "TachoMotorSpeedDegrees(101, 50, 200)",
                  "TachoMotorSpeedPosition(300, 100, RandomOperator(-200, 200))",
                  "TachoMotorAdvancedSpeedPosition(0, 100, 100, 1, false)",
                  "TachoMotorSpeedAbsolutePosition(301, 100, 90, 0, 1)",
                  "SynchroTachoMotorSpeed(304, 50, -50)",
                  "SynchroTachoMotorSpeedSteeringDuration(104, 50, 20, 1)",
                  "DrivebaseBothSpeedTankDegrees(50, 50, 100)",
                  "DrivebasePortASpeedDuration(100, 0.2)",
                  "EncMotorPower(100)",
                  "SetHubLightIndexColorAddressablePort(-101, 5)",
                  "SetHubLightRGBColor(RandomOperator(0, 100), 50, 0)",
                  "LightPercentage(303, ColorSensor(2))",
                  "GlintSensorSetColorAddressablePort(2, 9)",
                  "SendIRMessage(2, 1, 2, 3)",
                  "SetColorAndDistanceSensorMode(2, RandomOperator(0, 8))",
                  "WaitForTime(0.1)",
                  "InterruptOthers",
                  "ForkJoin[_|_]",
                  "CountLoop(2)[_]"};
    }
};

TEST(HubPrograms, ComeToRestWhateverIsStopped) {
    RandomHubPrograms play;
    // Endless loops and strips that wait for events or flags are added here, so many of these
    // programs end only by being stopped.
    play.StripHeads = {"Start", "Start", "EventStart(1)", "StartOnTrue(Flag(1))", "StartOnEdge(Flag(2))"};
    play.Blocks.insert(play.Blocks.end(), {"EventTrigger(1)", "LoopForever[_]!", "LoopForever[Pause(1) _]!"});
    play.LeaveNothingBehind(200);
}

TEST(HubPrograms, LetNoBlockWaitForEver) {
    RandomHubPrograms play;
    // The blocks contain no endless loop here, and the only head is "Start", so a program can
    // finish by itself. 3000 frames give it a minute for that.
    play.FramesToEnd = 3000;
    play.LeaveNothingBehind(100);
}

} // namespace
