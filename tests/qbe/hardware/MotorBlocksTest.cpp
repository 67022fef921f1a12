/*
 * Runs motor blocks in small programs and compares the packets that reach the simulated hubs with
 * the expected text. `MotorRun` connects three hubs, and its `Try` passes a table of cases to
 * `HubRun::Run`, which also stops the program and lets the outputs reset before the next case. The
 * address in a block is 100 times the hub plus the port, so 201 is port 1 of hub 2, while ports 4
 * and 5 mean the pairs A and B or C and D. Where a block depends on the state of a motor, the test
 * first sets readings on the hub and runs some frames until they have arrived.
 */
#include "HubRun.h"
#include "devicesdk/ModeNumbers.h"
#include "qbe/hardware/HardwareBlocks.h"

#include <gtest/gtest.h>

using namespace Programming;
using Voxa::DeviceType;

namespace {

// `Told` has the format of `HubRun::Told`. An empty text means that the blocks must not send
// anything.
struct Case {
    const char *Blocks, *Told;
};

// Runs programs with three hubs: a robot with motors on ports A, B and D, a tram with a simple motor, and a digger with
// motors on ports A and B.
struct MotorRun : HubRun {
    MotorRun() : HubRun{DeviceType::Hub64, DeviceType::Hub32, DeviceType::Hub128} { AddMotorBlocks(); }

    // The size is deduced from the braced list, so that callers can pass a table without naming
    // its type. The cases share the same hubs and run in order.
    template <std::size_t N>
    void Try(const Case (&cases)[N]) {
        for (auto& [blocks, told] : cases)
            EXPECT_EQ(Run(blocks), told) << blocks;
    }
};

// Numbers are sent with the lowest byte first, and negative ones as two's complement: 9C is -100,
// the limit for a power of -140. In the longer commands, 64 is the maximum power of 100. The byte
// after it tells what happens at the end: 7F brakes, 7E holds and 00 lets the motor float.
TEST(MotorBlocks, DriveTheMotorOnTheirPort) {
    MotorRun run;
    // These blocks round halves away from zero: speed 49.5 becomes 50 (32) and -2.5 degrees become
    // -3 (FD-FF-FF-FF). A duration is rounded to whole seconds and then limited to 16 bits of
    // milliseconds, so 1.5 gives 2000 (D0-07), 100 gives 65535 and -2 gives 0. The times for
    // acceleration and deceleration stop at 10000 ms (10-27).
    run.Try({
        {"MotorPower(100, 40)", "1:0 51-00-28, "},
        {"MotorPower(0, -140)", "0:0 51-00-9C, "},
        {"MotorFloat(100) MotorFloat(3)", "1:0 51-00-00, 0:3 51-00-00, "},
        {"MotorBrake(100) MotorBrake(3)", "1:0 51-00-7F, 0:3 51-00-7F, "},
        {"TachoMotorSpeed(200, 49.5)", "2:0 07-32-64-03, "},
        {"TachoMotorSpeed(204, 50)", "2:16 07-32-64-03, "},
        {"TachoMotorSpeedDegrees(201, 50, -2.5)", "2:1 0B-FD-FF-FF-FF-32-64-7F-03, "},
        {"TachoMotorSpeedPosition(200, -50, 90)", "2:0 0D-5A-00-00-00-CE-64-7F-03, "},
        {"TachoMotorAdvancedSpeedPosition(200, 50, 90, 2, false) TachoMotorHold(201)",
         "2:0 0D-5A-00-00-00-32-64-7E-03, 2:1 07-00-64-00, "},
        {"TachoMotorAdvancedSpeedPosition(200, 50, 90, 0)", "2:0 0D-5A-00-00-00-32-64-00-03, "},
        {"TachoMotorSpeedDuration(200, 50, 1.5)", "2:0 09-D0-07-32-64-7F-03, "}, // rounded to whole seconds
        {"TachoMotorSpeedDuration(200, 50, 100)", "2:0 09-FF-FF-32-64-7F-03, "},
        {"TachoMotorSpeedDuration(200, 50, -2)", "2:0 09-00-00-32-64-7F-03, "},
        {"TachoMotorPresetPosition(200, 90)", "2:0 51-02-5A-00-00-00, "},
        {"TachoMotorAccelerationTime(200, 3)", "2:0 05-B8-0B-00, "},
        {"TachoMotorDecelerationTime(200, 3000000)", "2:0 06-10-27-00, "},
        // No suitable motor is attached to these ports.
        {"TachoMotorSpeed(100, 50) MotorPower(2, 50) MotorBrake(300) MotorBrake(-201) SynchroMotorPower(0)", ""},
    });
}

// Steering slows one motor of the pair: speed 80 with steering 25 gives 80 * (1 - 2 * 0.25) = 40,
// so the bytes are 50-28, and steering -25 swaps them. At 50, one motor stands still.
TEST(MotorBlocks, DriveTwoMotorsAsOne) {
    MotorRun run;
    // The command for an angle has no negative degrees here. Instead, both speeds change their
    // sign: 20 and -30 over -90 degrees become -20 and 30 (EC-1E) over 90 degrees. The fraction of
    // an angle is dropped, so -720.9 turns by 720 (D0-02).
    run.Try({
        {"SynchroMotorPower(204, 20, -30)", "2:16 02-14-E2, "},
        {"SynchroTachoMotorSpeed(204, 20, -30)", "2:16 08-14-E2-64-03, "},
        {"SynchroTachoMotorSpeedDuration(204, 20, 30, 1.5)", "2:16 0A-D0-07-14-1E-64-7F-03, "},
        {"SynchroTachoMotorSpeedPosition(204, 50, 30, -90.7)", "2:16 0C-5A-00-00-00-CE-E2-64-7F-03, "},
        {"SynchroTachoMotorSpeedSteering(204, 80, 25)", "2:16 08-50-28-64-03, "},
        {"SynchroTachoMotorSpeedSteeringDuration(204, 80, -25, 1)", "2:16 0A-E8-03-28-50-64-7F-03, "},
        {"SynchroTachoMotorSpeedSteeringPosition(204, 60, 50, -360)", "2:16 0C-68-01-00-00-C4-00-64-7F-03, "},

        {"DrivebaseBothStop(0) DrivebaseBothStop(1) DrivebaseBothStop(-1)",
         "0:16 51-00-7F, 0:16 51-00-00, 0:16 07-00-64-00, "},
        {"DrivebaseBothBrake DrivebaseBothFloat DrivebaseBothHold", "0:16 51-00-7F, 0:16 51-00-00, 0:16 07-00-64-00, "},
        {"DrivebaseBothSpeedSteering(80, 25)", "0:16 08-50-28-64-03, "},
        {"DrivebaseBothSpeedSteeringDegrees(50, 0, -720.9)", "0:16 0C-D0-02-00-00-CE-CE-64-7F-03, "},
        {"DrivebaseBothSpeedSteeringDuration(50, 0, 1.5)", "0:16 0A-DC-05-32-32-64-7F-03, "}, // not rounded: 1500 ms
        {"DrivebaseBothSpeedTank(20, -30)", "0:16 08-14-E2-64-03, "},
        {"DrivebaseBothSpeedTankDegrees(20, -30, -90)", "0:16 0C-5A-00-00-00-EC-1E-64-7F-03, "},
        {"DrivebaseBothSpeedTankDuration(20, 30, 0.0025)", "0:16 0A-02-00-14-1E-64-7F-03, "},
        {"DrivebaseBothPresetEncoder(5) DrivebaseBothPresetEncoderIndividually(1, -1)",
         "0:16 14-05-00-00-00-05-00-00-00, 0:16 14-01-00-00-00-FF-FF-FF-FF, "},
        {"DrivebaseBothSetLinearAcceleration(1) DrivebaseBothSetLinearDeceleration(1)",
         "0:16 05-E8-03-00, 0:16 06-E8-03-00, "},
        {"DrivebaseBothSetProfileConfig(true, 2, 1500) DrivebaseBothSetProfileConfig(false, 2, 1500)",
         "0:16 05-DC-05-02, 0:16 06-DC-05-02, "},
    });
}

// Port 5 means C and D. As the hub has no joined port for them, a stop is sent to each motor
// separately, so that neither keeps turning.
TEST(MotorBlocks, StopBothMotorsEvenIfTheHubHasNotJoinedThem) {
    MotorRun run;
    run.Hubs[0]->Detach(2);
    run.Hubs[0]->Attach(2, Voxa::IOType::VQIOTypeMotorWithTacho); // this hub only joins ports A and B
    run.Frames(100);
    run.Told();
    run.Try({{"MotorBrake(5)", "0:2 51-00-7F, 0:3 51-00-7F, "},
             {"MotorFloat(5) TachoMotorHold(5)", "0:2 51-00-00, 0:3 51-00-00, 0:2 07-00-64-00, 0:3 07-00-64-00, "}});
}

TEST(MotorBlocks, DriveTheMotorsThatTheyAreCalledBy) {
    MotorRun run;
    struct Family {
        std::string Prefix, Port;
    };
    // The name of a block is the prefix plus the operation, such as "DrivebasePortASpeed(30)".
    // Unlike `TachoMotorSpeedDegrees`, this family turns a negative angle into a negative speed
    // and drops the fraction: 30 over -90.5 degrees is sent as -30 (E2) over 90 (5A).
    for (auto& [prefix, port] : {Family{"DrivebasePortA", "0:0 "}, {"DrivebasePortB", "0:1 "}, {"EncMotor", "0:3 "}})
        for (auto& [operation, told] : std::initializer_list<Case>{
                 {"Stop(0)", "51-00-7F"},
                 {"Stop(1)", "51-00-00"},
                 {"Stop(2)", "07-00-64-00"},
                 {"Brake", "51-00-7F"},
                 {"Float", "51-00-00"},
                 {"Hold", "07-00-64-00"},
                 {"Power(40)", "51-00-28"},
                 {"Speed(30)", "07-1E-64-03"},
                 {"SpeedDegrees(30, -90.5)", "0B-5A-00-00-00-E2-64-7F-03"},
                 {"SpeedDuration(30, 2.0005)", "09-D0-07-1E-64-7F-03"},
                 {"SpeedPosition(30, -45.9)", "0D-D3-FF-FF-FF-1E-64-7F-03"},
                 {"PresetEncoder(90)", "51-02-5A-00-00-00"},
                 {"SetLinearAcceleration(1)", "05-E8-03-00"},
                 {"SetLinearDeceleration(1)", "06-E8-03-00"},
                 {"SetProfileConfig(true, 1, 500)", "05-F4-01-01"},
             })
            EXPECT_EQ(run.Run(prefix + operation), port + told + ", ") << prefix << operation;
    // For `EncMotorPowerPort`, port 0 is C and port 1 is D.
    run.Try({{"EncMotorPowerPort(1, 40) EncMotorPowerPort(0, 40)", "0:3 51-00-28, "}});
    // Until now no hub had an encoder motor on port C, so port 0 sent nothing above. With this
    // one, `EncMotorPowerPort` finds it on the third hub, while `EncMotorPower` still takes the
    // motor of the first hub.
    run.Hubs[2]->Detach(2);
    run.Hubs[2]->Attach(2, Voxa::IOType::VQIOTypeMotorWithTacho);
    run.Frames(100);
    run.Told();
    run.Try({{"EncMotorPowerPort(0, 40)", "2:2 51-00-28, "}, {"EncMotorPower(40)", "0:3 51-00-28, "}});
}

// Port 4 of an address is not a fixed number on the hub. It has to be resolved by the ports that
// are joined, so 204 ends up at 17 here and 205 at 16. The power limit of `DrivebaseBothMaxPower`
// follows the pair in the same way: only A and B get 30 (1E).
TEST(MotorBlocks, KnowPairsWhateverNumberTheyHave) {
    MotorRun run;
    auto& hub = *run.Hubs[2];
    // Ports C and D are paired first, so their virtual port gets the number 16. Ports A and B then get 17.
    for (int port : {0, 1, 2, 3})
        hub.Detach(port);
    for (int port : {2, 3, 0, 1}) {
        // The frames between the motors let the hub join C and D before A and B are complete,
        // which settles the numbers.
        hub.Attach(port, Voxa::IOType::VQIOTypeGantrixMotorL);
        run.Frames(100);
    }
    run.Told();
    run.Try({{"SynchroTachoMotorSpeed(204, 1, 1)", "2:17 08-01-01-64-03, "},
             {"SynchroTachoMotorSpeed(205, 1, 1)", "2:16 08-01-01-64-03, "},
             {"DrivebaseBothMaxPower(30) SynchroTachoMotorSpeed(205, 1, 1) SynchroTachoMotorSpeed(204, 1, 1)",
              "2:16 08-01-01-64-03, 2:17 08-01-01-1E-03, "}});
}

// A limit belongs to the port and not to one hub: setting it for port 0 also changes the command
// for address 200. The last value counts, without its sign and up to 100, so 30 followed by -40
// gives 40 (28).
TEST(MotorBlocks, LimitThePowerOfAPortUntilTheProgramEnds) {
    MotorRun run;
    // The second case expects 64 for port 0 again, which shows that the limit of the first case
    // ended with its program.
    run.Try({
        {"TachoMotorMaxPower(0, 30) TachoMotorMaxPower(0, -40) TachoMotorSpeed(0, 50) TachoMotorHold(200)",
         "0:0 07-32-28-03, 2:0 07-00-28-00, "},
        {"TachoMotorMaxPower(1, 250) TachoMotorSpeed(0, 50) TachoMotorSpeed(1, 50)",
         "0:0 07-32-64-03, 0:1 07-32-64-03, "},
        {"DrivebaseBothMaxPower(70) DrivebaseBothSpeedTank(1, 1) SynchroTachoMotorSpeed(204, 1, 1)",
         "0:16 08-01-01-46-03, 2:16 08-01-01-46-03, "},
        {"DrivebasePortASetMaxPower(10) DrivebasePortBSetMaxPower(20) TachoMotorSpeed(0, 1) TachoMotorSpeed(201, 1)",
         "0:0 07-01-0A-03, 2:1 07-01-14-03, "},
        {"EncMotorSetMaxPower(-70) EncMotorSpeed(1)", "0:3 07-01-46-03, "},
    });
}

// `Position` counts on over full turns, and `Absolute` is the angle within one turn. The target is
// the position plus the way to the angle. From 725 at angle 5, the angle 90 is 85 degrees ahead,
// so the target is 810; backwards it is 275 degrees away, which gives 450.
TEST(MotorBlocks, FindAnAngleOnTheWayThatTheyAreTold) {
    MotorRun run;
    enum { Shortest, Forwards, Backwards };
    // At exactly 180 degrees both ways are equally short. The sign of the plain difference then
    // decides, with the absolute angle counted from 0 to 359: from 0 to 180 the motor goes
    // forwards, but from 200 (read as -160) to 20 it goes back. If the angle is already reached,
    // the target is the current position in both directions, not a full turn away.
    struct {
        int Position, Absolute, Angle, Direction, Target;
    } cases[]{{0, 0, 270, Shortest, -90},     {0, 0, 180, Shortest, 180},      {200, -160, 20, Shortest, 20},
              {725, 5, 90, Shortest, 810},    {-300, 60, 300, Shortest, -420}, {725, 5, 90, Backwards, 450},
              {100, -170, 0, Backwards, -90}, {-300, 60, 300, Forwards, -60},  {0, 0, -90, Shortest, -90},
              {90, 90, 360, Forwards, 360},   {90, 90, 90, Forwards, 90},      {90, 90, 90, Backwards, 90}};
    for (auto& [position, absolute, angle, direction, target] : cases) {
        auto& port = run.Hubs[2]->At(0);
        port.SetReading(Voxa::MotorWithTachoMode::Position, {double(position)});
        port.SetReading(Voxa::MotorWithTachoMode::AbsolutePosition, {double(absolute)});
        // The block computes its target from the latest readings, so they must arrive before it
        // runs.
        run.Frames(5);
        auto told = run.Run("TachoMotorSpeedAbsolutePosition(200, 50, " + std::to_string(angle) + ", " +
                            std::to_string(direction) + ", 1, false)");
        Voxa::Bytes bytes;
        // The target is a signed number of four bytes in the command, so -90 has to appear as
        // A6-FF-FF-FF.
        bytes.Append(std::int32_t(target));
        EXPECT_EQ(told, "2:0 0D-" + Ble::ToText(bytes) + "-32-64-7F-03, ")
            << position << " " << absolute << " " << angle << " " << direction;
    }
}

// Blocks that have no parameter for the hub must control the hub that was connected first.
TEST(MotorBlocks, DriveTheHubThatWasConnectedFirst) {
    // Both hubs have the same type, so that only the order of their connections can decide.
    HubRun run{DeviceType::Hub64, DeviceType::Hub64};
    AddMotorBlocks();
    EXPECT_EQ(run.Run("DrivebaseBothBrake"), "0:16 51-00-7F, ");
    // The first hub is now the one that was connected last, which makes the other hub the first.
    run.Reconnect(0);
    EXPECT_EQ(run.Run("DrivebaseBothBrake"), "1:16 51-00-7F, ");
}

TEST(MotorBlocks, TellWhatTheirMotorDoes) {
    MotorRun run;
    AddSensorBlocks();
    // Each reading is the base value of its port plus the mode, where 1 is the speed, 2 the
    // position and 3 the absolute position. A result thus shows where it came from: 32 is the
    // position of port 16, whose base is 30. Address 303 belongs to no hub and gives "none".
    for (auto [value, hub, port, modes] :
         {std::tuple(0, 0, 0, 2), {10, 0, 1, 2}, {20, 0, 3, 2}, {30, 0, 16, 2}, {200, 2, 0, 3}})
        for (int mode = 1; mode <= modes; ++mode)
            run.Hubs[hub]->At(port).SetReading(mode, {double(value + mode)});
    run.Frames(30);
    for (auto [reporter, value] : {std::pair("TachoMotorGetSpeed(3)", "21"),
                                   {"TachoMotorGetPosition(4)", "32"},
                                   {"TachoMotorGetAbsolutePosition(200)", "203"},
                                   {"TachoMotorGetSpeed(303)", "none"},
                                   {"DrivebaseBothGetSpeed", "31"},
                                   {"DrivebasePortAGetPosition", "2"},
                                   {"DrivebasePortBGetSpeed", "11"},
                                   {"EncMotorGetPosition", "22"}})
        EXPECT_EQ(run.Read(reporter), value) << reporter;

    // With two encoder motors, the latest reading counts.
    run.Hubs[2]->Attach(2, Voxa::IOType::VQIOTypeMotorWithTacho);
    run.Frames(100);
    run.Hubs[2]->At(2).SetReading(Voxa::MotorWithTachoMode::Position, {42});
    run.Frames(30);
    EXPECT_EQ(run.Read("EncMotorGetPosition"), "42");
}

// Needs no hubs, because these reporters only calculate. Halves are rounded up before the address
// is built: hub 2.5 and port 1.5 give 3 * 100 + 2 = 302. A negative port makes the whole address
// negative, so hub 1 with port -1 is -101, the form that the light blocks use for the light of a
// hub.
TEST(MotorBlocks, TurnHubsPortsAndJoysticksIntoNumbers) {
    ProgramRun run;
    AddMotorBlocks();
    for (auto [reporter, value] : {std::pair("VoxaDeviceAddressAndPortSelection(2.5, 1.5)", "302"),
                                   {"VoxaDeviceAddressAndPortSelection(1, -1)", "-101"},
                                   {"VoxaDeviceAddressAndPortSelection(0, -1)", "-1"},
                                   {"SpeedAndSteeringConverter(0, -100, 0)", "-100"},
                                   {"SpeedAndSteeringConverter(100, 0, 1)", "100"}}) {
        run.Write(std::string("Start Say(") + reporter + ")");
        run.Manager.GlobalStart();
        EXPECT_EQ(run.Frames(1), value) << reporter;
        run.Canvas.World.DeleteAllSnapBlocks();
    }
}

} // namespace
