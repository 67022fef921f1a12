#include "HubRecords.h"

namespace Voxa {

std::string ToText(const VoxaManufacturerData& data) {
    return "[VoxaDeviceInfo: Length=" + std::to_string(data.Length) +
           ", Data Type Name=" + std::to_string(data.DataTypeName) + ", Identifier=" + std::to_string(data.Identifier) +
           ", Button State=" + std::to_string(data.ButtonState) +
           ", SystemType And DeviceNumber=" + std::to_string(data.SystemTypeAndDeviceNumber) +
           ", Capabilities=" + std::to_string(data.Capabilities) +
           ", Last Network=" + std::to_string(data.LastNetwork) + ", Status=" + std::to_string(data.Status) +
           ", Option=" + std::to_string(data.Option) + "]";
}

std::string ToText(const VoxaDeviceInfo& info) {
    return "[VoxaDeviceInfo: FW=" + ToText(info.FirmwareRevision) + ", HW=" + ToText(info.HardwareRevision) +
           ", SW=" + ToText(info.SoftwareRevision) + ", MF=" + info.ManufacturerName +
           ", RadioFW=" + info.RadioFirmwareVersion + "]";
}

std::string ToText(const VoxaDeviceSDKVersionInfo& info) {
    return "[VoxaDeviceSDKVersionInfo: Version=" + info.Version + ", BuildNumber=" + info.BuildNumber +
           ", Commit=" + info.Commit + ", V2FirmwareVersion=" + info.V2FirmwareVersion +
           ", V3FirmwareVersion=" + info.V3FirmwareVersion + "]";
}

} // namespace Voxa
