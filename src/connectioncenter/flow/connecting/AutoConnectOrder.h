#pragma once

#include "connectioncenter/flow/IConnectionCenter.h"

#include <set>

namespace Connection {

// Decides which hub may be connected next when nobody has picked one:
// - After a hub was lost, the others have to wait until it is back, fails to connect or has stayed away for too long.
// - After a hub was sent away, the hubs that were switched on at that moment may belong to somebody else. They are left
//   alone until somebody looks for hubs again.
// - Hubs that failed to connect come last.
class AutoConnectOrder {
public:
    AutoConnectOrder(const Voxa::IVoxaDeviceManager& newManager, const ConnectionCenterConfiguration& newConfiguration)
        : manager(newManager), configuration(newConfiguration) {}

    // `isLookedFor` is true while a panel is open that waits for any hub.
    bool IsNext(const Voxa::IVoxaDevice& hub, bool isLookedFor) const;
    // Since the hub was connected last.
    int FailedAttempts(const std::string& hubID) const;

    // `ConnectionHandler` tells what happens. "Connected" means `DeviceState::InterrogationFinished` here.
    void SearchStarted() { ForgetHubSentAway(); }
    void AttemptEnded(const std::string& hubID, bool didConnect);
    void HubConnected(const std::string& hubID);
    void HubDisconnected(const std::string& hubID);
    // Comes before `HubDisconnected`, but some hubs say so only after it.
    void HubSentAway(const Voxa::IVoxaDevice& hub);

    // Returns whether the others had to wait for this hub.
    bool StopWaitingFor(const std::string& hubID) { return lostHubs.erase(hubID) > 0; }
    // Time counts only while the app searches for hubs. Returns the lost hubs that have stayed away for too long: the
    // others no longer have to wait for them.
    std::set<std::string> PassTime(float seconds);

private:
    void ForgetHubSentAway();

    const Voxa::IVoxaDeviceManager& manager;
    const ConnectionCenterConfiguration& configuration;

    std::map<std::string, int> failedAttempts;
    std::set<std::string> lostHubs;
    float secondsOfWaiting = 0; // since the last one was lost
    std::string hubSentAway;
    std::set<std::string> hubsLeftAlone; // until somebody looks for hubs
};

} // namespace Connection
