#include "Hubs.h"

namespace Kinetra {

using Voxa::DeviceType;

static Connection::ConnectionCenterConfiguration Configure(std::vector<Connection::DeviceFirmware> firmwareLibrary) {
    Connection::ConnectionCenterConfiguration configuration;
    configuration.ShouldAutoConnect = true;
    configuration.HideAutoConnectViewWhenSucceeded = true;
    configuration.ShouldAutoUpgradeFw = true;
    configuration.AllowedDevices = {DeviceType::Hub64, DeviceType::Hub65, DeviceType::Hub66, DeviceType::Hub128};
    configuration.FirmwareLibrary = std::move(firmwareLibrary);
    return configuration;
}

Hubs::Hubs(Voxa::IVoxaDeviceManager& manager, std::vector<Connection::DeviceFirmware> firmwareLibrary)
    : watch(manager),
      accessHandler(Ble::PermissionsBridge::Instance(), Ble::PermissionsBridge::Instance(),
                    Common::ApplicationEventObserver::GetApplicationEventObserver(), manager),
      connectionCenter(manager, accessHandler, Configure(std::move(firmwareLibrary))) {
    connectionCenter.Start(false);
}

} // namespace Kinetra
