#include "OutputCommands.h"

#include "engine/core/Numbers.h"

#include <stdexcept>

namespace Voxa {

CommandPayload VoxaSingleColorLight::SetPercentCommand::MakeCommandPayload() const {
    return WriteMode(0, EncodePower(Percentage));
}

namespace VoxaRGBLight {

constexpr std::uint8_t MODE_DIRECT_COLOR_INDEX = 0, MODE_DIRECT_COLOR_RGB = 1, Off = 0;

CommandPayload SetColorCommand::MakeCommandPayload() const {
    using Engine::Truncate;
    return WriteMode(MODE_DIRECT_COLOR_RGB, Truncate<std::uint8_t>(R), Truncate<std::uint8_t>(G),
                     Truncate<std::uint8_t>(B));
}
CommandPayload SetColorIndexCommand::MakeCommandPayload() const {
    return WriteMode(MODE_DIRECT_COLOR_INDEX, Limit(ColorIndex, 0, 255));
}
CommandPayload SetDefaultColorCommand::MakeCommandPayload() const {
    return WriteMode(MODE_DIRECT_COLOR_INDEX, Limit(DefaultColorIndex, 0, 255));
}
CommandPayload SwitchOffCommand::MakeCommandPayload() const {
    return WriteMode(MODE_DIRECT_COLOR_INDEX, Off);
}

} // namespace VoxaRGBLight

namespace VoxaLEDMatrix {

constexpr std::uint8_t MODE_DIRECT_LEVEL = 0, MODE_DIRECT_COLOR = 1, MODE_DIRECT_PIXEL = 2, MODE_DIRECT_TRANSITION = 3;
constexpr int BrightestPixel = 0xAA;

CommandPayload SetLevelCommand::MakeCommandPayload() const {
    return WriteMode(MODE_DIRECT_LEVEL, Limit(Level, -9, 9));
}
CommandPayload SetColorCommand::MakeCommandPayload() const {
    auto color = Limit(Color, 0, 10);
    return WriteMode(MODE_DIRECT_COLOR, color, color, Limit(Transition, 0, 10));
}
CommandPayload SetPixelCommand::MakeCommandPayload() const {
    auto payload = WriteMode(MODE_DIRECT_PIXEL);
    for (auto& [color, intensity] : intensityAndColorMatrix) {
        // The values may be out of range. Their sum could overflow an `int`, which is undefined behaviour, so it is
        // calculated as `unsigned`.
        auto both = static_cast<unsigned>(color) + 16 * static_cast<unsigned>(intensity);
        payload.parameterPayload.Append(Limit(static_cast<std::uint8_t>(both), 0, BrightestPixel));
    }
    payload.parameterPayload.Append(std::uint16_t{0});
    return payload;
}
CommandPayload SetTransitionCommand::MakeCommandPayload() const {
    return WriteMode(MODE_DIRECT_TRANSITION, Limit(Transition, 0, 2));
}

} // namespace VoxaLEDMatrix

namespace VoxaSoundPlayer {

constexpr std::uint8_t ToneMode = 0, SoundMode = 1;

CommandPayload PlayToneIndexCommand::MakeCommandPayload() const {
    return WriteMode(ToneMode, Value);
}
CommandPayload PlaySoundIndexCommand::MakeCommandPayload() const {
    return WriteMode(SoundMode, Value);
}

} // namespace VoxaSoundPlayer

CommandPayload VoxaPiezoTonePlayer::PiezoTonePlayerCommand::MakeCommandPayload() const {
    throw std::logic_error("Piezo commands are not supported in V.3.x of the Voxa BLE SDK");
}

} // namespace Voxa
