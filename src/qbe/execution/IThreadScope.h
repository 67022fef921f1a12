#pragma once

#include "qbe/model/BlockImplementation.h"
#include "qbe/model/ExecutionStripID.h"

namespace Programming {

// Manages the threads of one program, such as the one on the canvas or the one inside a custom block.
class IThreadScope {
public:
    // Ends all threads in the scope. On the canvas, this stops the whole program.
    virtual void EndScopeExecution() = 0;
    // Ends the other threads, except for those that wait for `me`. Weak threads (`ExecutionThread::IsWeak`), such as
    // triggers that wait for their condition, only end if they are running a lane.
    virtual void EndOtherExecutionsInScope(ExecutionThread& me) = 0;
    // Runs the action, and only then checks whether the scope is complete. So a custom block cannot end during the
    // action, even if none of its threads is left.
    virtual void SuspendingCompletionChecking(const Action& atomicAction) = 0;

    virtual const std::string& ScopeName() const = 0;
    virtual bool IsExecuting() const = 0;
    virtual bool StripIsRunning(ExecutionStripID stripID) const = 0;

    // Add, remove and interrupt single threads. Only `Execution`, `ExecutionScope` and `ExecutionThread` call these
    // functions. `TryRegisterActivity` returns false if the strip is already running.
    virtual bool TryRegisterActivity(ExecutionThread& thread) = 0;
    virtual void UnregisterActivity(ExecutionThread& thread) = 0;
    virtual bool InterruptThreadRecursively(ExecutionStripID key, bool warnIfNotRunning) = 0;
    // Interrupts all threads in this scope that `thread` waits for.
    virtual void InterruptThreadsStartedBy(const ExecutionThread& thread) = 0;

protected:
    ~IThreadScope() = default;
};

} // namespace Programming
