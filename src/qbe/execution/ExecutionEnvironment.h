#pragma once

#include "IDispatcher.h"
#include "IValueAndEventScope.h"

namespace Programming {

// What all programs share.
class ExecutionEnvironment {
public:
    explicit ExecutionEnvironment(IDispatcher& dispatcher);

    IDispatcher& Dispatcher;
    std::shared_ptr<IAudioBank> ProjectAudioBank;
    // Below every other scope. It holds the global variables.
    const ScopePointer RootValueScope;

    void Reset();
};

} // namespace Programming
