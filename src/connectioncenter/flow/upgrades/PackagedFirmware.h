#pragma once

#include "connectioncenter/flow/IConnectionCenter.h"

namespace Connection {

// The folder of "FirmwareLibrary.json" and of the images that it names:
//
//     [{"SystemType": "VoxaGantrix1", "DeviceNumber": 0, "Revision": "1.1.00.0006", "Binary": "hub-128.bin"}]
inline constexpr std::string_view FirmwareUpdateResourcePath = "ConnectionCenter/Firmware/";

// The images that ship with the app. None without that file.
std::vector<DeviceFirmware> LoadPackagedFirmware();

} // namespace Connection
