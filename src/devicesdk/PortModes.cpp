#include "PortModes.h"

#include <algorithm>

namespace Voxa {

namespace {

std::vector<float> Convert(const VoxaModeInformation& mode, std::span<const float> rawValues, float min, float max) {
    std::vector<float> converted;
    float range = mode.MaxRaw - mode.MinRaw;
    if (range == 0)
        return converted;
    for (float raw : rawValues) {
        float value = (max - min) * (raw - mode.MinRaw) / range + min;
        // An inverted range leaves nothing between its ends.
        converted.push_back(value < min ? min : value > max ? max : value);
    }
    return converted;
}

template <class Matches>
const VoxaModeInformation* FindMode(const VoxaAttachedIOModeInformation& information, Matches matches) {
    auto found = std::ranges::find_if(information.AttachedIOModeInformation, matches);
    return found == information.AttachedIOModeInformation.end() ? nullptr : &*found;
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

std::string ToText(const VoxaInputFormat& format) {
    return "[VoxaInputFormat: Revision=, PortID=" + std::to_string(format.PortID) +
           ", TypeNumber=" + std::to_string(static_cast<int>(format.Type)) + ", Type=" + ToText(format.Type) +
           ", Mode=" + std::to_string(format.Mode) + ", DeltaInterval=" + std::to_string(format.DeltaInterval) +
           ", Unit=" + ToText(format.Unit) +
           ", NotificationsEnabled=" + (format.NotificationsEnabled ? "True" : "False") + "]";
}

} // namespace Voxa
