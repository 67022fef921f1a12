#pragma once

#include "ExecutionScope.h"
#include "qbe/snap/SnapSystemFacade.h"

namespace Programming {

// The scope of the program on the canvas. When blocks are added to the canvas or removed from it, the scope updates its
// list of strips. All runs of this program use the same scope.
class RootExecutionScope final : public ExecutionScope {
public:
    RootExecutionScope(SnapSystemFacade& canvas, ScopePointer rootValueScope);

    // Raised when the program has reached an end block. `ExecutionManager` then stops everything.
    Engine::Event<> EndedFromWithin;
    // Returns whether the program has left a motor running. `BluetoothDeviceManager` sets this function.
    std::function<bool()> IsMotorTurning;

    void EndScopeExecution() override;
    // Returns whether the run is complete. After `Start`, the run continues even if no thread is left, because triggers
    // that the user drops on the canvas start immediately as long as a motor turns. It only completes when the program
    // was stopped or has run the block "InterruptOthers".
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
