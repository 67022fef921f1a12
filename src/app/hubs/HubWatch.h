#pragma once

#include "devicesdk/IVoxaDeviceManager.h"

namespace Kinetra {

// Lets the log tell what hubs say.
class HubWatch : public Engine::Trackable {
public:
    explicit HubWatch(Voxa::IVoxaDeviceManager& manager);

private:
    void Follow(Voxa::IVoxaDevice& hub, Voxa::DeviceState oldState, Voxa::DeviceState state);
};

} // namespace Kinetra
