#pragma once

#include "blebridge/permissions/PermissionsBridge.h"

#include <map>

namespace Connection {

// What the system has said so far. What it has not spoken of is missing.
struct AccessState {
    std::map<Ble::PermissionType, bool> Permissions;
    std::map<Ble::FeatureType, bool> Features;
};

// What the app must be allowed, and the user must have switched on, to look for hubs.
class IAccessHandler {
public:
    virtual ~IAccessHandler() = default;

    // Asks the user for what is missing. The answers come as updates.
    virtual void RequestAccess() = 0;
    virtual bool HasAccessToAll() const = 0;

    // With every report of the system, also one that changes nothing.
    Engine::Event<const AccessState&> AccessUpdated;
};

} // namespace Connection
