#pragma once

#include "IVoxaDevice.h"

namespace Ble {
class IBleDevice;
}

namespace Engine {
class Component;
}

namespace Voxa {

class IOADClient;

struct VoxaDeviceConfig {
    bool IgnoreFailedInterrogationEvents = false; // hubs become ready even if their interrogation fails
};

// The functions of the device manager that hubs call.
class IVoxaDeviceHost {
public:
    virtual const VoxaDeviceConfig& Config() const = 0;
    // Returns the component that hub objects use to run their coroutines.
    virtual Engine::Component& Runner() = 0;

    // Tell the device manager that a hub has changed its state or was disconnected. The hub raises its own event first.
    virtual void HandleDeviceStateUpdated(IVoxaDevice& device, DeviceState oldState, DeviceState newState) = 0;
    virtual void DeviceDidDisconnect(IVoxaDevice& device, DeviceDisconnectReason reason) = 0;

    virtual std::shared_ptr<IOADClient> MakeOADClient(const std::shared_ptr<Ble::IBleDevice>& bleDevice) = 0;

protected:
    virtual ~IVoxaDeviceHost() = default;
};

} // namespace Voxa
