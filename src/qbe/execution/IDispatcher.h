#pragma once

#include "qbe/model/BlockImplementation.h"

namespace Programming {

// Runs actions later, when their condition is true.
class IDispatcher {
public:
    // Runs the action as soon as `readyForAction` returns true or the thread is interrupted, but never before
    // `DispatchAction` has returned. Call the returned function to cancel the action.
    virtual Action DispatchAction(Action action, ExecutionThread& thread, std::function<bool()> readyForAction) = 0;
    // Runs all ready actions immediately. Without this call, they are checked once per frame.
    virtual void CheckAllNow() = 0;

protected:
    ~IDispatcher() = default;
};

} // namespace Programming
