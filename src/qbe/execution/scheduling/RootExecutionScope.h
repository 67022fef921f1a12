#pragma once

#include "ExecutionScope.h"
#include "qbe/snap/SnapSystemFacade.h"

namespace Programming {

// The scope of the program on the canvas. When blocks are added to the canvas or removed from it, the scope updates its
// list of strips. All runs use the same scope.
class RootExecutionScope final : public ExecutionScope {
public:
    RootExecutionScope(SnapSystemFacade& canvas, ScopePointer rootValueScope);

    // Raised when the program reaches an end block.
    Engine::Event<> EndedFromWithin;

    void EndScopeExecution() override;
    // From `Start` until the program is stopped or runs the block "InterruptOthers", the scope does not complete, even
    // if no thread is left. Triggers that the user drops on the canvas during this time start immediately.
    bool ReadyToStop() const override { return ExecutionScope::ReadyToStop() && !TriggersShouldBeActive(); }

protected:
    bool IsReusable() const override { return true; }

private:
    RootExecutionScope(SnapSystemFacade& canvas, ScopePointer rootValueScope,
                       std::shared_ptr<ExecutionScopeTemplate> newStrips);
    void OnBlockAdded(ISnapBlock& block);

    const std::shared_ptr<ExecutionScopeTemplate> strips;
    Engine::Connection added, removed;
};

} // namespace Programming
