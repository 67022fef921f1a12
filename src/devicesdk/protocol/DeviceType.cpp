#include "DeviceType.h"

#include "engine/core/Text.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

namespace Voxa {

namespace {

constexpr std::pair<std::string_view, DeviceType> knownDevices[] = {
    {"Hub32", DeviceType::Hub32},   {"Hub33", DeviceType::Hub33},   {"Hub64", DeviceType::Hub64},
    {"Hub65", DeviceType::Hub65},   {"Hub66", DeviceType::Hub66},   {"Hub67", DeviceType::Hub67},
    {"Hub68", DeviceType::Hub68},   {"Hub69", DeviceType::Hub69},   {"Hub128", DeviceType::Hub128},
    {"Hub131", DeviceType::Hub131}, {"Hub132", DeviceType::Hub132},
};

constexpr DeviceType oadTypes[] = {DeviceType::Hub67, DeviceType::Hub68, DeviceType::Hub69, DeviceType::Hub132};

[[noreturn]] void FailForUnknown(const std::string& what) {
    throw std::invalid_argument("Unkown device " + what + ", add it in DeviceTypeExtensions");
}

} // namespace

constinit const DeviceTypeGroup DeviceTypeGroup::OAD{oadTypes};

bool DeviceTypeGroup::Contains(const DeviceType& type) const {
    return std::find(DeviceTypes.begin(), DeviceTypes.end(), type) != DeviceTypes.end();
}

std::string ToText(const DeviceType& type) {
    return "DeviceType info: DeviceSystemType: " + ToText(type.SystemType) +
           " SystemDeviceNumber: " + std::to_string(type.SystemDeviceNumber);
}

DeviceType DeviceTypeFromString(std::string_view deviceName) {
    for (auto& [name, type] : knownDevices)
        if (Engine::ToLowerAscii(name) == Engine::ToLowerAscii(deviceName))
            return type;
    FailForUnknown(std::string(deviceName));
}

std::string StringFromDeviceType(const DeviceType& type) {
    for (auto& [name, known] : knownDevices)
        if (known == type)
            return std::string(name);
    FailForUnknown(ToText(type));
}

} // namespace Voxa
