#include "ConnectionCenterTracker.h"

namespace Kinetra {

using namespace Connection;

// Returns the number that the analytics receive for a type of hub: the first number in the type's text, or -1. The text
// begins with the name of the hub's system, so the result is 1 for all hubs of `VoxaSystem1`.
static int HubNumberOf(const Voxa::DeviceType& type) {
    auto text = ToText(type);
    auto digits = text.find_first_of("0123456789");
    return digits == text.npos ? -1 : std::stoi(text.substr(digits));
}

ConnectionCenterTracker::ConnectionCenterTracker(const AnalyticsBridge& newAnalytics,
                                                 IConnectionCenter& connectionCenter)
    : analytics(newAnalytics) {
    connectionCenter.OnEvent.Add(this, &ConnectionCenterTracker::Follow);
}

void ConnectionCenterTracker::Follow(const ConnectionCenterEvent& event) {
    auto track = [this](const char* name) {
        analytics.Track(EventTrackingEventArgs(name, {{"device_type", hubNumber}}));
    };
    if (auto connected = std::get_if<ConnectedEvent>(&event)) {
        hubNumber = HubNumberOf(connected->DeviceType);
        track("device_connected");
        PersistenceTracker::SetHasEverBeenConnected();
    } else if (std::get_if<DisconnectedEvent>(&event)) {
        analytics.Track(EventTrackingEventArgs("device_disconnected", {{"device_type", std::string("Unknown")}}));
    } else if (auto failed = std::get_if<FailedToConnectEvent>(&event)) {
        hubNumber = HubNumberOf(failed->DeviceType);
        track("device_connection_failed");
    } else if (auto started = std::get_if<FirmwareUpgradeStartedEvent>(&event)) {
        hubNumber = HubNumberOf(started->DeviceType);
        track("firmware_update_started");
    } else if (auto completed = std::get_if<FirmwareUpgradeCompletedEvent>(&event); completed && hubNumber != -1) {
        track(completed->DidFirmwareUpgradeSucceed ? "firmware_update_success" : "firmware_update_failed");
    }
}

} // namespace Kinetra
