#pragma once

#include "app/services/Analytics.h"
#include "connectioncenter/flow/IConnectionCenter.h"

namespace Kinetra {

// Reports to the analytics when hubs connect, disconnect or update their firmware.
class ConnectionCenterTracker : public Engine::Trackable {
public:
    ConnectionCenterTracker(const AnalyticsBridge& newAnalytics, Connection::IConnectionCenter& connectionCenter);

private:
    void Follow(const Connection::ConnectionCenterEvent& event);

    const AnalyticsBridge& analytics;
    int hubNumber = -1; // type of the latest hub, as a number for the analytics; -1 if unknown
};

} // namespace Kinetra
