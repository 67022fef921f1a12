#pragma once

#include "app/services/Analytics.h"
#include "connectioncenter/flow/IConnectionCenter.h"

namespace Kinetra {

// Tells the tracker which hubs come and go.
class ConnectionCenterTracker : public Engine::Trackable {
public:
    ConnectionCenterTracker(const AnalyticsBridge& newAnalytics, Connection::IConnectionCenter& connectionCenter);

private:
    void Follow(const Connection::ConnectionCenterEvent& event);

    const AnalyticsBridge& analytics;
    int hubNumber = -1; // of the hub that was heard of last
};

} // namespace Kinetra
