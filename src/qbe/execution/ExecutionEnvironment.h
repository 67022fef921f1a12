#pragma once

#include "IDispatcher.h"
#include "IValueAndEventScope.h"

namespace Programming {

// What all programs share: the dispatcher, the recordings of the project and the global variables.
class ExecutionEnvironment {
public:
    explicit ExecutionEnvironment(IDispatcher& dispatcher);

    IDispatcher& Dispatcher;
    std::shared_ptr<IAudioBank> ProjectAudioBank;
    // The outermost parent of every scope. It holds the global variables.
    const ScopePointer RootValueScope;

    void Reset();
};

} // namespace Programming
