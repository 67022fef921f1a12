#include "SensorCommands.h"

namespace Voxa {

namespace VoxaTiltSensorThreeAxis {

constexpr std::uint8_t IMPACT_PRESET_MODE = 3, CONFIG_ORIENTATION_MODE = 5, CONFIG_IMPACT_MODE = 6;

CommandPayload PresetImpactCountCommand::MakeCommandPayload() const {
    return WriteMode(IMPACT_PRESET_MODE, std::max(Count, 0));
}
CommandPayload ConfigureImpactThresholdHoldOffCommand::MakeCommandPayload() const {
    return WriteMode(CONFIG_IMPACT_MODE, Limit(Threshold, 0, 127), Limit(HoldOff, 1, 127));
}
CommandPayload ConfigureOrientationCommand::MakeCommandPayload() const {
    return WriteMode(CONFIG_ORIENTATION_MODE, Orientation);
}

} // namespace VoxaTiltSensorThreeAxis

namespace VoxaGlintSensor {

constexpr std::uint8_t ColorIndexOut = 5, DefaultColor = 3, Off = 255;

CommandPayload SetColorIndexCommand::MakeCommandPayload() const {
    return WriteMode(ColorIndexOut, Limit(ColorIndex, 0, 255));
}
CommandPayload SetDefaultColorCommand::MakeCommandPayload() const {
    return WriteMode(ColorIndexOut, DefaultColor);
}
CommandPayload SwitchOffCommand::MakeCommandPayload() const {
    return WriteMode(ColorIndexOut, Off);
}

} // namespace VoxaGlintSensor

namespace VoxaGantrixColorSensor {

constexpr std::uint8_t MODE_DIRECT_PERCENT = 3;

CommandPayload SetLightPercentageCommand::MakeCommandPayload() const {
    auto each = EncodePower(Percentage);
    return WriteMode(MODE_DIRECT_PERCENT, each, each, each, each);
}

} // namespace VoxaGantrixColorSensor

namespace VoxaGantrixDistanceSensor {

constexpr std::uint8_t MODE_DIRECT_PERCENT = 5;

CommandPayload SetLightPercentageCommand::MakeCommandPayload() const {
    return WriteMode(MODE_DIRECT_PERCENT, EncodePower(Percentage0), EncodePower(Percentage1), EncodePower(Percentage2),
                     EncodePower(Percentage3));
}

} // namespace VoxaGantrixDistanceSensor

} // namespace Voxa
