#include "HardwareBlocks.h"

#include "BluetoothDeviceManager.h"
#include "HardwareFamily.h"
#include "devicesdk/ModeNumbers.h"
#include "devicesdk/commands/MotorCommands.h"
#include "foundation/util/SpeedAndSteering.h"

// Implements the blocks that control motors. Similar blocks convert their parameters differently: some use whole
// seconds, others fractions. Keep these differences, because stored programs may depend on them.
namespace Programming {

namespace {

using namespace Voxa::VoxaTachoMotorCommon;
using namespace Voxa::VoxaDualMotorWithTacho;
using namespace Voxa::MotorWithTachoMode;
using Voxa::DevicePort;
using VoxaDeviceServiceLocator::FindTachoMotor;
using enum DevicePort;
using enum Voxa::IOType;

int Negative(int value) {
    return Engine::Saturate(-static_cast<double>(value));
}

int MilliSeconds(float seconds) {
    return std::max(Engine::RoundHalfToEven(seconds * 1000), 0);
}

int MilliSeconds(int seconds) {
    return MilliSeconds(static_cast<float>(seconds));
}

Voxa::MotorWithTachoEndState EndState(int index) {
    using enum Voxa::MotorWithTachoEndState;
    return index == 0 ? Drifting : index == 2 ? Holding : Braking;
}

ServicePointer OnPair(const Operands& read) {
    auto service = OnPort(read);
    return service && service->ConnectInfo().VirtualConnection ? service : nullptr;
}

// Finds the motor or the pair that a block stops. Hubs only join certain motors to a pair, for example two of the same
// type. If they have not joined the motors, finds the first one with index 0, and the second one with index 1.
template <int Index>
ServicePointer ToStop(const Operands& read) {
    int address = read.Int(0);
    auto service = VoxaDeviceServiceLocator::GetService(address);
    auto [hub, port] = DeviceAddressAndPort::From(address);
    bool isPair = port == int(Virtual1) || port == int(Virtual2);
    if (service || !isPair)
        return Index == 0 ? service : nullptr;
    int first = int(port == int(Virtual1) ? A : C);
    return VoxaDeviceServiceLocator::GetService(DeviceAddressAndPort{hub, first + Index}.Combined());
}

// Converts an angle within one turn to a target for the position counter of the motor, which continues to count after a
// full turn. Direction 1 is forwards, 2 is backwards, and any other value is the shortest way.
int TargetOf(const ServicePointer& motor, int angle, int direction) {
    constexpr int turn = 360;
    auto reading = [&](int mode) { return std::int64_t{Engine::Truncate(AsNumberValue(ReadingOf(motor, mode)))}; };
    auto position = reading(Position);
    auto way = (angle - reading(AbsolutePosition)) % turn;
    if (way < 0)
        way += turn; // `way` is now the angle to turn forwards
    bool turnsBack = direction == 2;
    if (direction != 1 && direction != 2) {
        // If both ways are equally long, the motor turns backwards only if its position is in the second half of a
        // turn.
        auto angleNow = (position % turn + turn) % turn;
        turnsBack = way > turn / 2 || (way == turn / 2 && angleNow >= turn / 2);
    }
    if (turnsBack && way > 0)
        way -= turn;
    return Engine::Saturate(static_cast<double>(position + way));
}

const HardwareRow motorsOnPorts[]{
    {"MotorBrake", ToStop<0>,
     [](auto&, auto& motor) {
         motor.Send(Voxa::VoxaMotor::BrakeCommand());
         motor.Send(BrakeCommand());
     },
     ToStop<1>},
    {"MotorFloat", ToStop<0>,
     [](auto&, auto& motor) {
         motor.Send(Voxa::VoxaMotor::DriftCommand());
         motor.Send(DriftCommand());
     },
     ToStop<1>},
    {"MotorPower", OnPort,
     [](auto& read, auto& motor) {
         Voxa::VoxaMotor::SetPowerCommand plain;
         SetPowerCommand run;
         plain.Power = run.Power = read.Int(1);
         motor.Send(plain);
         motor.Send(run);
     }},

    {"TachoMotorSpeed", OnPort, Sends<SetSpeedCommand>([](auto& run, auto& read) { run.Speed = read.Int(1); })},
    {"TachoMotorSpeedDegrees", OnPort, Sends<SetSpeedDegreesCommand>([](auto& run, auto& read) {
         run.Speed = read.Int(1);
         run.Degrees = read.Int(2);
     })},
    {"TachoMotorSpeedPosition", OnPort, Sends<SetSpeedPositionCommand>([](auto& run, auto& read) {
         run.Speed = read.Int(1);
         run.Position = read.Int(2);
     })},
    {"TachoMotorAdvancedSpeedPosition", OnPort, Sends<SetSpeedPositionCommand>([](auto& run, auto& read) {
         run.Speed = read.Int(1);
         run.Position = read.Int(2);
         run.EndState = EndState(read.Int(3));
         run.RequestFeedback = read.Boolean(4);
     })},
    {"TachoMotorSpeedAbsolutePosition", OnPort,
     [](auto& read, auto& motor) {
         SetSpeedPositionCommand run;
         run.Speed = read.Int(1);
         run.Position = TargetOf(motor.Service, read.Int(2), read.Int(3));
         run.EndState = EndState(read.Int(4));
         run.RequestFeedback = read.Boolean(5);
         motor.Send(run);
     }},
    {"TachoMotorSpeedDuration", OnPort, Sends<SetSpeedMilliSecondsCommand>([](auto& run, auto& read) {
         run.Speed = read.Int(1);
         run.MilliSeconds = MilliSeconds(read.Int(2));
     })},
    {"TachoMotorHold", ToStop<0>, Sends<HoldCommand>([](auto&, auto&) {}), ToStop<1>},
    {"TachoMotorPresetPosition", OnPort,
     Sends<PresetEncoderCommand>([](auto& preset, auto& read) { preset.Preset = read.Int(1); })},
    {"TachoMotorAccelerationTime", OnPort,
     Sends<SetAccProfileDurationCommand>([](auto& ramp, auto& read) { ramp.Duration = MilliSeconds(read.Int(1)); })},
    {"TachoMotorDecelerationTime", OnPort,
     Sends<SetDecProfileDurationCommand>([](auto& ramp, auto& read) { ramp.Duration = MilliSeconds(read.Int(1)); })},
};

struct Speeds {
    int First, Second;

    static Speeds Steered(int speed, int steering) {
        auto [first, second] = Common::SpeedAndSteering::GetMotorSpeedsFromSpeedAndSteering(speed, steering);
        return {first, second};
    }
};

void Run(ServiceCommands& pair, Speeds speeds) {
    SetDualSpeedCommand run;
    run.Speed1 = speeds.First;
    run.Speed2 = speeds.Second;
    pair.Send(run);
}

void RunFor(ServiceCommands& pair, Speeds speeds, int milliSeconds) {
    SetDualSpeedAndSecondsCommand run;
    run.Speed1 = speeds.First;
    run.Speed2 = speeds.Second;
    run.MilliSeconds = milliSeconds;
    pair.Send(run);
}

// Turns both motors by `degrees`. If `degrees` is negative, reverses both speeds.
void RunBy(ServiceCommands& pair, Speeds speeds, float degrees) {
    SetDualSpeedAndDegreesCommand run;
    run.Speed1 = degrees < 0 ? Negative(speeds.First) : speeds.First;
    run.Speed2 = degrees < 0 ? Negative(speeds.Second) : speeds.Second;
    run.Degrees = Engine::Truncate(std::abs(degrees));
    pair.Send(run);
}

const HardwareRow pairsOnPorts[]{
    {"SynchroMotorPower", OnPair,
     [](auto& read, auto& pair) {
         Voxa::VoxaDualMotor::SetDualPowerCommand plain;
         SetDualPowerCommand run;
         plain.Power1 = run.Power1 = read.Int(1);
         plain.Power2 = run.Power2 = read.Int(2);
         pair.Send(plain);
         pair.Send(run);
     }},
    {"SynchroTachoMotorSpeed", OnPair,
     [](auto& read, auto& pair) {
         Run(pair, {read.Int(1), read.Int(2)});
     }},
    {"SynchroTachoMotorSpeedDuration", OnPair,
     [](auto& read, auto& pair) {
         RunFor(pair, {read.Int(1), read.Int(2)}, MilliSeconds(read.Int(3)));
     }},
    {"SynchroTachoMotorSpeedPosition", OnPair,
     [](auto& read, auto& pair) {
         RunBy(pair, {read.Int(1), read.Int(2)}, read.Number(3));
     }},
    {"SynchroTachoMotorSpeedSteering", OnPair,
     [](auto& read, auto& pair) { Run(pair, Speeds::Steered(read.Int(1), read.Int(2))); }},
    {"SynchroTachoMotorSpeedSteeringDuration", OnPair,
     [](auto& read, auto& pair) {
         RunFor(pair, Speeds::Steered(read.Int(1), read.Int(2)), MilliSeconds(read.Int(3)));
     }},
    {"SynchroTachoMotorSpeedSteeringPosition", OnPair,
     [](auto& read, auto& pair) { RunBy(pair, Speeds::Steered(read.Int(1), read.Int(2)), read.Number(3)); }},
};

// Blocks that control motors on fixed ports. They use the first hub that has a motor on such a port.

struct Operation {
    const char* Name;
    std::function<void(const Operands& read, ServiceCommands& motor)> Send;
};

// The motors that a set of blocks controls. The type name of each block consists of `Prefix` and the name of the
// operation, for example `DrivebasePortASpeed`.
struct Motors {
    std::string Prefix;
    std::vector<DevicePort> Ports;

    void Add(std::span<const Operation> operations) const {
        for (auto& [name, send] : operations) {
            HardwareRow row{Prefix + name, [ports = Ports](auto&) { return FindTachoMotor(ports); }, send};
            AddBlocks({&row, 1});
        }
    }
    void AddReporters() const;
};

const Motors drivebase{"DrivebaseBoth", {Virtual1}}, portA{"DrivebasePortA", {A}}, portB{"DrivebasePortB", {B}},
    portCOrD{"EncMotor", {C, D}};

class MotorReading final : public IValueProvider {
public:
    MotorReading(const Motors& newMotors, int newMode) : motors(newMotors), mode(newMode) {}

protected:
    Value GetValue(IValueReadAccess&) override {
        auto motor = FindTachoMotor(motors.Ports);
        // Returns 0 for a motor that is not built into the hub.
        bool isHubsOwn = motor && motor->IoType() == VQIOTypeInternalMotorWithTacho;
        return AsNumberValue(ReadingOf(isHubsOwn ? motor : nullptr, mode));
    }

private:
    const Motors& motors;
    const int mode;
};

void Motors::AddReporters() const {
    for (auto [name, mode] : {std::pair("GetSpeed", int(Speed)), {"GetPosition", int(Position)}})
        BlockImplementations::AddValue(
            Prefix + name, [this, mode](auto&, auto) { return std::make_shared<MotorReading>(*this, mode); });
}

void SetRamp(ServiceCommands& motor, bool isAcceleration, int milliSeconds, int profile) {
    SetAccProfileDurationCommand up;
    SetDecProfileDurationCommand down;
    up.Duration = down.Duration = milliSeconds;
    up.ProfileNo = down.ProfileNo = Engine::Saturate<std::uint8_t>(profile);
    if (isAcceleration)
        motor.Send(up);
    else
        motor.Send(down);
}

const Operation everyMotor[]{
    {"Stop",
     [](auto& read, auto& motor) {
         int kind = read.Int(0);
         if (kind == 0)
             motor.Send(BrakeCommand());
         else if (kind == 1)
             motor.Send(DriftCommand());
         else
             motor.Send(HoldCommand());
     }},
    {"Brake", [](auto&, auto& motor) { motor.Send(BrakeCommand()); }},
    {"Float", [](auto&, auto& motor) { motor.Send(DriftCommand()); }},
    {"Hold", [](auto&, auto& motor) { motor.Send(HoldCommand()); }},
    {"SetLinearAcceleration", [](auto& read, auto& motor) { SetRamp(motor, true, MilliSeconds(read.Int(0)), 0); }},
    {"SetLinearDeceleration", [](auto& read, auto& motor) { SetRamp(motor, false, MilliSeconds(read.Int(0)), 0); }},
    {"SetProfileConfig", [](auto& read, auto& motor) { SetRamp(motor, read.Boolean(0), read.Int(2), read.Int(1)); }},
};

const Operation singleMotor[]{
    {"Power", Sends<SetPowerCommand>([](auto& run, auto& read) { run.Power = read.Int(0); })},
    {"Speed", Sends<SetSpeedCommand>([](auto& run, auto& read) { run.Speed = read.Int(0); })},
    {"SpeedDegrees", Sends<SetSpeedDegreesCommand>([](auto& run, auto& read) {
         float degrees = read.Number(1);
         run.Speed = degrees < 0 ? Negative(read.Int(0)) : read.Int(0);
         run.Degrees = Engine::Truncate(std::abs(degrees));
     })},
    {"SpeedDuration", Sends<SetSpeedMilliSecondsCommand>([](auto& run, auto& read) {
         run.Speed = read.Int(0);
         run.MilliSeconds = MilliSeconds(read.Number(1));
     })},
    {"SpeedPosition", Sends<SetSpeedPositionCommand>([](auto& run, auto& read) {
         run.Speed = read.Int(0);
         run.Position = Engine::Truncate(read.Number(1));
     })},
    {"PresetEncoder", Sends<PresetEncoderCommand>([](auto& preset, auto& read) { preset.Preset = read.Int(0); })},
};

const HardwareRow encoderMotors[]{
    {"EncMotorPowerPort", [](auto& read) { return FindTachoMotor(read.Int(0) == 1 ? std::array{D} : std::array{C}); },
     Sends<SetPowerCommand>([](auto& run, auto& read) { run.Power = read.Int(1); })},
};

const Operation bothMotors[]{
    {"SpeedSteering", [](auto& read, auto& pair) { Run(pair, Speeds::Steered(read.Int(0), read.Int(1))); }},
    {"SpeedSteeringDegrees",
     [](auto& read, auto& pair) { RunBy(pair, Speeds::Steered(read.Int(0), read.Int(1)), read.Number(2)); }},
    {"SpeedSteeringDuration",
     [](auto& read, auto& pair) {
         RunFor(pair, Speeds::Steered(read.Int(0), read.Int(1)), MilliSeconds(read.Number(2)));
     }},
    {"SpeedTank",
     [](auto& read, auto& pair) {
         Run(pair, {read.Int(0), read.Int(1)});
     }},
    {"SpeedTankDegrees",
     [](auto& read, auto& pair) {
         RunBy(pair, {read.Int(0), read.Int(1)}, read.Number(2));
     }},
    {"SpeedTankDuration",
     [](auto& read, auto& pair) {
         RunFor(pair, {read.Int(0), read.Int(1)}, MilliSeconds(read.Number(2)));
     }},
    {"PresetEncoder",
     Sends<SetDualPresetCommand>([](auto& preset, auto& read) { preset.Preset1 = preset.Preset2 = read.Int(0); })},
    {"PresetEncoderIndividually", Sends<SetDualPresetCommand>([](auto& preset, auto& read) {
         preset.Preset1 = read.Int(0);
         preset.Preset2 = read.Int(1);
     })},
};

// Blocks that limit the power of motors. The limits are not sent to the hub, but added to the commands that follow.

template <DevicePort... Ports>
void SetMaxPower(const Operands& read, ExecutionThread&) {
    (BluetoothDeviceManager::Instance->SetMaxPowerForPort(Ports, read.Int(0)), ...);
}

void SetMaxPowerOfPort(const Operands& read, ExecutionThread&) {
    BluetoothDeviceManager::Instance->SetMaxPowerForPort(Voxa::DevicePortByIndex(read.Int(0)), read.Int(1));
}

constexpr InstructionRow limits[]{
    {"TachoMotorMaxPower", SetMaxPowerOfPort},     {"DrivebaseBothMaxPower", SetMaxPower<Virtual1>},
    {"DrivebasePortASetMaxPower", SetMaxPower<A>}, {"DrivebasePortBSetMaxPower", SetMaxPower<B>},
    {"EncMotorSetMaxPower", SetMaxPower<C, D>},
};

constexpr ReporterRow reporters[]{
    {"TachoMotorGetSpeed", [](const Operands& read) { return ReadingOf(OnPort(read), Speed); }},
    {"TachoMotorGetPosition", [](const Operands& read) { return ReadingOf(OnPort(read), Position); }},
    {"TachoMotorGetAbsolutePosition", [](const Operands& read) { return ReadingOf(OnPort(read), AbsolutePosition); }},
    {"VoxaDeviceAddressAndPortSelection",
     [](const Operands& read) -> Value {
         return DeviceAddressAndPort{read.Int(0), read.Int(1)}.Combined();
     }},
    {"SpeedAndSteeringConverter",
     [](const Operands& read) -> Value {
         float x = read.Number(0), y = read.Number(1);
         return read.Int(2) == 0 ? Common::SpeedAndSteering::CalculateSpeed(x, y)
                                 : Common::SpeedAndSteering::CalculateSteering(x, y);
     }},
};

} // namespace

void AddMotorBlocks() {
    AddBlocks(motorsOnPorts);
    AddBlocks(pairsOnPorts);
    drivebase.Add(everyMotor);
    drivebase.Add(bothMotors);
    for (auto motors : {&portA, &portB, &portCOrD}) {
        motors->Add(everyMotor);
        motors->Add(singleMotor);
    }
    // Leaves out `portCOrD`, because SensorSources.cpp defines the reporters of these motors.
    for (auto motors : {&drivebase, &portA, &portB})
        motors->AddReporters();
    AddBlocks(encoderMotors);
    AddBlocks(limits);
    AddBlocks(reporters);
}

} // namespace Programming
