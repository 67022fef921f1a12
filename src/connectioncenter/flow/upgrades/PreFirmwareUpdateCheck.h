#pragma once

#include "devicesdk/IVoxaDevice.h"

namespace Connection {

enum class FirmwareUpdateReadiness {
    OK,
    InternalError,
    Hub128_FW_too_old_and_any_UARTs_connected,
    Hub65_UART_device_in_port_A
};

// Whether new firmware can be written to the hub as it is.
FirmwareUpdateReadiness PreFirmwareUpdateCheck(const Voxa::IVoxaDevice* device);

} // namespace Connection
