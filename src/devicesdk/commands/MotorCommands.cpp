#include "MotorCommands.h"

namespace Voxa {

using enum PortOutputCommandSubCommandTypeEnum;

namespace {

constexpr std::uint8_t PowerMode = 0, PositionMode = 2;
constexpr std::uint8_t MOTOR_POWER_DRIFT = 0, MOTOR_POWER_BRAKE = 127;
constexpr int LongestProfile = 10000, LongestRun = 65535, MostDegrees = 10000000;

} // namespace

template <const auto& Motors>
CommandPayload CommandsOf<Motors>::SetPowerCommand::MakeCommandPayload() const {
    return this->WriteMode(PowerMode, this->EncodeSignedPower(Power));
}
template <const auto& Motors>
CommandPayload CommandsOf<Motors>::BrakeCommand::MakeCommandPayload() const {
    return this->WriteMode(PowerMode, MOTOR_POWER_BRAKE);
}
template <const auto& Motors>
CommandPayload CommandsOf<Motors>::DriftCommand::MakeCommandPayload() const {
    return this->WriteMode(PowerMode, MOTOR_POWER_DRIFT);
}
template struct CommandsOf<IOTypes::PowerOnlyMotors>;
template struct CommandsOf<IOTypes::TachoMotors>;

CommandPayload VoxaDualMotor::SetDualPowerCommand::MakeCommandPayload() const {
    return {START_POWER_MOTOR_ONE_AND_TWO, Bytes::Of(EncodeSignedPower(Power1), EncodeSignedPower(Power2))};
}

namespace VoxaTachoMotorCommon {

CommandPayload HoldCommand::MakeCommandPayload() const {
    return {START_SPEED,
            Bytes::Of(EncodeSignedSpeed(0), EncodePower(MaxPower), MotorWithTachoProfileConfiguration::None)};
}
CommandPayload PresetEncoderCommand::MakeCommandPayload() const {
    return WriteMode(PositionMode, Preset);
}
CommandPayload SetAccProfileDurationCommand::MakeCommandPayload() const {
    return {SET_ACC_TIME, Bytes::Of(EncodeDuration(Duration, LongestProfile), ProfileNo)};
}
CommandPayload SetDecProfileDurationCommand::MakeCommandPayload() const {
    return {SET_DEC_TIME, Bytes::Of(EncodeDuration(Duration, LongestProfile), ProfileNo)};
}
CommandPayload SetSpeedCommand::MakeCommandPayload() const {
    return {START_SPEED, Bytes::Of(EncodeSignedSpeed(Speed), EncodePower(MaxPower), ProfileConfig)};
}
CommandPayload SetSpeedDegreesCommand::MakeCommandPayload() const {
    return {START_SPEED_FOR_DEGREES,
            Bytes::Of(Degrees, EncodeSignedSpeed(Speed), EncodePower(MaxPower), EndState, ProfileConfig)};
}
CommandPayload SetSpeedPositionCommand::MakeCommandPayload() const {
    return {START_SPEED_GOTO_ABSOLUTE_POSITION,
            Bytes::Of(Position, EncodeSignedSpeed(Speed), EncodePower(MaxPower), EndState, ProfileConfig)};
}
CommandPayload SetSpeedMilliSecondsCommand::MakeCommandPayload() const {
    return {SPEED_FOR_TIME, Bytes::Of(EncodeDuration(MilliSeconds, LongestRun), EncodeSignedSpeed(Speed),
                                      EncodePower(MaxPower), EndState, ProfileConfig)};
}

} // namespace VoxaTachoMotorCommon

namespace VoxaDualMotorWithTacho {

CommandPayload SetDualSpeedCommand::MakeCommandPayload() const {
    return {START_SPEED_MOTOR_ONE_AND_TWO,
            Bytes::Of(EncodeSignedSpeed(Speed1), EncodeSignedSpeed(Speed2), EncodePower(MaxPower), ProfileConfig)};
}
CommandPayload SetDualSpeedAndDegreesCommand::MakeCommandPayload() const {
    return {START_SPEED_FOR_DEGREES_MOTOR_ONE_AND_TWO,
            Bytes::Of(std::clamp(Degrees, 0, MostDegrees), EncodeSignedSpeed(Speed1), EncodeSignedSpeed(Speed2),
                      EncodePower(MaxPower), EndState, ProfileConfig)};
}
CommandPayload SetDualSpeedPositionCommand::MakeCommandPayload() const {
    return {START_SPEED_GOTO_ABSOLUTE_POSITION_MOTOR_ONE_AND_TWO,
            Bytes::Of(Position1, Position2, EncodeSignedSpeed(std::max(Speed1, Speed2)), EncodePower(MaxPower),
                      EndState, ProfileConfig)};
}
CommandPayload SetDualSpeedAndSecondsCommand::MakeCommandPayload() const {
    return {SPEED_FOR_TIME_MOTOR_ONE_AND_TWO,
            Bytes::Of(EncodeDuration(MilliSeconds, LongestRun), EncodeSignedSpeed(Speed1), EncodeSignedSpeed(Speed2),
                      EncodePower(MaxPower), EndState, ProfileConfig)};
}
CommandPayload SetDualPowerCommand::MakeCommandPayload() const {
    return {START_POWER_MOTOR_ONE_AND_TWO, Bytes::Of(EncodeSignedPower(Power1), EncodeSignedPower(Power2))};
}
CommandPayload SetDualPresetCommand::MakeCommandPayload() const {
    return {PRESET_ENCODER_MOTOR_ONE_AND_TWO, Bytes::Of(Preset1, Preset2)};
}

} // namespace VoxaDualMotorWithTacho

} // namespace Voxa
