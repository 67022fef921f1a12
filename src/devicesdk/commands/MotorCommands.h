#pragma once

#include "VoxaServiceCommand.h"

#include <cstdint>

// Commands for motors. Speed and power are in percent; negative values turn the motor backwards. Degrees refer to the
// motor's axle. Create a command, set its values and send it:
//
//     VoxaTachoMotorCommon::SetSpeedDegreesCommand quarterTurn;
//     quarterTurn.Speed = 50;
//     quarterTurn.Degrees = 90;
//     motor->SendCommand(quarterTurn, [](bool arrived) { ... });
namespace Voxa {

enum class MotorWithTachoEndState : std::uint8_t { Drifting = 0, Holding = 126, Braking = 127 };

// Whether a motor speeds up gradually (`Start`) and slows down gradually (`End`).
enum class MotorWithTachoProfileConfiguration : std::uint8_t { None, Start, End, Both };

// Options that several commands have in common. A command has an option if it derives from the option's struct.
struct ITachoMotorCommandWithMaxPower {
    int MaxPower = 100;
};
struct ITachoMotorCommandWithProfileConfig {
    MotorWithTachoProfileConfiguration ProfileConfig = MotorWithTachoProfileConfiguration::None;
};
struct ITachoMotorCommandWithEndState {
    MotorWithTachoEndState EndState = MotorWithTachoEndState::Braking;
};

// The basic commands of motors. They can be sent to all types in `Motors`.
template <const auto& Motors>
struct CommandsOf {
    struct MotorCommand : VoxaServiceCommand {
        IOTypes::List SupportedIOTypes() const override { return Motors; }
    };
    struct SetPowerCommand : MotorCommand {
        int Power = 0;
        bool MayBeReplaced() const override { return true; }
        CommandPayload MakeCommandPayload() const override;
    };
    struct BrakeCommand : MotorCommand {
        bool MayBeReplaced() const override { return true; }
        CommandPayload MakeCommandPayload() const override;
    };
    struct DriftCommand : MotorCommand {
        bool MayBeReplaced() const override { return true; }
        CommandPayload MakeCommandPayload() const override;
    };
};

// Motors without a rotation sensor.
namespace VoxaMotor {

using Commands = CommandsOf<IOTypes::PowerOnlyMotors>;
using MotorCommand = Commands::MotorCommand;
using SetPowerCommand = Commands::SetPowerCommand;
using BrakeCommand = Commands::BrakeCommand;
using DriftCommand = Commands::DriftCommand;

} // namespace VoxaMotor

namespace VoxaDualMotor {

struct SetDualPowerCommand : VoxaMotor::MotorCommand {
    int Power1 = 0, Power2 = 0;
    bool MayBeReplaced() const override { return true; }
    CommandPayload MakeCommandPayload() const override;
};

} // namespace VoxaDualMotor

// Motors with a rotation sensor.
namespace VoxaTachoMotorCommon {

using Commands = CommandsOf<IOTypes::TachoMotors>;
using MotorCommand = Commands::MotorCommand;
using SetPowerCommand = Commands::SetPowerCommand;
using BrakeCommand = Commands::BrakeCommand;
using DriftCommand = Commands::DriftCommand;
struct HoldCommand : MotorCommand, ITachoMotorCommandWithMaxPower {
    bool MayBeReplaced() const override { return true; }
    CommandPayload MakeCommandPayload() const override;
};
// Sets the position that the motor reports, without moving the motor.
struct PresetEncoderCommand : MotorCommand {
    int Preset = 0;
    CommandPayload MakeCommandPayload() const override;
};
struct SetAccProfileDurationCommand : MotorCommand {
    int Duration = 0; // milliseconds
    std::uint8_t ProfileNo = 0;
    CommandPayload MakeCommandPayload() const override;
};
struct SetDecProfileDurationCommand : SetAccProfileDurationCommand {
    CommandPayload MakeCommandPayload() const override;
};
struct SetSpeedCommand : MotorCommand, ITachoMotorCommandWithMaxPower, ITachoMotorCommandWithProfileConfig {
    int Speed = 0;
    // This is also true for limited movements, such as a quarter turn, because the hub ends them as soon as it receives
    // a newer command.
    bool MayBeReplaced() const override { return ExecuteImmediately; }
    CommandPayload MakeCommandPayload() const override;
};
struct SetSpeedDegreesCommand : SetSpeedCommand, ITachoMotorCommandWithEndState {
    int Degrees = 0;
    CommandPayload MakeCommandPayload() const override;
};
struct SetSpeedPositionCommand : SetSpeedCommand, ITachoMotorCommandWithEndState {
    int Position = 0;
    CommandPayload MakeCommandPayload() const override;
};
struct SetSpeedMilliSecondsCommand : SetSpeedCommand, ITachoMotorCommandWithEndState {
    int MilliSeconds = 0;
    CommandPayload MakeCommandPayload() const override;
};

} // namespace VoxaTachoMotorCommon

// Two motors on a virtual port, which move together.
namespace VoxaDualMotorWithTacho {

using VoxaTachoMotorCommon::MotorCommand;

struct SetDualSpeedCommand : MotorCommand, ITachoMotorCommandWithMaxPower, ITachoMotorCommandWithProfileConfig {
    int Speed1 = 0, Speed2 = 0;
    bool MayBeReplaced() const override { return ExecuteImmediately; }
    CommandPayload MakeCommandPayload() const override;
};
struct SetDualSpeedAndDegreesCommand : SetDualSpeedCommand, ITachoMotorCommandWithEndState {
    int Degrees = 0;
    CommandPayload MakeCommandPayload() const override;
};
// Turns each motor to its own position. Both motors use the higher of `Speed1` and `Speed2`.
struct SetDualSpeedPositionCommand : SetDualSpeedCommand, ITachoMotorCommandWithEndState {
    int Position1 = 0, Position2 = 0;
    CommandPayload MakeCommandPayload() const override;
};
struct SetDualSpeedAndSecondsCommand : SetDualSpeedCommand, ITachoMotorCommandWithEndState {
    int MilliSeconds = 0;
    CommandPayload MakeCommandPayload() const override;
};
struct SetDualPowerCommand : MotorCommand {
    int Power1 = 0, Power2 = 0;
    bool MayBeReplaced() const override { return true; }
    CommandPayload MakeCommandPayload() const override;
};
struct SetDualPresetCommand : MotorCommand {
    int Preset1 = 0, Preset2 = 0;
    CommandPayload MakeCommandPayload() const override;
};

} // namespace VoxaDualMotorWithTacho

} // namespace Voxa
