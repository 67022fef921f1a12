#pragma once

#include "ExecutionEnvironment.h"
#include "qbe/model/Block.h"

#include <unordered_set>

namespace Programming {

using BlockSet = std::unordered_set<const ISnapBlock*>;

// How a block tells its thread that it is done. Only the first call counts, and none after an interruption.
class Completion {
public:
    void operator()() const;
    // For a block that waits: what ends the wait when the thread is interrupted before the block is done.
    void RegisterInterruptionListener(Action listener) const;

private:
    friend class StripExecutionThread;
    Completion(std::weak_ptr<ExecutionThread> newThread, int newStep) : thread(std::move(newThread)), step(newStep) {}

    std::weak_ptr<ExecutionThread> thread;
    int step;
};

// One line of work in a running program: a strip, or the polling of a trigger. Its scope keeps it until it completes.
class ExecutionThread : public std::enable_shared_from_this<ExecutionThread> {
public:
    using CompletionAction = std::function<void(bool isInterrupted)>;

    ExecutionThread(const ExecutionThread&) = delete;
    ExecutionThread& operator=(const ExecutionThread&) = delete;
    virtual ~ExecutionThread() = default;

    const std::shared_ptr<ExecutionThread> ParentThread; // waits for this one
    const ExecutionStripID StripID, RootStripID;         // of this thread, and of the outermost one that waits for it
    const bool IsWeak;                                   // does not keep its scope running

    // The scope in which blocks read their parameters.
    IValueAndEventScope& Scope() const { return *scope; }
    bool Interrupted() const { return interrupted; }
    // Raised for what outlasts the block that started it.
    Engine::Event<> OnInterrupted;

    bool IsOrWaitsFor(const ExecutionThread& other) const;

    // Ends it with the threads that wait for it in the same scope, unless they wait for `spared`, too.
    void Interrupt(const ExecutionThread* spared = nullptr);
    // Ends also all that it started in its scope.
    void InterruptRecursively();

    // For a block with lanes: runs one of them, by its first block. An empty one takes a step, too.
    void StartLane(InstructionBlock* initialInstruction, CompletionAction laneCompleted, ScopePointer laneScope = {});

    virtual void TakeStep() = 0;
    virtual bool IsAtBlockInBlockSet(const BlockSet& blocks) const = 0;
    virtual std::string Text() const = 0; // for logs

protected:
    ExecutionThread(ExecutionStripID stripID, ScopePointer newScope, CompletionAction newCompletionAction,
                    std::shared_ptr<ExecutionThread> parentThread, bool isWeak);

    bool Completed() const { return completed; }
    void Complete();
    virtual void RunInterruptionListeners() {}
    // The action that waited for this thread failed.
    virtual void OnLaneFailed() {}
    virtual void OnComplete() = 0;

private:
    const ScopePointer scope;
    CompletionAction completionAction;
    bool interrupted = false, completed = false;
};

// Runs the blocks of a strip, one after the other.
class StripExecutionThread : public ExecutionThread {
public:
    StripExecutionThread(InstructionBlock* initialInstruction, ScopePointer scope, CompletionAction completionAction,
                         std::shared_ptr<ExecutionThread> parentThread, bool isWeak);

    void TakeStep() override;
    bool IsAtBlockInBlockSet(const BlockSet& blocks) const override;
    std::string Text() const override;

protected:
    void RunInterruptionListeners() override;
    void OnLaneFailed() override { BlockDone(step); }
    void OnComplete() override;

private:
    friend class Completion;
    void BlockDone(int doneStep);
    void ShowInstructionAsExecuting(bool executing);

    Engine::Ref<InstructionBlock> currentInstruction;
    std::vector<Action> interruptionListeners; // of the current instruction
    int step = 0;                              // odd while an instruction is executing
};

} // namespace Programming
