#pragma once

#include "Execution.h"
#include "qbe/execution/VariableScope.h"

namespace Programming {

// The strips of a program that begin with a start block, an event or a trigger. All others are left out.
struct ExecutionScopeTemplate {
    using Strips = std::vector<std::shared_ptr<InstructionBlock>>;

    std::string ScopeName;
    Strips StartInstructions, EventTriggerInstructions, ConditionTriggers;

    void AddBlockToScope(ISnapBlock& block);
    void RemoveBlockFromScope(const ISnapBlock& block);
};

// Runs one program and owns its threads. When the last thread has ended, the scope calls its completion action.
class ExecutionScope : public IValueAndEventScope, public IThreadScope {
public:
    using CompletionAction = std::function<void(bool success)>;
    using TemplatePointer = std::shared_ptr<const ExecutionScopeTemplate>;
    static constexpr int RecursionDepthLimit = 100;

    // `newParameterScope` is the scope of the caller. `newContainingBlock` is the custom block that contains the
    // program. The program can read the parameters of this block and run the strips in the lanes of this block.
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

    // Starts the triggers and the strips that begin with a start block. In a custom instruction, the triggers are
    // stopped when no other thread is left, because the instruction would otherwise never end.
    void Start(const std::shared_ptr<ExecutionThread>& parentThread);
    void StartTriggerThreadForBlock(InstructionBlock& triggerBlock);
    // Checks the triggers in order. Returns the thread to start for the first trigger whose condition is met.
    std::optional<TriggerStart> CheckTriggers();
    // Ends all threads and reports to the completion action that the program was aborted.
    void InterruptFromOutside();
    // Interrupts the strips that are running one of these blocks, and the triggers among these blocks. Returns how many
    // strips and triggers were interrupted.
    int InterruptThreadsAtBlocks(const BlockSet& blocks);

    bool HasAnyActiveTriggers() const { return triggerThreadCount > 0; }
    bool HasAnyStrongActivities() const { return strongThreadCount > 0; }
    virtual bool ReadyToStop() const { return activities.empty() && suspensionLevel == 0; }

protected:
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
