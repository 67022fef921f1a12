#pragma once

#include "connectioncenter/flow/IConnectionCenter.h"

#include <set>

namespace Connection {

// Decides which hub may be connected next when the user has not picked one:
// - After a hub was lost, the others have to wait until it is back, fails to connect or has stayed away for too long.
// - After a hub was sent away, which means disconnected on purpose, the hubs that were switched on at that moment may
//   belong to somebody else. They are left alone until the user looks for hubs again or connects one.
// - Hubs that failed to connect come last.
class AutoConnectOrder {
public:
    AutoConnectOrder(const Voxa::IVoxaDeviceManager& newManager, const ConnectionCenterConfiguration& newConfiguration)
        : manager(newManager), configuration(newConfiguration) {}

    // Returns whether auto-connect may connect this hub now. `isLookedFor` is true while a panel is open that waits for
    // any hub.
    bool IsNext(const Voxa::IVoxaDevice& hub, bool isLookedFor) const;
    // Returns the number of failed attempts since the last successful one.
    int FailedAttempts(const std::string& hubID) const;

    // `ConnectionHandler` calls these functions to report what has happened. A hub counts as connected while its state
    // is `DeviceState::InterrogationFinished`.
    void SearchStarted() { ForgetHubsSentAway(); }
    void AttemptEnded(const std::string& hubID, bool didConnect);
    void HubConnected(const std::string& hubID);
    void HubDisconnected(const std::string& hubID);
    // Reports that a hub was disconnected on purpose. Some types of hubs announce this late, so this may also be called
    // after `HubDisconnected`.
    void HubSentAway(const Voxa::IVoxaDevice& hub);

    // Allows the other hubs to be connected before this lost hub is back. Returns whether they had to wait for it.
    bool StopWaitingFor(const std::string& hubID) { return lostHubs.erase(hubID) > 0; }
    // Adds `seconds` to the time that the other hubs have waited for lost hubs. If this was too long, ends the wait and
    // returns the lost hubs.
    std::set<std::string> PassTime(float seconds);

private:
    void ForgetHubsSentAway();

    const Voxa::IVoxaDeviceManager& manager;
    const ConnectionCenterConfiguration& configuration;

    std::map<std::string, int> failedAttempts;
    std::set<std::string> lostHubs;
    float secondsOfWaiting = 0;         // since the last hub was lost
    std::set<std::string> hubsSentAway; // several, because hubs disconnect about a second after they announce it
    std::set<std::string> hubsLeftAlone;
};

} // namespace Connection
