/*
 * Keeps the strips of the canvas up to date while they run. Blocks that come and go change the
 * shared list, and a new trigger joins a running program at once.
 */
#include "RootExecutionScope.h"

namespace Programming {

RootExecutionScope::RootExecutionScope(SnapSystemFacade& canvas, ScopePointer rootValueScope)
    : RootExecutionScope(canvas, std::move(rootValueScope), std::make_shared<ExecutionScopeTemplate>()) {}

// The base class and `strips` share one list: the base class only reads it, and this class changes
// it. That is why the other constructor creates it first.
RootExecutionScope::RootExecutionScope(SnapSystemFacade& canvas, ScopePointer rootValueScope,
                                       std::shared_ptr<ExecutionScopeTemplate> newStrips)
    : ExecutionScope(newStrips, std::move(rootValueScope), nullptr, true, nullptr),
      strips(std::move(newStrips)),
      added(canvas.BlockAddedCallback.Connect([this](ISnapBlock& block) { OnBlockAdded(block); })),
      removed(canvas.BlockRemovedCallback.Connect([this](ISnapBlock& block) { strips->RemoveBlockFromScope(block); })) {
}

void RootExecutionScope::OnBlockAdded(ISnapBlock& block) {
    auto triggers = strips->ConditionTriggers.size();
    strips->AddBlockToScope(block);
    // If nothing runs any more, the screen shows "start" again. A new trigger must then wait until the user presses it.
    bool isRunning = IsExecuting() || (IsMotorTurning && IsMotorTurning());
    // The list has grown only if the new block is a condition trigger, which is then the last
    // element.
    if (strips->ConditionTriggers.size() > triggers && TriggersShouldBeActive() && isRunning)
        StartTriggerThreadForBlock(*strips->ConditionTriggers.back());
}

void RootExecutionScope::EndScopeExecution() {
    InterruptFromInside();
    EndedFromWithin();
}

} // namespace Programming
