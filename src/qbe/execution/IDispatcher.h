#pragma once

#include "qbe/model/BlockImplementation.h"

namespace Programming {

// Runs actions later, when their condition is true.
class IDispatcher {
public:
    // Runs the action once `readyForAction` returns true or the thread is interrupted. Both are checked in every frame
    // and by `CheckAllNow`, but not during this call. Call the returned function to cancel the action.
    virtual Action DispatchAction(Action action, ExecutionThread& thread, std::function<bool()> readyForAction) = 0;
    virtual void CheckAllNow() = 0;

protected:
    ~IDispatcher() = default;
};

} // namespace Programming
