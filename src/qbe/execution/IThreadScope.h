#pragma once

#include "qbe/model/BlockImplementation.h"
#include "qbe/model/ExecutionStripID.h"

namespace Programming {

// Where the threads of one program live: the canvas, or the inside of a user-made block while it runs.
class IThreadScope {
public:
    // On the canvas this stops the whole program.
    virtual void EndScopeExecution() = 0;
    // Ends all but the thread and those that wait for it.
    virtual void EndOtherExecutionsInScope(ExecutionThread& me) = 0;
    // The scope does not complete before the action has returned, even if nothing runs in it meanwhile.
    virtual void SuspendingCompletionChecking(const Action& atomicAction) = 0;

    virtual const std::string& ScopeName() const = 0;
    virtual bool IsExecuting() const = 0;
    virtual bool StripIsRunning(ExecutionStripID stripID) const = 0;

    // Only threads call these. One strip runs once at a time.
    virtual bool TryRegisterActivity(ExecutionThread& thread) = 0;
    virtual void UnregisterActivity(ExecutionThread& thread) = 0;
    virtual bool InterruptThreadRecursively(ExecutionStripID key, bool warnIfNotRunning) = 0;
    virtual void InterruptThreadsStartedBy(const ExecutionThread& thread) = 0; // directly or not

protected:
    ~IThreadScope() = default;
};

} // namespace Programming
