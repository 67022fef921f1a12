#pragma once

#include "VoxaServiceCommand.h"
#include "engine/core/Vectors.h"

#include <array>

// Commands for lights, the LED matrix and sounds.
namespace Voxa {

namespace VoxaSingleColorLight {

struct SetPercentCommand : VoxaServiceCommand {
    int Percentage = 0;
    IOTypes::List SupportedIOTypes() const override { return Only<IOType::VQIOTypeLight>; }
    bool MayBeReplaced() const override { return true; }
    CommandPayload MakeCommandPayload() const override;
};

} // namespace VoxaSingleColorLight

namespace VoxaRGBLight {

// The color that the light shows for each color index.
inline constexpr Engine::Color32 DefaultColorSet[]{
    {0, 0, 0},   {255, 10, 18}, {145, 0, 130}, {0, 0, 255}, {70, 155, 140}, {0, 255, 60},
    {0, 200, 5}, {255, 55, 0},  {255, 20, 0},  {255, 0, 0}, {255, 110, 60},
};

inline int DefaultColorIndex = 3;

struct RGBLightCommand : VoxaServiceCommand {
    IOTypes::List SupportedIOTypes() const override { return IOTypes::RGBLights; }
    bool MayBeReplaced() const override { return true; }
};
struct SetColorCommand : RGBLightCommand {
    float R = 0, G = 0, B = 0; // 0 to 255
    CommandPayload MakeCommandPayload() const override;
};
struct SetColorIndexCommand : RGBLightCommand {
    int ColorIndex = 0;
    CommandPayload MakeCommandPayload() const override;
};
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
struct SetColorCommand : LEDMatrixCommand {
    int Color = 0, Transition = 0;
    bool MayBeReplaced() const override { return true; }
    CommandPayload MakeCommandPayload() const override;
};
struct SetPixelCommand : LEDMatrixCommand {
    std::array<PixelConfiguration, 9> intensityAndColorMatrix;
    CommandPayload MakeCommandPayload() const override;
};
struct SetTransitionCommand : LEDMatrixCommand {
    int Transition = 0;
    CommandPayload MakeCommandPayload() const override;
};

} // namespace VoxaLEDMatrix

namespace VoxaSoundPlayer {

enum class VQSoundPlayerTone : std::uint8_t { Stop = 0, Low = 3, Medium = 9, High = 10 };
enum class VQSoundPlayerSound : std::uint8_t { Stop = 0, Sound1 = 3, Sound2 = 5, Sound3 = 7, Sound4 = 9, Sound5 = 10 };

struct SoundPlayerCommand : VoxaServiceCommand {
    IOTypes::List SupportedIOTypes() const override { return Only<IOType::VQIOTypeSoundPlayer>; }
};
struct PlayToneIndexCommand : SoundPlayerCommand {
    VQSoundPlayerTone Value{};
    CommandPayload MakeCommandPayload() const override;
};
struct PlaySoundIndexCommand : SoundPlayerCommand {
    VQSoundPlayerSound Value{};
    CommandPayload MakeCommandPayload() const override;
};

} // namespace VoxaSoundPlayer

// Commands for piezo tone players. This version of the SDK does not support them, so `MakeCommandPayload` throws an
// exception.
namespace VoxaPiezoTonePlayer {

enum class VQPiezoTonePlayerNote {
    VQPiezoTonePlayerNoteC = 1,
    VQPiezoTonePlayerNoteCis,
    VQPiezoTonePlayerNoteD,
    VQPiezoTonePlayerNoteDis,
    VQPiezoTonePlayerNoteE,
    VQPiezoTonePlayerNoteF,
    VQPiezoTonePlayerNoteFis,
    VQPiezoTonePlayerNoteG,
    VQPiezoTonePlayerNoteGis,
    VQPiezoTonePlayerNoteA,
    VQPiezoTonePlayerNoteAis,
    VQPiezoTonePlayerNoteB
};

struct PiezoTonePlayerCommand : VoxaServiceCommand {
    IOTypes::List SupportedIOTypes() const override { return Only<IOType::VQIOTypePiezoTone>; }
    CommandPayload MakeCommandPayload() const override;
};
struct PlayNoteCommand : PiezoTonePlayerCommand {
    VQPiezoTonePlayerNote Note{};
    int Octave = 0, Milliseconds = 0;
};
struct PlayFrequencyCommand : PiezoTonePlayerCommand {
    int Frequency = 0, Milliseconds = 0;
};
struct StopPlayingCommand : PiezoTonePlayerCommand {};

} // namespace VoxaPiezoTonePlayer

} // namespace Voxa
