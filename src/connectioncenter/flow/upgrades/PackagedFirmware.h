#pragma once

#include "connectioncenter/flow/IConnectionCenter.h"

namespace Connection {

// The folder that contains "FirmwareLibrary.json" and the images that this file lists:
//
//     [{"SystemType": "VoxaGantrix1", "DeviceNumber": 0, "Revision": "1.1.00.0006", "Binary": "hub-128.bin"}]
inline constexpr std::string_view FirmwareUpdateResourcePath = "ConnectionCenter/Firmware/";

// Loads the firmware that ships with the app. Returns an empty list if "FirmwareLibrary.json" does not exist.
std::vector<DeviceFirmware> LoadPackagedFirmware();

} // namespace Connection
