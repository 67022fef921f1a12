#pragma once

#include "IOType.h"
#include "VoxaRevision.h"

#include <cstdint>
#include <string>

// Data that hubs report about themselves and about what is attached to them, and the version of this SDK.
namespace Voxa {

struct VoxaConnectInfo {
    static constexpr int FIRST_INTERNAL_PORT_ID = 50;

    int PortID = 0;
    VoxaRevision HardwareRevision{}, SoftwareRevision{};
    IOType Type = IOType::VQIOTypeGeneric;
    bool VirtualConnection = false; // this port stands for two others, `PortID1` and `PortID2`
    int PortID1 = 0, PortID2 = 0;

    bool IsInternal() const { return PortID >= FIRST_INTERNAL_PORT_ID; }
};

// The manufacturer data that a hub advertises. The first three members are always 0, because the Bluetooth adapter does
// not pass them on.
struct VoxaManufacturerData {
    int Length = 0;
    std::uint8_t DataTypeName = 0;
    std::uint16_t Identifier = 0;
    std::uint8_t ButtonState = 0, SystemTypeAndDeviceNumber = 0, Capabilities = 0, LastNetwork = 0, Status = 0,
                 Option = 0;

    friend bool operator==(const VoxaManufacturerData&, const VoxaManufacturerData&) = default;
};

std::string ToText(const VoxaManufacturerData& data);

// A hub's properties, empty until it has reported them.
struct VoxaDeviceInfo {
    VoxaRevision FirmwareRevision, HardwareRevision, SoftwareRevision;
    std::string ManufacturerName, RadioFirmwareVersion;

    friend bool operator==(const VoxaDeviceInfo&, const VoxaDeviceInfo&) = default;
};

std::string ToText(const VoxaDeviceInfo& info);

// The version of this SDK, and the firmware versions that it was tested with.
struct VoxaDeviceSDKVersionInfo {
    std::string Version = "-1", BuildNumber = "-1", Commit = "xxxxxx", V2FirmwareVersion = "1.0.09.0000",
                V3FirmwareVersion = "1.0.00.0032";
};

std::string ToText(const VoxaDeviceSDKVersionInfo& info);

} // namespace Voxa
