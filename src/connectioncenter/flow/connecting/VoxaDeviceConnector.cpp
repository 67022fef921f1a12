/*
 * Brings one hub from advertising to ready and reports the result once. After the address check,
 * state changes and timeouts both lead to the same state switch, which requests the connection,
 * keeps waiting or ends the attempt.
 */
#include "VoxaDeviceConnector.h"

#include "foundation/timers/TimerProvider.h"

namespace Connection {

using Voxa::DeviceState;

VoxaDeviceConnector::VoxaDeviceConnector(std::shared_ptr<Voxa::IVoxaDevice> newDevice,
                                         Voxa::IVoxaDeviceManager& newManager,
                                         Voxa::IDeviceAddressLookup& newAddressLookup, float timeout,
                                         Completion newOnComplete)
    : device(std::move(newDevice)),
      manager(newManager),
      addressLookup(newAddressLookup),
      onComplete(std::move(newOnComplete)),
      timer(timeout, [this] {
          auto self = HoldSelf();
          // Must come before Follow, which may complete the attempt and stop the timer. A timeout
          // alone is no failure: a hub that is still advertising gets a new request, and one that
          // is connecting gets more time.
          timer.RestartTimer();
          Follow(device->State());
      }) {}

void VoxaDeviceConnector::Connect() {
    if (!addressLookup.TryGetAddressForVoxaDevice(*device))
        return Complete(false);
    states = device->OnDeviceStateUpdated.Connect([this](auto&, auto, DeviceState state) {
        auto self = HoldSelf();
        Follow(state);
    });
    Common::TimerProvider::Instance().AddTimer(timer, "VoxaDeviceConnector");
    timer.StartTimer();
    // Handles the state the hub is already in, because the subscription reports only later
    // changes.
    Follow(device->State());
}

void VoxaDeviceConnector::Follow(DeviceState state) {
    switch (state) {
    case DeviceState::DisconnectedAdvertising:
        return manager.ConnectToDevice(*device);
    case DeviceState::Connecting:
    case DeviceState::Interrogating:
        return;
    case DeviceState::InterrogationFinished:
        // Another hub may have taken this hub's address before it was connected. If no other address is free, this hub
        // is disconnected again.
        if (addressLookup.TryGetAddressForVoxaDevice(*device))
            return Complete(true);
        manager.DisconnectDevice(*device);
        return Complete(false);
    case DeviceState::DisconnectedNotAdvertising:
    case DeviceState::InterrogationFailed:
        return Complete(false);
    }
}

void VoxaDeviceConnector::Complete(bool didConnect) {
    states.End();
    timer.StopTimer();
    // Empties the handler before calling it, so that a nested or repeated completion reports
    // nothing.
    if (auto complete = std::exchange(onComplete, {}))
        complete(didConnect);
}

} // namespace Connection
