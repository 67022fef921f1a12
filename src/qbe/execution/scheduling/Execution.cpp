/*
 * Shares the time of a frame among the threads of one run. A registered thread waits in the queue
 * for this time slice or for the next one; `RunForAWhile` joins both queues and lets the threads
 * step in turn. A thread leaves the queue before its step, so it gets another one only if it is
 * scheduled again. Once `stopped` is set, no thread can be started or queued.
 */
#include "Execution.h"

#include "ExecutionScope.h"
#include "TriggerExecutionThread.h"

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.Execution");

Execution::Execution(std::shared_ptr<ExecutionScope> newRootScope, Programming::ExecutionType type)
    : ExecutionType(type), rootScope(std::move(newRootScope)) {}

bool Execution::IsExecuting() const {
    return rootScope->IsExecuting();
}

bool Execution::HasAnyActiveTriggers() const {
    return rootScope->HasAnyActiveTriggers();
}

bool Execution::HasAnyStrongActivities() const {
    return rootScope->HasAnyStrongActivities();
}

bool Execution::IsComplete() const {
    return rootScope->ReadyToStop();
}

void Execution::EndLifespan() {
    // Set before the interruption, so that code that runs while the threads end cannot start or
    // queue new ones.
    stopped = true;
    rootScope->InterruptFromOutside();
    rootScope->Environment().Dispatcher.CheckAllNow();
}

void Execution::StartExecutionThread(const std::shared_ptr<ExecutionThread>& thread) {
    if (stopped)
        return;
    auto held = shared_from_this();
    auto& threads = *thread->Scope().ThreadScope();
    // `TryRegisterActivity` refuses a strip that is still registered, so the old thread has to go
    // first.
    threads.InterruptThreadRecursively(thread->StripID, false);
    // Interrupting the old thread may have stopped the run. In that case, the new thread must not start.
    if (!stopped && threads.TryRegisterActivity(*thread))
        ScheduleRegisteredThread(thread);
}

void Execution::ToggleTriggerThread(InstructionBlock& triggerBlock) {
    if (!stopped &&
        !rootScope->InterruptThreadRecursively(TriggerExecutionThread::TriggerStripIDForBlock(triggerBlock), false))
        rootScope->StartTriggerThreadForBlock(triggerBlock);
}

void Execution::ScheduleRegisteredThread(std::shared_ptr<ExecutionThread> thread) {
    if (!stopped && !thread->Interrupted())
        threadsReadyToRunInThisTimeslice.push_back(std::move(thread));
}

void Execution::ScheduleRegisteredThreadForNextTimeSlice(std::shared_ptr<ExecutionThread> thread) {
    if (!stopped && !thread->Interrupted())
        threadsReadyToRunInNextTimeslice.push_back(std::move(thread));
}

bool Execution::RunForAWhile() {
    auto& ready = threadsReadyToRunInThisTimeslice;
    std::ranges::move(threadsReadyToRunInNextTimeslice, std::back_inserter(ready));
    threadsReadyToRunInNextTimeslice.clear();
    if (ready.empty())
        return false;
    auto& clock = Engine::Clock::Current();
    auto end = clock.WorkTime() + MAX_RUN_TIME;
    // The time is checked only between steps: a step that begins after 9 ms and takes 5 ms ends at
    // 14 ms.
    while (!ready.empty() && clock.WorkTime() < end) {
        auto thread = std::move(ready.front());
        ready.pop_front();
        // A thread can be interrupted while it is queued. Its entry is then dropped here and does
        // not count as a step.
        if (!thread->Interrupted()) {
            ++StepCount;
            thread->TakeStep();
        }
    }
    // Logs only the 1st, 2nd, 4th, 8th ... time, so that a busy program does not fill the log.
    if (!ready.empty() && std::has_single_bit(++unyieldingCount))
        log.Debug("Program is quite busy and doesn't yield by itself. This has happened in ", unyieldingCount,
                  " frames.");
    return true;
}

} // namespace Programming
