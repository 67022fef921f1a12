#pragma once

#include "qbe/model/BlockImplementation.h"

namespace Programming {

// Actions that wait for something.
class IDispatcher {
public:
    // Runs the action when `readyForAction` holds, tested once a frame from the next one on, or when the thread was
    // interrupted. The returned action takes it back.
    virtual Action DispatchAction(Action action, ExecutionThread& thread, std::function<bool()> readyForAction) = 0;
    virtual void CheckAllNow() = 0;

protected:
    ~IDispatcher() = default;
};

} // namespace Programming
