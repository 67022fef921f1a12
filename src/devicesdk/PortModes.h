#pragma once

#include "devicesdk/protocol/IOType.h"

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Everything that is attached to a port has modes, such as color or distance. These types describe the modes and the
// formats in which a hub reports their values.
namespace Voxa {

enum class VoxaModeInformationValueFormatType {
    VQModeInformationValueFormatType8BIT,
    VQModeInformationValueFormatType16BIT,
    VQModeInformationValueFormatType32BIT,
    VQModeInformationValueFormatTypeFloat
};

struct VoxaModeInformation {
    std::string Name{};
    int Number = 0;
    std::string Symbol{};
    float MinRaw = 0, MaxRaw = 0, MinPct = 0, MaxPct = 0, MinSI = 0, MaxSI = 0;
    std::uint32_t ValueFormatDataSetCount = 0;
    VoxaModeInformationValueFormatType ValueFormatDataSetType{};
    std::uint32_t ValueFormatFigures = 0, ValueFormatDecimals = 0;

    // A value consists of one or more numbers, which are called data sets. A color, for example, has one each for red,
    // green and blue. These functions return the size of one data set, and of a whole value, in bytes.
    std::uint32_t ValueDataSetSize() const;
    std::uint32_t ValueDataLength() const { return ValueFormatDataSetCount * ValueDataSetSize(); }

    // Convert raw values to percent or SI units, in the range that the hub has reported for the mode. The result is
    // empty if the raw range is empty.
    std::vector<float> ConvertRawToPct(std::span<const float> rawValues) const;
    std::vector<float> ConvertRawToSI(std::span<const float> rawValues) const;
};

std::string ToText(const VoxaModeInformation& mode);

struct VoxaAttachedIOModeInformation {
    int ModeCount = 0;
    std::vector<int> InputModes{}, OutputModes{};
    std::vector<std::vector<int>> AllowedModeCombinations{};
    // The same combinations as bit masks, in which bit n stands for mode n.
    std::vector<std::uint32_t> AllowedModeCombinationMasks{};
    std::vector<VoxaModeInformation> AttachedIOModeInformation{};

    const VoxaModeInformation* ModeInformationForName(std::string_view name) const;
    const VoxaModeInformation* ModeInformationForModeNumber(int number) const;
};

std::string ToText(const VoxaAttachedIOModeInformation& information);

// One reading of one mode. A mode with an empty raw range has no percent and SI values.
struct VoxaValue {
    int Mode = 0;
    std::string ModeName;
    std::vector<float> RawValues, PctValues, SIValues;
    std::vector<std::uint8_t> RawData;
};

std::string ToText(const VoxaValue& value);

enum class InputFormatUnit {
    VQInputFormatUnitRaw,
    VQInputFormatUnitPercentage,
    VQInputFormatUnitSI,
    VQInputFormatUnitUnknown
};

// With this format, a port reports the value of one mode. If notifications are enabled, it does so whenever the value
// has changed by the delta interval.
struct VoxaInputFormat {
    int PortID = 0;
    IOType Type = IOType::VQIOTypeGeneric;
    int Mode = 0, DeltaInterval = 1;
    InputFormatUnit Unit = InputFormatUnit::VQInputFormatUnitSI;
    bool NotificationsEnabled = true;
};

std::string ToText(const VoxaInputFormat& format);

struct ModeDataSet {
    std::uint8_t mode = 0, dataSet = 0;

    friend bool operator==(const ModeDataSet&, const ModeDataSet&) = default;
};

// With this format, a port reports the values of several modes in one message, which contains the data sets in the
// order of `ModeDataSets`.
struct VoxaInputFormatCombined {
    int PortID = 0, CombinationIndex = 0;
    bool MultiUpdateEnabled = false;
    std::vector<int> ModeDataSetCombinations;
    std::vector<ModeDataSet> ModeDataSets;
};

std::string ToText(const VoxaInputFormatCombined& format);

} // namespace Voxa
