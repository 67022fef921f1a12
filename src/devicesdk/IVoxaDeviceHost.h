#pragma once

#include "devicesdk/IVoxaDevice.h"

namespace Ble {
class IBleDevice;
}

namespace Voxa {

class IOADClient;

// The device manager, as the hubs see it.
class IVoxaDeviceHost {
public:
    // Each right after the hub's own event.
    virtual void HandleDeviceStateUpdated(IVoxaDevice& device, DeviceState oldState, DeviceState newState) = 0;
    virtual void DeviceDidDisconnect(IVoxaDevice& device, DeviceDisconnectReason reason) = 0;

    virtual std::shared_ptr<IOADClient> MakeOADClient(const std::shared_ptr<Ble::IBleDevice>& bleDevice) = 0;

protected:
    virtual ~IVoxaDeviceHost() = default;
};

} // namespace Voxa
