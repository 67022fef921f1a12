#include "blebridge/IBleDevice.h"
#include "devicesdk/commands/GenericCommands.h"
#include "devicesdk/commands/HubProgramCommands.h"
#include "devicesdk/commands/MotorCommands.h"
#include "devicesdk/commands/OutputCommands.h"
#include "devicesdk/commands/SensorCommands.h"
#include "devicesdk/services/ServiceKinds.h"

#include <climits>
#include <gtest/gtest.h>

using namespace Voxa;

namespace {

// Returns the message for a command on port 3, without the bytes for length, hub and type.
std::string Sent(const VoxaServiceCommand& command) {
    return Ble::ToText(Ble::ByteView(UnparseMessage(command.AsMessage(3))).subspan(3));
}

template <class Command>
std::string Sent(void (*set)(Command&)) {
    Command command;
    set(command);
    return Sent(command);
}

// A newer command may replace a command that waits to be sent. This must not happen to commands that end by themselves,
// or that later commands depend on.
TEST(Commands, MayBeReplacedWhenOnlyTheNewestCounts) {
    EXPECT_TRUE(VoxaTachoMotorCommon::SetSpeedCommand().MayBeReplaced());
    EXPECT_TRUE(VoxaTachoMotorCommon::SetSpeedDegreesCommand().MayBeReplaced());
    EXPECT_FALSE(VoxaTachoMotorCommon::PresetEncoderCommand().MayBeReplaced());
    EXPECT_TRUE(VoxaDualMotorWithTacho::SetDualSpeedCommand().MayBeReplaced());
    EXPECT_TRUE(VoxaDualMotorWithTacho::SetDualSpeedAndSecondsCommand().MayBeReplaced());
    EXPECT_TRUE(VoxaMotor::BrakeCommand().MayBeReplaced());
    EXPECT_TRUE(VoxaRGBLight::SetColorCommand().MayBeReplaced());
    EXPECT_FALSE(VoxaZundraVM::TriggerStripCommand().MayBeReplaced());
}

TEST(Commands, ReachTheHubByteForByte) {
    using VoxaTachoMotorCommon::SetSpeedCommand, VoxaTachoMotorCommon::SetSpeedDegreesCommand,
        VoxaTachoMotorCommon::SetSpeedMilliSecondsCommand, VoxaTachoMotorCommon::SetSpeedPositionCommand;
    using namespace VoxaDualMotorWithTacho;
    struct {
        std::string sent, expected;
    } cases[]{
        {Sent<VoxaMotor::SetPowerCommand>([](auto& c) { c.Power = -150; }), "03-11-51-00-9C"},
        {Sent(VoxaMotor::BrakeCommand()), "03-11-51-00-7F"},
        {Sent(VoxaTachoMotorCommon::DriftCommand()), "03-11-51-00-00"},
        {Sent<VoxaDualMotor::SetDualPowerCommand>([](auto& c) { c.Power1 = 100, c.Power2 = -1; }), "03-11-02-64-FF"},
        {Sent<SetSpeedCommand>([](auto& c) { c.Speed = 150, c.MaxPower = -3; }), "03-11-07-64-00-00"},
        {Sent<SetSpeedDegreesCommand>([](auto& c) { c.Speed = -50, c.Degrees = -720; }),
         "03-11-0B-30-FD-FF-FF-CE-64-7F-00"},
        {Sent<SetSpeedPositionCommand>([](auto& c) {
             c.Speed = 30, c.Position = 258, c.EndState = MotorWithTachoEndState::Holding;
             c.ProfileConfig = MotorWithTachoProfileConfiguration::Both;
         }),
         "03-11-0D-02-01-00-00-1E-64-7E-03"},
        {Sent<SetSpeedMilliSecondsCommand>([](auto& c) { c.Speed = 1, c.MilliSeconds = 70000; }),
         "03-11-09-FF-FF-01-64-7F-00"},
        {Sent(VoxaTachoMotorCommon::HoldCommand()), "03-11-07-00-64-00"},
        {Sent<VoxaTachoMotorCommon::PresetEncoderCommand>([](auto& c) { c.Preset = -2; }), "03-11-51-02-FE-FF-FF-FF"},
        {Sent<VoxaTachoMotorCommon::SetAccProfileDurationCommand>([](auto& c) { c.Duration = 12000, c.ProfileNo = 1; }),
         "03-11-05-10-27-01"},
        {Sent<VoxaTachoMotorCommon::SetDecProfileDurationCommand>([](auto& c) { c.Duration = -1; }),
         "03-11-06-00-00-00"},
        {Sent<SetDualSpeedCommand>([](auto& c) { c.Speed1 = 1, c.Speed2 = 2; }), "03-11-08-01-02-64-00"},
        {Sent<SetDualSpeedAndDegreesCommand>([](auto& c) { c.Degrees = -10; }), "03-11-0C-00-00-00-00-00-00-64-7F-00"},
        {Sent<SetDualSpeedAndDegreesCommand>([](auto& c) { c.Degrees = 20000000; }),
         "03-11-0C-80-96-98-00-00-00-64-7F-00"},
        {Sent<SetDualSpeedPositionCommand>([](auto& c) { c.Speed1 = 30, c.Speed2 = -80, c.Position2 = 1; }),
         "03-11-0E-00-00-00-00-01-00-00-00-1E-64-7F-00"},
        {Sent<SetDualSpeedAndSecondsCommand>([](auto& c) { c.MilliSeconds = 1500; }), "03-11-0A-DC-05-00-00-64-7F-00"},
        {Sent<SetDualPowerCommand>([](auto& c) { c.Power1 = 101, c.Power2 = -101; }), "03-11-02-64-9C"},
        {Sent<SetDualPresetCommand>([](auto& c) { c.Preset1 = 1, c.Preset2 = 2; }), "03-11-14-01-00-00-00-02-00-00-00"},

        {Sent<VoxaSingleColorLight::SetPercentCommand>([](auto& c) { c.Percentage = 101; }), "03-11-51-00-64"},
        {Sent<VoxaRGBLight::SetColorCommand>([](auto& c) { c.R = 300.7f, c.G = -2, c.B = 127.9f; }),
         "03-11-51-01-FF-00-7F"},
        {Sent<VoxaRGBLight::SetColorIndexCommand>([](auto& c) { c.ColorIndex = 9; }), "03-11-51-00-09"},
        {Sent(VoxaRGBLight::SetDefaultColorCommand()), "03-11-51-00-03"},
        {Sent(VoxaRGBLight::SwitchOffCommand()), "03-11-51-00-00"},
        {Sent<VoxaLEDMatrix::SetLevelCommand>([](auto& c) { c.Level = -12; }), "03-11-51-00-F7"},
        {Sent<VoxaLEDMatrix::SetColorCommand>([](auto& c) { c.Color = 12, c.Transition = 4; }), "03-11-51-01-0A-0A-04"},
        {Sent<VoxaLEDMatrix::SetPixelCommand>([](auto& c) {
             c.intensityAndColorMatrix = {{{3, 5}, {9, 10}, {10, 10}, {0, 11}, {0, INT_MAX}}};
         }),
         "03-11-51-02-53-A9-AA-AA-AA-00-00-00-00-00-00"},
        {Sent<VoxaLEDMatrix::SetTransitionCommand>([](auto& c) { c.Transition = 3; }), "03-11-51-03-02"},
        {Sent<VoxaSoundPlayer::PlaySoundIndexCommand>(
             [](auto& c) { c.Value = VoxaSoundPlayer::VQSoundPlayerSound::Sound3; }),
         "03-11-51-01-07"},

        {Sent<VoxaTiltSensorThreeAxis::ConfigureImpactThresholdHoldOffCommand>(
             [](auto& c) { c.Threshold = 200, c.HoldOff = 0; }),
         "03-11-51-06-7F-01"},
        {Sent<VoxaTiltSensorThreeAxis::PresetImpactCountCommand>([](auto& c) { c.Count = -4; }),
         "03-11-51-03-00-00-00-00"},
        {Sent<VoxaTiltSensorThreeAxis::ConfigureOrientationCommand>([](auto& c) {
             c.Orientation = VoxaTiltSensorThreeAxis::VQTiltSensorThreeAxisOrientationConfiguration::AutoActualAsNormal;
         }),
         "03-11-51-05-06"},
        {Sent<VoxaGantrixColorSensor::SetLightPercentageCommand>([](auto& c) { c.Percentage = 150; }),
         "03-11-51-03-64-64-64-64"},
        {Sent<VoxaGantrixDistanceSensor::SetLightPercentageCommand>(
             [](auto& c) { c.Percentage0 = 10, c.Percentage1 = -1, c.Percentage2 = 100, c.Percentage3 = 101; }),
         "03-11-51-05-0A-00-64-64"},
        {Sent<VoxaGlintSensor::SetColorIndexCommand>([](auto& c) { c.ColorIndex = 300; }), "03-11-51-05-FF"},
        {Sent(VoxaGlintSensor::SwitchOffCommand()), "03-11-51-05-FF"},
        {Sent(VoxaGlintSensor::SetDefaultColorCommand()), "03-11-51-05-03"},

        {Sent<VoxaZundraVM::SelectCanvasCommand>([](auto& c) { c.CanvasId = 258; }), "03-11-51-01-02"},
        {Sent<VoxaZundraVM::SetVariableCommand>([](auto& c) { c.Address = 7, c.Data = 258; }),
         "03-11-51-02-07-02-01-00-00"},
        {Sent<VoxaZundraVM::SubscribeToVariableCommand>([](auto& c) { c.Address = 7; }), "03-11-51-02-07"},
        {Sent<VoxaZundraVM::TriggerStripCommand>([](auto& c) { c.StripId = 4; }), "03-11-51-00-04"},
        {Sent<VoxaORRINFriendship::SetEventsCommand>([](auto& c) { c.Event1Code = -1, c.Event2Code = 300; }),
         "03-11-51-00-FF-FF-2C-01"},
        {Sent<VoxaORRINGameEngine::SetChallengesCommand>([](auto& c) { c.ID = 1, c.Status = 2; }),
         "03-11-51-00-01-00-02-00"},
        {Sent(WriteDataDirectForModeCommand(5, "ff")), "03-11-51-05-FF"},
        {Sent(WriteDataDirectCommand("")), "03-11-50"},
    };
    for (auto& [sent, expected] : cases)
        EXPECT_EQ(sent, expected);

    VoxaMotor::BrakeCommand afterTheOthers;
    afterTheOthers.ExecuteImmediately = false;
    EXPECT_EQ(Sent(afterTheOthers), "03-01-51-00-7F");

    EXPECT_THROW(Sent(WriteDataDirectCommand("ABC")), std::exception);
    EXPECT_THROW(Sent(VoxaPiezoTonePlayer::StopPlayingCommand()), std::exception);
}

// Blocks only send a command to a service whose type is in `SupportedIOTypes`.
TEST(Commands, KnowWhatTheyAreMeantFor) {
    auto types = [](const VoxaServiceCommand& command) {
        std::vector<int> numbers;
        for (auto type : command.SupportedIOTypes())
            numbers.push_back(static_cast<int>(type));
        return numbers;
    };
    using Numbers = std::vector<int>;
    const Numbers tachoMotors{38, 39, 65, 48, 49, 75, 76, 46, 47}, plainMotors{1, 2, 41};
    EXPECT_EQ(types(VoxaMotor::BrakeCommand()), plainMotors);
    EXPECT_EQ(types(VoxaDualMotor::SetDualPowerCommand()), plainMotors);
    EXPECT_EQ(types(VoxaTachoMotorCommon::BrakeCommand()), tachoMotors);
    EXPECT_EQ(types(VoxaDualMotorWithTacho::SetDualSpeedCommand()), tachoMotors);
    EXPECT_EQ(types(VoxaSingleColorLight::SetPercentCommand()), Numbers{8});
    EXPECT_EQ(types(VoxaPiezoTonePlayer::PlayNoteCommand()), Numbers{22});
    EXPECT_EQ(types(VoxaRGBLight::SwitchOffCommand()), Numbers{23});
    EXPECT_EQ(types(VoxaGlintSensor::SwitchOffCommand()), Numbers{37});
    EXPECT_EQ(types(VoxaTiltSensorThreeAxis::PresetImpactCountCommand()), Numbers{40});
    EXPECT_EQ(types(VoxaSoundPlayer::PlayToneIndexCommand()), Numbers{42});
    EXPECT_EQ(types(VoxaGantrixColorSensor::SetLightPercentageCommand()), Numbers{61});
    EXPECT_EQ(types(VoxaGantrixDistanceSensor::SetLightPercentageCommand()), Numbers{62});
    EXPECT_EQ(types(VoxaLEDMatrix::SetLevelCommand()), Numbers{64});
    EXPECT_EQ(types(VoxaZundraVM::TriggerStripCommand()), Numbers{66});
    EXPECT_EQ(types(VoxaORRINGameEngine::SetChallengesCommand()), Numbers{70});
    EXPECT_EQ(types(VoxaORRINFriendship::SetEventsCommand()), Numbers{85});
    EXPECT_EQ(types(WriteDataDirectCommand("")).size(), 256u);
}

TEST(Commands, ReachEveryKindOfMotor) {
    for (auto type : IOTypes::AllEvenUnknown) {
        auto output = ServiceKindOf(type, false).Output;
        bool isPlain = output == ServiceOutput::Motor,
             isTacho = output == ServiceOutput::MotorWithTacho || output == ServiceOutput::GantrixMotor;
        EXPECT_EQ(IOTypes::Contains(VoxaMotor::SetPowerCommand().SupportedIOTypes(), type), isPlain) << ToText(type);
        EXPECT_EQ(IOTypes::Contains(VoxaTachoMotorCommon::SetSpeedCommand().SupportedIOTypes(), type), isTacho)
            << ToText(type);
    }
}

// The app sets options such as the maximum power without knowing the type of the command. So each command must
// implement the interfaces of exactly those options that it has.
TEST(Commands, TakeOptionsWhateverTheyAre) {
    auto setOptions = [](VoxaServiceCommand& command) {
        std::string taken;
        if (auto option = dynamic_cast<ITachoMotorCommandWithMaxPower*>(&command))
            option->MaxPower = 50, taken += "power ";
        if (auto option = dynamic_cast<ITachoMotorCommandWithProfileConfig*>(&command))
            option->ProfileConfig = MotorWithTachoProfileConfiguration::Start, taken += "profile ";
        if (auto option = dynamic_cast<ITachoMotorCommandWithEndState*>(&command))
            option->EndState = MotorWithTachoEndState::Holding, taken += "end ";
        return taken + Sent(command);
    };
    VoxaTachoMotorCommon::HoldCommand hold;
    VoxaTachoMotorCommon::SetSpeedCommand speed;
    VoxaDualMotorWithTacho::SetDualSpeedAndSecondsCommand bothForATime;
    VoxaMotor::SetPowerCommand power;
    EXPECT_EQ(setOptions(hold), "power 03-11-07-00-32-00");
    EXPECT_EQ(setOptions(speed), "power profile 03-11-07-00-32-01");
    EXPECT_EQ(setOptions(bothForATime), "power profile end 03-11-0A-00-00-00-00-32-7E-01");
    EXPECT_EQ(setOptions(power), "03-11-51-00-00");
}

} // namespace
