#include "MockVoxaValues.h"

#include "devicesdk/ModeNumbers.h"

namespace Programming {

namespace {

using enum Voxa::IOType;

struct ModeInfo {
    Voxa::IOType Type;
    int Mode;
    const char* Name;
    int Min, Max; // `Max` is exclusive
    std::size_t DataSets = 1;
};

constexpr ModeInfo defaultModeInfo{VQIOTypeGeneric, 0, "mock-default", 0, 100};

constexpr ModeInfo modeInfos[]{
    {VQIOTypeMotorWithTacho, 0, "power", 0, 100},
    {VQIOTypeMotorWithTacho, 1, "speed", -100, 100},
    {VQIOTypeMotorWithTacho, 2, "position", -9999, 9999},
    {VQIOTypeMotor, 0, "speed", 0, 100},
    {VQIOTypeMotor, 1, "speed", -100, 100},
    {VQIOTypeMotor, 2, "position", 0, 360},
    {VQIOTypeInternalMotorWithTacho, 0, "power", 0, 100},
    {VQIOTypeInternalMotorWithTacho, 1, "speed", -100, 100},
    {VQIOTypeInternalMotorWithTacho, 2, "position", 0, 360},
    {VQIOTypeInternalTiltSensorThreeAxis, 0, "angle", -90, 90, 2},
    {VQIOTypeInternalTiltSensorThreeAxis, 1, "tilt", 0, 360},
    {VQIOTypeInternalTiltSensorThreeAxis, 2, "orientation", 0, 360},
    {VQIOTypeInternalTiltSensorThreeAxis, 3, "impact", 0, 100},
    {VQIOTypeTiltSensor, 0, "angle", -90, 90, 2},
    {VQIOTypeTiltSensor, 1, "tilt", 0, 10},
    {VQIOTypeTiltSensor, 2, "crash", 0, 100},
    {VQIOTypeGlintSensor, Voxa::VQGlintSensorMode::Spec1, "special", 0, 10, 2},
    {VQIOTypeMotionSensor, 0, "detect", 0, 10},
};

} // namespace

const Voxa::VoxaValue& MockVoxaValues::Draw(Voxa::IOType type, int mode) {
    auto info = &defaultModeInfo;
    for (auto& known : modeInfos)
        if (known.Type == type && known.Mode == mode)
            info = &known;
    value = {};
    value.Mode = mode;
    value.ModeName = info->Name;
    for (std::size_t i = 0; i < info->DataSets; ++i) {
        auto raw = static_cast<float>(std::uniform_int_distribution(info->Min, info->Max - 1)(random));
        value.RawValues.push_back(raw);
        value.SIValues.push_back(raw);
        value.PctValues.push_back(raw / static_cast<float>(info->Max) * 100);
        value.RawData.push_back(static_cast<std::uint8_t>(random()));
    }
    return value;
}

} // namespace Programming
