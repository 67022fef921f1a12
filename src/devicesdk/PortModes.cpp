#include "PortModes.h"

#include "engine/core/Numbers.h"

#include <algorithm>
#include <concepts>

namespace Voxa {

namespace {

std::vector<float> Convert(const VoxaModeInformation& mode, std::span<const float> rawValues, float min, float max) {
    std::vector<float> converted;
    float range = mode.MaxRaw - mode.MinRaw;
    if (range == 0)
        return converted;
    for (float raw : rawValues) {
        float value = (max - min) * (raw - mode.MinRaw) / range + min;
        // Limits the value to the range. If the range is inverted (min > max), the result is always one of its ends.
        converted.push_back(value < min ? min : value > max ? max : value);
    }
    return converted;
}

template <class Matches>
const VoxaModeInformation* FindMode(const VoxaAttachedIOModeInformation& information, Matches matches) {
    auto found = std::ranges::find_if(information.AttachedIOModeInformation, matches);
    return found == information.AttachedIOModeInformation.end() ? nullptr : &*found;
}

template <class Number>
std::string Join(const std::vector<Number>& numbers, std::string_view none = "") {
    std::string text;
    for (auto number : numbers) {
        text += text.empty() ? "" : ", ";
        if constexpr (std::integral<Number>)
            text += std::to_string(number);
        else
            text += Engine::ShortestText(number);
    }
    return text.empty() ? std::string(none) : text;
}

} // namespace

std::uint32_t VoxaModeInformation::ValueDataSetSize() const {
    constexpr std::uint32_t sizes[]{1, 2, 4, 4};
    auto type = static_cast<std::size_t>(ValueFormatDataSetType);
    return type < std::size(sizes) ? sizes[type] : 0;
}

std::vector<float> VoxaModeInformation::ConvertRawToPct(std::span<const float> rawValues) const {
    return Convert(*this, rawValues, MinPct, MaxPct);
}

std::vector<float> VoxaModeInformation::ConvertRawToSI(std::span<const float> rawValues) const {
    return Convert(*this, rawValues, MinSI, MaxSI);
}

const VoxaModeInformation* VoxaAttachedIOModeInformation::ModeInformationForName(std::string_view name) const {
    return FindMode(*this, [&](auto& mode) { return mode.Name == name; });
}

const VoxaModeInformation* VoxaAttachedIOModeInformation::ModeInformationForModeNumber(int number) const {
    return FindMode(*this, [&](auto& mode) { return mode.Number == number; });
}

std::string ToText(const VoxaModeInformation& mode) {
    using Engine::ShortestText;
    using std::to_string;
    return "[VoxaModeInformation: Name=" + mode.Name + ", Number=" + to_string(mode.Number) +
           ", Symbol=" + mode.Symbol + ", ValueDataLength=" + to_string(mode.ValueDataLength()) +
           ", ValueDataSetSize=" + to_string(mode.ValueDataSetSize()) + ", MinRaw=" + ShortestText(mode.MinRaw) +
           ", MaxRaw=" + ShortestText(mode.MaxRaw) + ", MinPct=" + ShortestText(mode.MinPct) +
           ", MaxPct=" + ShortestText(mode.MaxPct) + ", MinSI=" + ShortestText(mode.MinSI) +
           ", MaxSI=" + ShortestText(mode.MaxSI) +
           ", ValueFormatDataSetCount=" + to_string(mode.ValueFormatDataSetCount) +
           ", ValueFormatDataSetType=" + ToText(mode.ValueFormatDataSetType) +
           ", ValueFormatFigures=" + to_string(mode.ValueFormatFigures) +
           ", ValueDataSetSize=" + to_string(mode.ValueDataSetSize()) +
           ", ValueFormatDecimals=" + to_string(mode.ValueFormatDecimals) + "]";
}

std::string ToText(const VoxaAttachedIOModeInformation& information) {
    constexpr std::string_view none = "NotExist/Empty";
    return "[VoxaAttachedIOModeInformation: InputModes=" + Join(information.InputModes, none) +
           ", OutputModes=" + Join(information.OutputModes, none) +
           ", ModeCount=" + std::to_string(information.ModeCount) + "]";
}

std::string ToText(const VoxaValue& value) {
    return "[VoxaValue: Mode:" + std::to_string(value.Mode) + ", ModeName=" + value.ModeName +
           ", RawValues=" + Join(value.RawValues) + ", PctValues=" + Join(value.PctValues) +
           ", SIValues=" + Join(value.SIValues) + "]";
}

std::string ToText(const VoxaInputFormat& format) {
    return "[VoxaInputFormat: Revision=, PortID=" + std::to_string(format.PortID) +
           ", TypeNumber=" + std::to_string(static_cast<int>(format.Type)) + ", Type=" + ToText(format.Type) +
           ", Mode=" + std::to_string(format.Mode) + ", DeltaInterval=" + std::to_string(format.DeltaInterval) +
           ", Unit=" + ToText(format.Unit) +
           ", NotificationsEnabled=" + (format.NotificationsEnabled ? "True" : "False") + "]";
}

std::string ToText(const VoxaInputFormatCombined& format) {
    return "[VoxaInputFormatCombined: CombinationIndex=" + std::to_string(format.CombinationIndex) +
           ", PortID=" + std::to_string(format.PortID) +
           ", MultiUpdateEnabled=" + (format.MultiUpdateEnabled ? "True" : "False") +
           ", ModeDataSetCombinations=" + Join(format.ModeDataSetCombinations) + "]";
}

} // namespace Voxa
