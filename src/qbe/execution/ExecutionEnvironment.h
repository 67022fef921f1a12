#pragma once

#include "IDispatcher.h"
#include "IValueAndEventScope.h"
#include "engine/core/Lifetime.h"

namespace Voxa {
class IVoxaDeviceManager;
}

namespace Programming {

// What all programs share.
class ExecutionEnvironment {
public:
    explicit ExecutionEnvironment(IDispatcher& dispatcher);

    IDispatcher& Dispatcher;
    Engine::Ref<Voxa::IVoxaDeviceManager> DeviceManager; // none without hubs
    std::shared_ptr<IAudioBank> ProjectAudioBank;
    // Below every other scope. It holds the global variables.
    const ScopePointer RootValueScope;

    void Reset();
};

} // namespace Programming
