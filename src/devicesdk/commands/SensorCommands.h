#pragma once

#include "VoxaServiceCommand.h"

#include <array>

namespace Voxa {

namespace VoxaTiltSensorThreeAxis {

// Which side of the hub counts as up.
enum class VQTiltSensorThreeAxisOrientationConfiguration : std::uint8_t {
    Normal,
    Forward,
    Backward,
    Left,
    Right,
    UpsideDown,
    AutoActualAsNormal
};

struct TiltSensorThreeAxisCommand : VoxaServiceCommand {
    IOTypes::List SupportedIOTypes() const override { return Only<IOType::VQIOTypeInternalTiltSensorThreeAxis>; }
};
struct PresetImpactCountCommand : TiltSensorThreeAxisCommand {
    int Count = 0;
    CommandPayload MakeCommandPayload() const override;
};
struct ConfigureImpactThresholdHoldOffCommand : TiltSensorThreeAxisCommand {
    int Threshold = 0, HoldOff = 0;
    CommandPayload MakeCommandPayload() const override;
};
struct ConfigureOrientationCommand : TiltSensorThreeAxisCommand {
    VQTiltSensorThreeAxisOrientationConfiguration Orientation{};
    CommandPayload MakeCommandPayload() const override;
};

} // namespace VoxaTiltSensorThreeAxis

// Commands for the light of the Glint sensor.
namespace VoxaGlintSensor {

struct GlintSensorCommand : VoxaServiceCommand {
    IOTypes::List SupportedIOTypes() const override { return Only<IOType::VQIOTypeGlintSensor>; }
    bool MayBeReplaced() const override { return true; }
};
struct SetColorIndexCommand : GlintSensorCommand {
    int ColorIndex = 0;
    CommandPayload MakeCommandPayload() const override;
};
struct SetDefaultColorCommand : GlintSensorCommand {
    CommandPayload MakeCommandPayload() const override;
};
struct SwitchOffCommand : GlintSensorCommand {
    CommandPayload MakeCommandPayload() const override;
};

} // namespace VoxaGlintSensor

namespace VoxaGantrixColorSensor {

struct SetLightPercentageCommand : VoxaServiceCommand {
    int Percentage = 0;
    IOTypes::List SupportedIOTypes() const override { return Only<IOType::VQIOTypeGantrixColorSensor>; }
    CommandPayload MakeCommandPayload() const override;
};

} // namespace VoxaGantrixColorSensor

namespace VoxaGantrixDistanceSensor {

struct SetLightPercentageCommand : VoxaServiceCommand {
    int Percentage0 = 0, Percentage1 = 0, Percentage2 = 0, Percentage3 = 0;
    IOTypes::List SupportedIOTypes() const override { return Only<IOType::VQIOTypeGantrixDistanceSensor>; }
    bool MayBeReplaced() const override { return true; }
    CommandPayload MakeCommandPayload() const override;
};

} // namespace VoxaGantrixDistanceSensor

} // namespace Voxa
