#pragma once

#include "engine/core/EnumText.h"

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>

namespace Voxa {

using Engine::ToText;

enum class DeviceSystemType {
    Unknown = -1,
    MiscVoxa,
    VoxaPebbix,
    VoxaSystem1,
    VoxaSystem2,
    VoxaGantrix1,
    VoxaGantrix2,
    VoxaThirdParty1,
    VoxaThirdParty2
};

// A type of hub. The known types are named after the byte that they advertise: 32 × system type + device number.
struct DeviceType {
    DeviceSystemType SystemType = DeviceSystemType::Unknown;
    int SystemDeviceNumber = -1;

    static const DeviceType Hub32, Hub33, Hub64, Hub65, Hub66, Hub67, Hub68, Hub69, Hub128, Hub131, Hub132;

    static constexpr DeviceType FromAdvertisedByte(std::uint8_t byte) {
        return {static_cast<DeviceSystemType>(byte >> 5), byte & 0x1F};
    }

    friend constexpr bool operator==(const DeviceType&, const DeviceType&) = default;
};

inline constexpr DeviceType DeviceType::Hub32 = FromAdvertisedByte(32);
inline constexpr DeviceType DeviceType::Hub33 = FromAdvertisedByte(33);
inline constexpr DeviceType DeviceType::Hub64 = FromAdvertisedByte(64);
inline constexpr DeviceType DeviceType::Hub65 = FromAdvertisedByte(65);
inline constexpr DeviceType DeviceType::Hub66 = FromAdvertisedByte(66);
inline constexpr DeviceType DeviceType::Hub67 = FromAdvertisedByte(67);
inline constexpr DeviceType DeviceType::Hub68 = FromAdvertisedByte(68);
inline constexpr DeviceType DeviceType::Hub69 = FromAdvertisedByte(69);
inline constexpr DeviceType DeviceType::Hub128 = FromAdvertisedByte(128);
inline constexpr DeviceType DeviceType::Hub131 = FromAdvertisedByte(131);
inline constexpr DeviceType DeviceType::Hub132 = FromAdvertisedByte(132);

std::string ToText(const DeviceType& type);

// These functions convert between a type of hub and its name, such as "Hub65". `DeviceTypeFromString` ignores case.
// Both functions throw an exception if the type is unknown.
DeviceType DeviceTypeFromString(std::string_view deviceName);
std::string StringFromDeviceType(const DeviceType& type);

// How many packets may be sent without acknowledgement in each time window.
struct NoAckParameters {
    int PacketsPerWindow, WindowLengthMs;

    friend bool operator==(const NoAckParameters&, const NoAckParameters&) = default;
};

struct DeviceTypeGroup {
    std::span<const DeviceType> DeviceTypes;

    bool Contains(const DeviceType& type) const;

    // Hubs that receive firmware by over-the-air download, a protocol of their chip vendor.
    static const DeviceTypeGroup OAD;

    static constexpr NoAckParameters RegularParameters{1, 50}, AssetTransferParameters{100, 0};
};

} // namespace Voxa

template <>
struct std::hash<Voxa::DeviceType> {
    std::size_t operator()(const Voxa::DeviceType& type) const noexcept {
        return static_cast<std::uint32_t>(type.SystemType) + 23u * static_cast<std::uint32_t>(type.SystemDeviceNumber) +
               8993u;
    }
};
