#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

namespace Ble {

enum class PermissionType { Location, Storage, Microphone, Bluetooth };
enum class FeatureType { Bluetooth, Location };

// Every answer comes as an event of the reporter.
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

// What the system lets the app do, and the features that the user can switch on. It sits on the persistent object
// "NativeCallbackReceiver".
class PermissionsBridge : public Engine::Component, public INativeRequester, public INativeReporter {
public:
    // Made for this device at its first use.
    static PermissionsBridge& Instance();
};

} // namespace Ble
