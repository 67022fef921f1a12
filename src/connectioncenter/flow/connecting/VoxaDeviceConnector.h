#pragma once

#include "devicesdk/IDeviceAddressLookup.h"
#include "devicesdk/IVoxaDeviceManager.h"
#include "foundation/timers/CountdownTimer.h"

namespace Connection {

// One attempt to connect a hub. It tries again as long as the hub can be seen. Freeing it ends the attempt in silence.
class VoxaDeviceConnector : public Engine::SelfHolding {
public:
    using Completion = std::function<void(bool)>;

    // The hub's state is looked at anew whenever so many seconds have passed.
    VoxaDeviceConnector(std::shared_ptr<Voxa::IVoxaDevice> newDevice, Voxa::IVoxaDeviceManager& newManager,
                        Voxa::IDeviceAddressLookup& newAddressLookup, float timeout, Completion newOnComplete);

    const std::string& DeviceID() const { return device->DeviceID(); }
    void Connect();

private:
    void Follow(Voxa::DeviceState state);
    void Complete(bool didConnect);

    const std::shared_ptr<Voxa::IVoxaDevice> device;
    Voxa::IVoxaDeviceManager& manager;
    Voxa::IDeviceAddressLookup& addressLookup;
    Completion onComplete;
    Engine::Connection states;
    Common::CountdownTimer timer;
};

} // namespace Connection
