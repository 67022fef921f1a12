/*
 * Runs small block programs on simulated hubs and checks how motors and lights come to rest when a
 * program stops or a movement is cut short. `RestRun` starts a program and throws away the
 * commands of its first frames. After that, `ToldWithin` lets frames pass and returns just the
 * commands sent since the last look. A command reads as hub, port and bytes, so "1:16 51-00-7F"
 * brakes port 16 of the second hub. Some tests look at the speed of the simulated motors instead,
 * or at the event that reports turning motors.
 */
#include "HubRun.h"
#include "qbe/blocks/CoreBlocks.h"
#include "qbe/hardware/HardwareBlocks.h"
#include "tests/hubsim/TurningMotors.h"

#include <gtest/gtest.h>

using namespace Programming;
using Voxa::DeviceType;

namespace {

struct RestRun : HubRun {
    explicit RestRun(std::initializer_list<DeviceType> types) : HubRun(types) {
        AddCoreBlocks();
        AddMotorBlocks();
    }
    void Start(const std::string& program) {
        Write(program);
        Manager.GlobalStart();
        Frames(10);
        // Reading the log empties it. Without this, the commands that set the motors in motion
        // would show up in the exact comparisons that follow.
        Told();
    }
    std::string ToldWithin(int frames) {
        Frames(frames);
        return Told();
    }
};

TEST(OutputsAtRest, MotorsBrakeAndAreLetGoASecondLater) {
    RestRun run{DeviceType::Hub64, DeviceType::Hub128};
    run.Start("Start TachoMotorSpeed(0, 50) TachoMotorSpeed(100, 50)");
    run.Manager.GlobalStop();
    // These 48 frames must end before the motors are released. A longer wait would move the
    // release into this text, and the exact comparison below would fail.
    auto told = run.ToldWithin(48);
    // The motors must brake, and the lights must be reset. Port 16 is a pair of motors.
    for (auto at : {"0:3 51-00-7F", "0:16 51-00-7F", "1:16 51-00-7F", "0:2 51-05-FF", "1:3 51-05-00-00-00-00",
                    "0:50 mode 0, 0:50 51-00-03"})
        EXPECT_NE(told.find(at), std::string::npos) << at << " in " << told;
    // Only the encoder motor on port D and the pair of built-in motors are released. The others keep braking.
    EXPECT_EQ(run.ToldWithin(20), "0:3 51-00-00, 0:16 51-00-00, ");
}

TEST(OutputsAtRest, MotorsStayBrakedForTheNextProgram) {
    RestRun run{DeviceType::Hub32};
    auto lights = "0:17 mode 0, 0:17 51-00-03, ";
    run.Start("Start MotorPower(0, 50)");
    // The second stop comes when no program is running, and must still send the same commands as
    // the first.
    for (int stop = 0; stop < 2; ++stop) {
        run.Manager.GlobalStop();
        EXPECT_EQ(run.ToldWithin(40), std::string("0:0 51-00-7F, ") + lights);
    }
    run.Manager.GlobalStart();
    // A release left over from the stop would fall into these 100 frames. Only the new power may
    // arrive: 32 is hexadecimal for 50.
    EXPECT_EQ(run.ToldWithin(100), "0:0 51-00-32, ");
}

// `OnMotorsTurning` must tell the app whether a program has left a motor running, so that the app can offer to stop the
// program.
TEST(OutputsAtRest, IsToldApartFromMotorsThatStillTurn) {
    RestRun run{DeviceType::Hub64, DeviceType::Hub65};
    for (int port : {0, 1})
        run.Hubs[1]->Attach(port, Voxa::IOType::VQIOTypeTrainMotor);
    run.Frames(100);
    bool turn = false;
    auto turning = BluetoothDeviceManager::Instance->OnMotorsTurning.Connect([&](bool now) { turn = now; });
    // No result is listed per program. The event is compared with what the simulated motors really
    // do, so a new case needs only its blocks. Ports from 100 belong to the second hub, and 4 and
    // 104 stand for a pair of motors.
    for (std::string blocks :
         {"TachoMotorSpeed(0, 50)", "TachoMotorSpeed(0, 50) TachoMotorHold(0)", "TachoMotorSpeedDuration(0, 50, 1)",
          "TachoMotorSpeedDegrees(3, 50, 90)", "MotorPower(100, 50)", "MotorPower(100, 50) MotorPower(100, 0)",
          "DrivebaseBothSpeedSteering(50, 20)", "DrivebaseBothSpeedTankDuration(50, 50, 0.5)", "EncMotorPower(50)",
          "SynchroMotorPower(4, 50, 50)", "SynchroMotorPower(104, 50, 50)",
          "SynchroMotorPower(104, 50, 50) MotorFloat(104)",
          // The motors of a pair can also be controlled one by one.
          "TachoMotorSpeed(0, 50) TachoMotorSpeed(1, 50) MotorBrake(4)",
          "SynchroTachoMotorSpeed(4, 50, 50) MotorBrake(0)",
          "SynchroTachoMotorSpeed(4, 50, 50) MotorBrake(0) MotorBrake(1)", "SynchroMotorPower(4, 0, 50)",
          "SynchroMotorPower(4, 0, 50) MotorBrake(1)"}) {
        run.Start("Start " + blocks);
        run.Frames(100);
        EXPECT_EQ(turn, HubSim::TurningMotors(run.Hubs) != "") << blocks;
        run.Manager.GlobalStop();
        // No frame passes after the stop, so the event has to be raised during `GlobalStop`
        // itself.
        EXPECT_FALSE(turn);
        run.Canvas.World.DeleteAllSnapBlocks();
        run.Frames(60);
    }
}

// When a hub has been connected, only its own outputs are reset. The motors of the other hubs must continue.
TEST(OutputsAtRest, OneHubIsBroughtToRestAlone) {
    RestRun run{DeviceType::Hub32, DeviceType::Hub32};
    auto& second = *DeviceConnection::Current().DeviceManager->FindVoxaDevice("hub 1");
    auto atRest = "1:0 51-00-7F, 1:17 mode 0, 1:17 51-00-03, ";
    // This program ends at once, so the second hub's motor is released after braking. The next
    // program is still waiting when the hub is reset, and then the motor stays braked.
    run.Start("Start MotorPower(0, 50)");
    BluetoothDeviceManager::Instance->ResetAllOutputs(&second);
    EXPECT_EQ(run.ToldWithin(100), std::string(atRest) + "1:0 51-00-00, ");
    run.Start("Start MotorPower(0, 50) WaitForTime(100)");
    BluetoothDeviceManager::Instance->ResetAllOutputs(&second);
    EXPECT_EQ(run.ToldWithin(100), atRest);
}

// The first program sets long ramps. However it ends, they must be gone for the next one, which
// has 25 frames (10 in `Start` and 15 here) to reach a speed of 80.
TEST(OutputsAtRest, MotorsSpeedUpAsQuicklyAsBefore) {
    for (std::string end : {"stop", "own end", "lost connection"}) {
        RestRun run{DeviceType::Hub65};
        run.Start("Start TachoMotorAccelerationTime(0, 5) TachoMotorDecelerationTime(0, 5)");
        if (end == "lost connection")
            run.Reconnect(0);
        if (end == "stop") {
            run.Manager.GlobalStop();
            auto told = run.ToldWithin(20);
            EXPECT_LT(told.find("0:16 51-00-7F"), told.find("0:0 05-00")) << "motors must brake first: " << told;
        }
        run.Canvas.World.DeleteAllSnapBlocks();
        run.Start("Start TachoMotorSpeed(0, 80)");
        run.Frames(15);
        EXPECT_NEAR(run.Hubs[0]->At(0).Motors()[0]->Speed(), 80, 1) << end;
    }
}

TEST(OutputsAtRest, AMotorBrakesWhenItsBlockIsInterrupted) {
    RestRun run{DeviceType::Hub65};
    // The second stack interrupts the first while its timed movement is running. `Say(1)` must
    // stay silent, because an interrupted block does not count as finished.
    run.Start("Start TachoMotorSpeed(1, 50) TachoMotorSpeedDuration(0, 50, 10) Say(1);"
              "Start WaitForTime(0.5) InterruptOthers Say(2) WaitForTime(100)");
    EXPECT_EQ(run.Frames(100).find('1'), std::string::npos);
    EXPECT_EQ(run.Told(), "0:0 51-00-7F, ");
    // The block that started the motor on port B had already finished, so this motor continues.
    EXPECT_NEAR(run.Hubs[0]->At(1).Motors()[0]->Speed(), 50, 1);
}

// If something else happens to a motor during a timed movement, the hub forgets when the movement has to end.
TEST(OutputsAtRest, MotorsBrakeWhenTheirTimedMovementIsDiscarded) {
    std::string pair = "Start SynchroTachoMotorSpeedDuration(4, 50, 50, 3)";
    // Three things disturb a movement: braking one motor of the pair, unplugging one of them, and
    // presetting the position of the moving motor.
    for (auto& program : {pair + "; Start WaitForTime(1) MotorBrake(1)", pair,
                          std::string("Start TachoMotorSpeedDuration(0, 50, 3);"
                                      "Start WaitForTime(1) TachoMotorPresetPosition(0, 0)")}) {
        RestRun run{DeviceType::Hub65};
        run.Start(program);
        // The plain pair program has no second stack to disturb it, so the test itself unplugs a
        // motor.
        if (program == pair)
            run.Hubs[0]->Detach(1);
        run.Frames(200);
        EXPECT_EQ(HubSim::TurningMotors(run.Hubs), "") << program;
    }
}

TEST(OutputsAtRest, AStopDoesNotWaitBehindOtherCommands) {
    RestRun run{DeviceType::Hub32};
    AddDebugBlocks();
    run.Hubs[0]->Attach(0, Voxa::IOType::VQIOTypeMotorWithTacho);
    run.Frames(100);
    // Event 1 triggers itself again and again without a pause, so its stack keeps sending
    // commands.
    std::string eventWithoutPause = "; EventStart(1) EventTrigger(1); Start EventTrigger(1)";
    for (auto& program : {std::string("Start LoopForever[TachoMotorAdvancedSpeedPosition(0, 50, 90, 1, false)]"),
                          std::string("Start LoopForever[DebugSetMode(38, 0, 1)]"),
                          "EventStart(1) TachoMotorSpeedDegrees(0, 50, 90)" + eventWithoutPause,
                          "EventStart(1) TachoMotorPresetPosition(0, 5)" + eventWithoutPause}) {
        run.Start(program);
        run.Manager.GlobalStop();
        // Only 12 frames are allowed. If the brake and the light reset were queued behind the
        // flood of commands, they would come too late.
        auto told = run.ToldWithin(12);
        for (auto at : {"0:0 51-00-7F", "0:17 51-00-03"})
            EXPECT_NE(told.find(at), std::string::npos) << program << " " << told;
        run.Canvas.World.DeleteAllSnapBlocks();
    }
}

} // namespace
