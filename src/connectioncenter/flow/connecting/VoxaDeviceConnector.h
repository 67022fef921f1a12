#pragma once

#include "devicesdk/IDeviceAddressLookup.h"
#include "devicesdk/IVoxaDeviceManager.h"
#include "foundation/timers/CountdownTimer.h"

namespace Connection {

// An attempt to connect a hub. It retries as long as the hub is advertising. Destroying this object abandons the
// attempt without calling the completion.
class VoxaDeviceConnector : public Engine::SelfHolding {
public:
    using Completion = std::function<void(bool)>;

    // Every `timeout` seconds, the state of the hub is checked, and the attempt is repeated if the hub is still
    // advertising.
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
