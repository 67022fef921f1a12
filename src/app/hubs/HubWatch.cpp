#include "HubWatch.h"

#include "foundation/logging/LogFactory.h"

namespace Kinetra {

static Logging::ILog& log = Logging::LogFactory::Create("Kinetra.HubWatch");

HubWatch::HubWatch(Voxa::IVoxaDeviceManager& manager) {
    manager.OnDeviceStateUpdated.Add(this, &HubWatch::HandleDeviceStateUpdated);
}

void HubWatch::HandleDeviceStateUpdated(Voxa::IVoxaDevice& hub, Voxa::DeviceState, Voxa::DeviceState state) {
    // Logs the ID as well, because few hubs have a name when they are found.
    log.Info(hub.DeviceName(), " (", hub.DeviceID(), "): ", state);
    if (!hub.IsReady())
        return;
    log.Info(hub.DeviceName(), " has firmware ", hub.DeviceInfo().FirmwareRevision, " and ", hub.BatteryLevel(),
             " % battery");
    for (auto& service : hub.Services())
        log.Info(hub.DeviceName(), ", port ", service->ConnectInfo().PortID, ": ", service->ServiceName());
}

} // namespace Kinetra
