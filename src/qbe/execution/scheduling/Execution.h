#pragma once

#include "foundation/util/LifespanHolder.h"
#include "qbe/execution/ExecutionThread.h"

#include <deque>

namespace Programming {

class ExecutionScope;

enum class ExecutionType { Program, Calibration };

// One run of a program. In each frame its threads take turns, one block at a time, until all of them wait or
// `MAX_RUN_TIME` has passed.
class Execution final : public Engine::Trackable,
                        public Common::ILifespan,
                        public std::enable_shared_from_this<Execution> {
public:
    static constexpr std::chrono::milliseconds MAX_RUN_TIME{10};

    Execution(std::shared_ptr<ExecutionScope> newRootScope, Programming::ExecutionType type);

    const Programming::ExecutionType ExecutionType;

    // The number of steps that all threads have taken since the app started. A step runs a block or checks a trigger.
    inline static std::int64_t StepCount = 0;

    // `StatusChanged` is raised with true when the first thread starts, and with false when no thread is left.
    // `TriggerStatusChanged` is raised with true when the first trigger is switched on, and with false when the last
    // trigger is switched off.
    Engine::Event<bool> StatusChanged, TriggerStatusChanged;

    bool HasRootScope(const ExecutionScope& scope) const { return rootScope.get() == &scope; }
    bool IsExecuting() const;
    bool HasAnyActiveTriggers() const;
    bool HasAnyStrongActivities() const;
    bool IsComplete() const;
    // Keeps a strip alive that is not on the canvas. Blocks on the canvas are kept alive by their views.
    void Keep(std::shared_ptr<InstructionBlock> strip) { kept.push_back(std::move(strip)); }

    void BeginLifespan() override { unyieldingCount = 0; }
    // Ends all threads. The run cannot be continued.
    void EndLifespan() override;

    // Starts the thread. If its strip is already running, it starts again from the beginning.
    void StartExecutionThread(const std::shared_ptr<ExecutionThread>& thread);
    void ToggleTriggerThread(InstructionBlock& triggerBlock);

    void ScheduleRegisteredThread(std::shared_ptr<ExecutionThread> thread);
    void ScheduleRegisteredThreadForNextTimeSlice(std::shared_ptr<ExecutionThread> thread);
    // Lets the threads take turns until all of them wait or `MAX_RUN_TIME` has passed. Returns false if no thread was
    // ready to run.
    bool RunForAWhile();

private:
    const std::shared_ptr<ExecutionScope> rootScope;
    std::vector<std::shared_ptr<InstructionBlock>> kept;
    bool stopped = false;
    unsigned unyieldingCount = 0; // the number of frames that ended while threads were still ready
    std::deque<std::shared_ptr<ExecutionThread>> threadsReadyToRunInThisTimeslice;
    std::vector<std::shared_ptr<ExecutionThread>> threadsReadyToRunInNextTimeslice;
};

} // namespace Programming
