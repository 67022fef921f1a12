#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

namespace Ble {

enum class PermissionType { Location, Storage, Microphone, Bluetooth };
enum class FeatureType { Bluetooth, Location };

// The events of `INativeReporter` report the answers.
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

    Engine::Event<PermissionType, bool> OnPermissionChanged; // granted
    Engine::Event<FeatureType, bool> OnFeatureChanged;       // switched on
};

// Queries and requests the app's permissions, and features that the user can switch on. Its object
// "NativeCallbackReceiver" is not destroyed with a scene.
class PermissionsBridge : public Engine::Component, public INativeRequester, public INativeReporter {
public:
    // Returns the instance for this system. The first call creates it.
    static PermissionsBridge& Instance();
};

} // namespace Ble
