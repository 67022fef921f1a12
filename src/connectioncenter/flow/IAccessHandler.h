#pragma once

#include "blebridge/permissions/PermissionsBridge.h"

#include <map>

namespace Connection {

// The permissions and features that the system has reported so far. A missing entry has not been reported yet.
struct AccessState {
    std::map<Ble::PermissionType, bool> Permissions;
    std::map<Ble::FeatureType, bool> Features;
};

// Checks and requests what the app needs to search for hubs: permissions, and features that the user must switch on.
class IAccessHandler {
public:
    virtual ~IAccessHandler() = default;

    // Asks the user for missing permissions and features. `AccessUpdated` reports the results.
    virtual void RequestAccess() = 0;
    virtual bool HasAccessToAll() const = 0;

    // Raised for every report from the system, even if nothing has changed.
    Engine::Event<const AccessState&> AccessUpdated;
};

} // namespace Connection
