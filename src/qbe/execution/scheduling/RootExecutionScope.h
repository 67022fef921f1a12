#pragma once

#include "ExecutionScope.h"
#include "qbe/snap/SnapSystemFacade.h"

namespace Programming {

// The program on the canvas: it follows the blocks there, and serves every run.
class RootExecutionScope final : public ExecutionScope {
public:
    RootExecutionScope(SnapSystemFacade& canvas, ScopePointer rootValueScope);

    // An end block was reached.
    Engine::Event<> EndedFromWithin;

    void EndScopeExecution() override;
    // While triggers wait, blocks that are dropped on the canvas can still start.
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
