#pragma once

#include "devicesdk/IVoxaDeviceManager.h"

namespace Kinetra {

// Logs each change of a hub's state, and the details of a hub that is ready.
class HubWatch : public Engine::Trackable {
public:
    explicit HubWatch(Voxa::IVoxaDeviceManager& manager);

private:
    void HandleDeviceStateUpdated(Voxa::IVoxaDevice& hub, Voxa::DeviceState oldState, Voxa::DeviceState state);
};

} // namespace Kinetra
