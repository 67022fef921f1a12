#include "AutoConnectOrder.h"

#include <algorithm>

namespace Connection {

bool AutoConnectOrder::IsNext(const Voxa::IVoxaDevice& hub, bool isLookedFor) const {
    // Ignores a hub in its bootloader if the app has no firmware for it. Such a hub cannot be used, but it would stay
    // connected, and auto-connect would not connect any other hub.
    auto& library = configuration.FirmwareLibrary;
    if (hub.IsBootLoader() && !std::ranges::count(library, hub.Type(), &DeviceFirmware::DeviceType))
        return false;
    auto& id = hub.DeviceID();
    bool waitsForAnother = !lostHubs.empty() && !lostHubs.contains(id);
    bool isLeftAlone = hubsLeftAlone.contains(id) && !isLookedFor;
    return manager.DevicesConnected(true).empty() && !waitsForAnother && !isLeftAlone;
}

int AutoConnectOrder::FailedAttempts(const std::string& hubID) const {
    auto found = failedAttempts.find(hubID);
    return found == failedAttempts.end() ? 0 : found->second;
}

void AutoConnectOrder::AttemptEnded(const std::string& hubID, bool didConnect) {
    if (didConnect) {
        failedAttempts.erase(hubID);
    } else {
        ++failedAttempts[hubID];
        StopWaitingFor(hubID);
    }
}

void AutoConnectOrder::HubConnected(const std::string& hubID) {
    StopWaitingFor(hubID);
    ForgetHubsSentAway();
}

void AutoConnectOrder::HubDisconnected(const std::string& hubID) {
    if (hubsSentAway.contains(hubID))
        return;
    hubsLeftAlone.clear();
    lostHubs.insert(hubID);
    secondsOfWaiting = 0;
}

void AutoConnectOrder::HubSentAway(const Voxa::IVoxaDevice& hub) {
    hubsSentAway.insert(hub.DeviceID());
    hubsLeftAlone.clear();
    for (auto& each : manager.Devices()) {
        // Hubs that stay switched on may belong to somebody else, so auto-connect ignores them from now on. `hub`
        // itself switches off, unless it runs its bootloader.
        bool staysOn =
            each.get() == &hub ? hub.IsBootLoader() : each->State() == Voxa::DeviceState::DisconnectedAdvertising;
        if (staysOn)
            hubsLeftAlone.insert(each->DeviceID());
    }
}

std::set<std::string> AutoConnectOrder::PassTime(float seconds) {
    constexpr float patience = 10;
    if (lostHubs.empty())
        return {};
    secondsOfWaiting += seconds;
    if (secondsOfWaiting <= patience)
        return {};
    return std::exchange(lostHubs, {});
}

void AutoConnectOrder::ForgetHubsSentAway() {
    hubsSentAway.clear();
    hubsLeftAlone.clear();
}

} // namespace Connection
