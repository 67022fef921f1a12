/*
 * Runs strips block by block. `TakeStep` executes the current block and gives it a `Completion`;
 * when the block calls that, `BlockDone` moves on and hands the thread back to the `Execution` for
 * its next turn, or completes it after the last block. Interrupting a thread also ends it through
 * `Complete`, which removes it from its thread scope and then tells whoever started it.
 */
#include "ExecutionThread.h"

#include "qbe/execution/scheduling/Execution.h"

#include <algorithm>

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.ExecutionThread");

// Does nothing if the thread is already gone. The cast is valid because only
// `StripExecutionThread` can create a `Completion` with a thread.
void Completion::operator()() const {
    if (auto running = thread.lock())
        static_cast<StripExecutionThread&>(*running).BlockDone(step);
}

// A block that is already done has an outdated `step`, so its listener is dropped. An interruption
// leaves `step` unchanged, so a block that registers late still gets its call.
void Completion::RegisterInterruptionListener(Action listener) const {
    auto running = std::static_pointer_cast<StripExecutionThread>(thread.lock());
    if (!running || running->step != step)
        return;
    if (running->Interrupted())
        listener();
    else
        running->interruptionListeners.push_back(std::move(listener));
}

ExecutionThread::ExecutionThread(ExecutionStripID stripID, ScopePointer newScope, CompletionAction newCompletionAction,
                                 std::shared_ptr<ExecutionThread> parentThread, bool isWeak)
    : ParentThread(std::move(parentThread)),
      StripID(stripID),
      RootStripID(ParentThread ? ParentThread->RootStripID : stripID),
      IsWeak(isWeak),
      scope(std::move(newScope)),
      completionAction(std::move(newCompletionAction)) {}

// Walks from `other` up through its parents. If A waits for B and B for C, `A.IsOrWaitsFor(C)` is
// true, but `C.IsOrWaitsFor(A)` is false.
bool ExecutionThread::IsOrWaitsFor(const ExecutionThread& other) const {
    for (auto thread = &other; thread; thread = thread->ParentThread.get())
        if (thread == this)
            return true;
    return false;
}

void ExecutionThread::Interrupt(const ExecutionThread* spared) {
    if (interrupted || completed)
        return;
    auto held = shared_from_this();
    // Set before anything else runs, so that calls coming back here from parents, listeners or
    // completion actions return immediately.
    interrupted = true;
    // A parent in another thread scope, such as the caller of a custom block, keeps running.
    // Parents end first, so they are already interrupted when the completion action of this thread
    // reports back to them.
    if (ParentThread && ParentThread->scope->ThreadScope() == scope->ThreadScope() &&
        !(spared && ParentThread->IsOrWaitsFor(*spared)))
        ParentThread->Interrupt(spared);
    RunInterruptionListeners();
    OnInterrupted();
    Complete();
}

void ExecutionThread::InterruptRecursively() {
    auto held = shared_from_this();
    Interrupt();
    scope->ThreadScope()->InterruptThreadsStartedBy(*this);
}

// Without an execution, or after an interruption, nothing starts and `laneCompleted` is never
// called. The lane gets this thread as its parent, so interrupting the lane also ends this thread
// if both share a thread scope.
void ExecutionThread::StartLane(InstructionBlock* initialInstruction, CompletionAction laneCompleted,
                                ScopePointer laneScope) {
    if (!laneScope)
        laneScope = scope;
    if (auto execution = laneScope->Execution(); execution && !interrupted)
        execution->StartExecutionThread(std::make_shared<StripExecutionThread>(
            initialInstruction, laneScope, std::move(laneCompleted), shared_from_this(), false));
}

void ExecutionThread::Complete() {
    completed = true;
    auto& threadScope = *scope->ThreadScope();
    if (!threadScope.StripIsRunning(StripID)) {
        log.Error("Completing thread which is not running in its scope: this=", Text(),
                  " scope=", threadScope.ScopeName());
        return;
    }
    // Unregistering may remove the last thread of a custom block. The check is held back until the
    // completion action has run, because that action may start the next lane.
    threadScope.SuspendingCompletionChecking([this] {
        scope->ThreadScope()->UnregisterActivity(*this);
        // Taking the action out of the member ensures that it runs at most once.
        if (auto action = std::exchange(completionAction, {}))
            try {
                action(interrupted);
            } catch (...) {
                log.LogMessage("What follows a strip failed", std::current_exception(), Logger::LogLevel::ERROR);
                if (ParentThread)
                    ParentThread->OnLaneFailed();
            }
        OnComplete();
    });
}

static ExecutionStripID StripIDOf(const InstructionBlock* initialInstruction) {
    static std::uint64_t emptyStrips = 0;
    if (initialInstruction)
        return initialInstruction->StripID();
    // Each empty strip gets a new number (1, 2, 3 and so on). With a shared ID, a second empty
    // lane would count as already running and be refused.
    return {ExecutionStripID::Kind::EmptyStrip, ++emptyStrips};
}

StripExecutionThread::StripExecutionThread(InstructionBlock* initialInstruction, ScopePointer scope,
                                           CompletionAction completionAction,
                                           std::shared_ptr<ExecutionThread> parentThread, bool isWeak)
    : ExecutionThread(StripIDOf(initialInstruction), std::move(scope), std::move(completionAction),
                      std::move(parentThread), isWeak),
      currentInstruction(initialInstruction) {}

void StripExecutionThread::TakeStep() {
    auto instruction = currentInstruction.Get();
    auto interpreter = instruction ? instruction->InstructionDefinition()->Interpreter() : nullptr;
    if (!interpreter) {
        if (instruction)
            log.Error("There is no Interpreter for Instruction ", instruction->Definition()->TypeName());
        Complete();
        return;
    }
    auto held = instruction->Share();
    ShowInstructionAsExecuting(true);
    // Does not run the block if a listener of `ShowInstructionAsExecuting` has stopped the program.
    if (Interrupted())
        return;
    // `step` becomes odd here and even again in `BlockDone`. The first block runs as step 1 and
    // ends at 2, the second runs as step 3, so a late call from the first block still carries 1
    // and is ignored.
    Completion done(weak_from_this(), ++step);
    try {
        interpreter->Execute(*instruction, *this, done);
    } catch (...) {
        log.LogMessage(instruction->Name() + " failed", std::current_exception(), Logger::LogLevel::ERROR);
        // A failed block counts as done, so the strip continues. If the block had already called
        // `done` before it threw, this call has no effect.
        done();
    }
}

void StripExecutionThread::BlockDone(int doneStep) {
    if (doneStep != step || step % 2 == 0 || Interrupted())
        return;
    ++step;
    // These listeners would stop work of the block that has just ended, so they must not be left
    // for the next one.
    interruptionListeners.clear();
    ShowInstructionAsExecuting(false);
    // A listener of the display may have interrupted the thread, which has then already completed.
    if (Interrupted())
        return;
    // The next block is looked up only now, so changes to the strip while the block was running
    // take effect.
    currentInstruction = currentInstruction ? currentInstruction->NextInstruction() : nullptr;
    if (!currentInstruction)
        Complete();
    else if (auto execution = Scope().Execution())
        execution->ScheduleRegisteredThread(shared_from_this());
}

void StripExecutionThread::RunInterruptionListeners() {
    // The guard keeps a listener that throws from stopping the others.
    for (auto& listener : std::exchange(interruptionListeners, {}))
        Engine::Guard("ExecutionThread.Interrupt", listener);
}

void StripExecutionThread::OnComplete() {
    // Matters after an interruption, when the current block is still shown as executing. After a
    // normal end there is no current block, and this does nothing.
    ShowInstructionAsExecuting(false);
}

void StripExecutionThread::ShowInstructionAsExecuting(bool executing) {
    if (auto instruction = currentInstruction.Get())
        Engine::Guard("ExecutionThread.ShowInstructionAsExecuting", [&] {
            if (executing)
                instruction->ShowAsExecuting(RootStripID, instruction);
            else
                instruction->ShowAsExecuting({}, nullptr);
        });
}

bool StripExecutionThread::IsAtBlockInBlockSet(const BlockSet& blocks) const {
    return currentInstruction && blocks.contains(currentInstruction.Get());
}

std::string StripExecutionThread::Text() const {
    return (currentInstruction ? currentInstruction->Name() : "null") + (Interrupted() ? " interrupted" : "");
}

} // namespace Programming
