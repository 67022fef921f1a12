#pragma once

#include "devicesdk/IVoxaDeviceManager.h"

namespace Kinetra {

// Until hubs have screens of their own: looks for them, keeps a connection to one, and lets the log tell all about it.
class HubWatch : public Engine::Trackable {
public:
    explicit HubWatch(Voxa::IVoxaDeviceManager& newManager);

private:
    void Follow(Voxa::IVoxaDevice& hub, Voxa::DeviceState state);
    void ConnectToSomebody();

    Voxa::IVoxaDeviceManager& manager;
};

} // namespace Kinetra
