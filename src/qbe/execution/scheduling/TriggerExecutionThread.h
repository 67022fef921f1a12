#pragma once

#include "qbe/execution/ExecutionThread.h"

namespace Programming {

// Checks, at most once a frame, whether the condition of a trigger is met. If so, starts the strip of the trigger.
class TriggerExecutionThread final : public ExecutionThread {
public:
    TriggerExecutionThread(InstructionBlock& newTriggerBlock, ScopePointer scope);

    static ExecutionStripID TriggerStripIDForBlock(const InstructionBlock& triggerBlock) {
        return {ExecutionStripID::Kind::TriggerThread, triggerBlock.Serial};
    }
    // Returns null and logs an error if the block is not a trigger.
    static ITriggerInterpreter* InterpreterOf(const InstructionBlock& triggerBlock);

    void TakeStep() override;
    bool IsAtBlockInBlockSet(const BlockSet& blocks) const override { return blocks.contains(triggerBlock.Get()); }
    std::string Text() const override { return triggerBlock ? triggerBlock->Name() : "null"; }

protected:
    void OnComplete() override;

private:
    void CheckTrigger();
    std::optional<TriggerStart> CheckReadiness();
    void ShowAsTriggerable(bool triggerable);

    const Engine::Ref<InstructionBlock> triggerBlock;
    TriggerStart triggered; // the thread that runs the strip now, or empty
    bool hasTriggerableLook = false, hasFailed = false;
};

} // namespace Programming
