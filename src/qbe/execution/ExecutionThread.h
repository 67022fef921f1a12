#pragma once

#include "ExecutionEnvironment.h"
#include "qbe/model/Block.h"

#include <unordered_set>

namespace Programming {

using BlockSet = std::unordered_set<const ISnapBlock*>;

// A block calls this when it is done, and the thread continues with the next block. Further calls are ignored, and so
// are calls after an interruption.
class Completion {
public:
    void operator()() const;
    // Registers a function that stops the work of the block if the thread is interrupted before the block is done. If
    // the thread is already interrupted, calls it immediately.
    void RegisterInterruptionListener(Action listener) const;

private:
    friend class StripExecutionThread;
    Completion(std::weak_ptr<ExecutionThread> newThread, int newStep) : thread(std::move(newThread)), step(newStep) {}

    std::weak_ptr<ExecutionThread> thread;
    int step;
};

// Runs a strip of a program, or checks the condition of a trigger. This is not a thread of the operating system: all
// threads of a program take turns on the main thread. The scope keeps a thread alive until it completes.
class ExecutionThread : public std::enable_shared_from_this<ExecutionThread> {
public:
    using CompletionAction = std::function<void(bool isInterrupted)>;

    ExecutionThread(const ExecutionThread&) = delete;
    ExecutionThread& operator=(const ExecutionThread&) = delete;
    virtual ~ExecutionThread() = default;

    const std::shared_ptr<ExecutionThread> ParentThread; // the thread that waits for this one, or null
    const ExecutionStripID StripID, RootStripID;         // of this thread, and of its outermost parent
    const bool IsWeak; // if true, a custom block can end without waiting for this thread

    // The scope in which blocks read their parameters.
    IValueAndEventScope& Scope() const { return *scope; }
    bool Interrupted() const { return interrupted; }
    // Raised when the thread is interrupted, to stop sounds that continue after their block has ended.
    Engine::Event<> OnInterrupted;

    bool IsOrWaitsFor(const ExecutionThread& other) const;

    // Ends this thread, and the parent threads that wait for it in the same scope. Does not end the parent thread
    // `spared`, nor the threads that wait for `spared`.
    void Interrupt(const ExecutionThread* spared = nullptr);
    // Like `Interrupt`, but also ends the threads in the same scope that this one waits for.
    void InterruptRecursively();

    // Runs a lane of a block, given its first instruction. An empty lane (null) ends in a later step, not immediately.
    // Otherwise, an endless loop around it would freeze the app.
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
    // Called when a lane has ended, but its `laneCompleted` has thrown an exception. The thread that started the lane
    // can then continue with its next block instead of waiting forever.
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
    int step = 0;                              // counts starts and ends of instructions; odd while one is executing
};

} // namespace Programming
