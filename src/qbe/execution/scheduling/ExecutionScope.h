#pragma once

#include "Execution.h"
#include "qbe/execution/VariableScope.h"

namespace Programming {

// The strips of one program, by what starts them. What begins with another block never runs.
struct ExecutionScopeTemplate {
    using Strips = std::vector<std::shared_ptr<InstructionBlock>>;

    std::string ScopeName;
    Strips StartInstructions, EventTriggerInstructions, ConditionTriggers;

    void AddBlockToScope(ISnapBlock& block);
    void RemoveBlockFromScope(const ISnapBlock& block);
};

// Where one program runs: it knows its threads, ends when the last of them has ended, and then tells who waits for it.
class ExecutionScope : public IValueAndEventScope, public IThreadScope {
public:
    using CompletionAction = std::function<void(bool success)>;
    using TemplatePointer = std::shared_ptr<const ExecutionScopeTemplate>;
    static constexpr int RecursionDepthLimit = 100;

    // In the scope of the caller. `containingBlock` is the user-made block whose inside this is; its parameters and
    // lanes are what the program inside gets.
    ExecutionScope(TemplatePointer newTemplate, ScopePointer newParameterScope,
                   std::shared_ptr<InstructionBlock> newContainingBlock, bool isTrigger,
                   CompletionAction newCompletionAction);

    int ScopeDepth() const override { return scopeDepth; }
    ExecutionEnvironment& Environment() override { return parameterScope->Environment(); }
    Value EvaluateParameterSource(int parameterNr) override;
    IVariableScope& LocalVariableScope() override { return localVariableScope; }
    IVariableScope& GlobalVariableScope() override { return parameterScope->GlobalVariableScope(); }
    TimerHelper& Timer() override { return timer; }
    Programming::Execution* Execution() const override { return execution.Get(); }
    IThreadScope* ThreadScope() override { return this; }
    void StartStripParameterSource(int parameterNr, ExecutionThread& parentThread, const Completion& done) override;
    void StartEventTriggers(int channelNr) override;
    void StartEventTriggersThen(int channelNr, const Action& action) override;
    IAudioBank* ScopeAudioBank() const override { return scopeAudioBank.get(); }
    InstructionBlock* ContainingBlock() const override { return containingBlock.get(); }

    void EndScopeExecution() override { InterruptFromInside(); }
    void EndOtherExecutionsInScope(ExecutionThread& me) override;
    void SuspendingCompletionChecking(const Action& atomicAction) override;
    const std::string& ScopeName() const override { return scopeTemplate->ScopeName; }
    bool IsExecuting() const override { return !activities.empty(); }
    bool StripIsRunning(ExecutionStripID stripID) const override { return Find(stripID) != activities.end(); }
    bool TryRegisterActivity(ExecutionThread& thread) override;
    void UnregisterActivity(ExecutionThread& thread) override;
    bool InterruptThreadRecursively(ExecutionStripID key, bool warnIfNotRunning) override;
    void InterruptThreadsStartedBy(const ExecutionThread& thread) override;

    void SetCompletionAction(CompletionAction action) { completionAction = std::move(action); }
    void SetExecution(Programming::Execution* newExecution) { execution = newExecution; }
    void ResetLocalVariables();
    void SetScopeAudioBank(std::shared_ptr<IAudioBank> audioBank) { scopeAudioBank = std::move(audioBank); }

    // Runs all strips and triggers. Without any it completes at once.
    void Start(const std::shared_ptr<ExecutionThread>& parentThread);
    void StartTriggerThreadForBlock(InstructionBlock& triggerBlock);
    // The first trigger whose condition holds.
    std::optional<TriggerStart> CheckTriggers();
    // The program around no longer needs this one.
    void InterruptFromOutside();
    // Ends the strips that stand on one of the blocks, and counts them.
    int InterruptThreadsAtBlocks(const BlockSet& blocks);

    bool HasAnyActiveTriggers() const { return triggerThreadCount > 0; }
    bool HasAnyStrongActivities() const { return strongThreadCount > 0; }
    virtual bool ReadyToStop() const { return activities.empty() && suspensionLevel == 0; }

protected:
    // Whether the scope can run again.
    virtual bool IsReusable() const { return false; }
    void InterruptFromInside();
    bool TriggersShouldBeActive() const { return triggersShouldBeActive; }

private:
    using Threads = std::vector<std::shared_ptr<ExecutionThread>>;

    Threads::const_iterator Find(ExecutionStripID stripID) const;
    bool IsRoot() const;
    void TellStatus(bool wasExecuting, bool hadTriggers);
    void CheckCompletion();

    const TemplatePointer scopeTemplate;
    const ScopePointer parameterScope;
    const std::shared_ptr<InstructionBlock> containingBlock;
    const int scopeDepth;
    const bool interruptWeakThreadsWhenStrongAreDone;
    CompletionAction completionAction;
    Engine::Ref<Programming::Execution> execution;
    std::shared_ptr<IAudioBank> scopeAudioBank;
    VariableScope localVariableScope;
    TimerHelper timer;

    Threads activities; // in the order in which they started
    int suspensionLevel = 0, strongThreadCount = 0, triggerThreadCount = 0;
    bool triggersShouldBeActive = false, aborted = false, hasCompleted = false;
};

} // namespace Programming
