#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

namespace Ble {

enum class PermissionType { Location, Storage, Microphone, Bluetooth };
enum class FeatureType { Bluetooth, Location };

// Queries and requests permissions and features. The events of `INativeReporter` report the answers.
class INativeRequester {
public:
    virtual ~INativeRequester() = default;
    virtual void RequestPermissionStatus(PermissionType type) = 0;
    virtual void RequestPermission(PermissionType type) = 0;
    virtual void RequestFeatureStatus(FeatureType type) = 0;
    virtual void RequestFeature(FeatureType type) = 0;
    virtual void RequestOpenSettings() = 0;
    virtual void RequestOpenFeaturePage(FeatureType type) = 0;
};

class INativeReporter {
public:
    virtual ~INativeReporter() = default;

    Engine::Event<PermissionType, bool> OnPermissionChanged; // true if the permission is granted
    Engine::Event<FeatureType, bool> OnFeatureChanged;       // true if the feature is switched on
};

// Queries and requests the app's permissions, and features that the user can switch on. The instance is not destroyed
// with a scene, so answers also arrive after the scene has changed.
class PermissionsBridge : public Engine::Component, public INativeRequester, public INativeReporter {
public:
    // Returns the instance for this system. The first call creates it.
    static PermissionsBridge& Instance();
};

} // namespace Ble
