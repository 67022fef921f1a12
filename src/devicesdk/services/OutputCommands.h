/*
 * Holds the values for commands to lights, the LED matrix and the sound player. Each family has a
 * small base that overrides `SupportedIOTypes` once, and each command adds its fields and its own
 * `MakeCommandPayload`. A caller fills in the fields and hands the command to a service's
 * `SendCommand`.
 */
#pragma once

#include "VoxaServiceCommand.h"

#include <array>

// Lights, the LED matrix and what a hub can sound like.
namespace Voxa {

namespace VoxaSingleColorLight {

struct SetPercentCommand : VoxaServiceCommand {
    int Percentage = 0;
    IOTypes::List SupportedIOTypes() const override { return Only<IOType::VQIOTypeLight>; }
    CommandPayload MakeCommandPayload() const override;
};

} // namespace VoxaSingleColorLight

namespace VoxaRGBLight {

// The colour that `SetDefaultColorCommand` gives to every light.
inline int DefaultColorIndex = 3;

struct RGBLightCommand : VoxaServiceCommand {
    IOTypes::List SupportedIOTypes() const override { return IOTypes::RGBLights; }
};
struct SetColorCommand : RGBLightCommand {
    float R = 0, G = 0, B = 0; // up to 255
    CommandPayload MakeCommandPayload() const override;
};
struct SetColorIndexCommand : RGBLightCommand {
    int ColorIndex = 0;
    CommandPayload MakeCommandPayload() const override;
};
// Has no field, because the colour is not chosen per command. `DefaultColorIndex` is a writable
// inline variable, so all source files share one instance of it.
struct SetDefaultColorCommand : RGBLightCommand {
    CommandPayload MakeCommandPayload() const override;
};
struct SwitchOffCommand : RGBLightCommand {
    CommandPayload MakeCommandPayload() const override;
};

} // namespace VoxaRGBLight

namespace VoxaLEDMatrix {

struct PixelConfiguration {
    int Color = 0, Intensity = 0;
};

struct LEDMatrixCommand : VoxaServiceCommand {
    IOTypes::List SupportedIOTypes() const override { return IOTypes::LEDMatrices; }
};
struct SetLevelCommand : LEDMatrixCommand {
    int Level = 0; // -9 to 9
    CommandPayload MakeCommandPayload() const override;
};
// Unrelated to the command of the same name for RGB lights, which takes three floats. Only the
// namespace tells them apart.
struct SetColorCommand : LEDMatrixCommand {
    int Color = 0, Transition = 0;
    CommandPayload MakeCommandPayload() const override;
};
struct SetPixelCommand : LEDMatrixCommand {
    // Pixels that are not assigned keep colour 0 and intensity 0 from the initializers of
    // `PixelConfiguration`.
    std::array<PixelConfiguration, 9> intensityAndColorMatrix;
    CommandPayload MakeCommandPayload() const override;
};
struct SetTransitionCommand : LEDMatrixCommand {
    int Transition = 0;
    CommandPayload MakeCommandPayload() const override;
};

} // namespace VoxaLEDMatrix

namespace VoxaSoundPlayer {

// The values have gaps, so adding 1 to `Low` (3) gives 4, which is no tone. Use the named values
// only.
enum class VQSoundPlayerTone : std::uint8_t { Stop = 0, Low = 3, Medium = 9, High = 10 };
enum class VQSoundPlayerSound : std::uint8_t { Stop = 0, Sound1 = 3, Sound2 = 5, Sound3 = 7, Sound4 = 9, Sound5 = 10 };

struct SoundPlayerCommand : VoxaServiceCommand {
    IOTypes::List SupportedIOTypes() const override { return Only<IOType::VQIOTypeSoundPlayer>; }
};
struct PlayToneIndexCommand : SoundPlayerCommand {
    // Empty braces give the value 0, which is `Stop`. The same holds for the sound below.
    VQSoundPlayerTone Value{};
    CommandPayload MakeCommandPayload() const override;
};
struct PlaySoundIndexCommand : SoundPlayerCommand {
    VQSoundPlayerSound Value{};
    CommandPayload MakeCommandPayload() const override;
};

} // namespace VoxaSoundPlayer

} // namespace Voxa
