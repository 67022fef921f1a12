#pragma once

#include "devicesdk/IVoxaDevice.h"

namespace Connection {

enum class FirmwareUpdateReadiness {
    OK,
    InternalError,
    Hub128_FW_too_old_and_any_UARTs_connected,
    Hub65_UART_device_in_port_A
};

// Checks whether the hub is ready for new firmware, and if not, why.
FirmwareUpdateReadiness PreFirmwareUpdateCheck(const Voxa::IVoxaDevice* device);

} // namespace Connection
