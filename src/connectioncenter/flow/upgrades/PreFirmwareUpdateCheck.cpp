#include "PreFirmwareUpdateCheck.h"

#include "devicesdk/DevicePort.h"

namespace Connection {

FirmwareUpdateReadiness PreFirmwareUpdateCheck(const Voxa::IVoxaDevice* device) {
    if (!device)
        return FirmwareUpdateReadiness::InternalError;
    if (device->Type() != Voxa::DeviceType::Hub65)
        return FirmwareUpdateReadiness::OK;
    // The hub is not ready while a device uses the serial line of port A, because this disturbs the hub's bootloader.
    auto attached = device->FindService(Voxa::PortNumber(Voxa::DevicePort::A, device));
    return attached && Voxa::IOTypes::Contains(Voxa::IOTypes::HasUARTConnection, attached->IoType())
               ? FirmwareUpdateReadiness::Hub65_UART_device_in_port_A
               : FirmwareUpdateReadiness::OK;
}

} // namespace Connection
