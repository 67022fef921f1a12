/*
 * Passes each state update of a hub to `Follow`, which logs it and then lets `ConnectToSomebody`
 * seek a connection if there is none. A lost hub is thus replaced at the next update.
 */
#include "HubWatch.h"

#include "foundation/logging/LogFactory.h"

namespace Kinetra {

static Logging::ILog& log = Logging::LogFactory::Create("Kinetra.HubWatch");

HubWatch::HubWatch(Voxa::IVoxaDeviceManager& newManager) : manager(newManager) {
    // Subscribes before scanning, so that the first hubs found are not missed.
    manager.OnDeviceStateUpdated.Add(
        this, [this](Voxa::IVoxaDevice& hub, Voxa::DeviceState, Voxa::DeviceState state) { Follow(hub, state); });
    manager.Scan();
}

void HubWatch::Follow(Voxa::IVoxaDevice& hub, Voxa::DeviceState state) {
    log.Info(hub.DeviceName(), ": ", state);
    if (state == Voxa::DeviceState::InterrogationFinished) {
        log.Info(hub.DeviceName(), " has firmware ", hub.DeviceInfo().FirmwareRevision, " and ", hub.BatteryLevel(),
                 " % battery");
        for (auto& service : hub.Services())
            log.Info(hub.DeviceName(), ", port ", service->ConnectInfo().PortID, ": ", service->ServiceName());
    }
    ConnectToSomebody();
}

void HubWatch::ConnectToSomebody() {
    // With two hubs advertising, the first in the list is chosen and the other is left alone while
    // a connection exists.
    auto free = manager.DevicesInState(Voxa::DeviceState::DisconnectedAdvertising, false);
    if (!free.empty() && manager.DevicesConnected(true).empty())
        manager.ConnectToDevice(*free.front());
}

} // namespace Kinetra
