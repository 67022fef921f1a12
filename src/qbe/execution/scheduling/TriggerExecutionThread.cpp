/*
 * Runs as a thread of its own beside the strip that it starts. Each step checks the condition if
 * needed, updates the look of the block and queues the thread for the next time slice, until it is
 * interrupted. `triggered` remembers the started strip and decides whether the condition is
 * checked at all.
 */
#include "TriggerExecutionThread.h"

#include "Execution.h"
#include "qbe/model/BlockEvents.h"

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.TriggerExecutionThread");

TriggerExecutionThread::TriggerExecutionThread(InstructionBlock& newTriggerBlock, ScopePointer scope)
    : ExecutionThread(TriggerStripIDForBlock(newTriggerBlock), std::move(scope), nullptr, nullptr, true),
      triggerBlock(newTriggerBlock) {}

ITriggerInterpreter* TriggerExecutionThread::InterpreterOf(const InstructionBlock& triggerBlock) {
    auto definition = dynamic_cast<TriggerBlockDefinition*>(triggerBlock.Definition().get());
    auto interpreter = definition ? definition->TriggerInterpreter() : nullptr;
    if (!interpreter)
        log.Error("Interpreter is not a trigger interpreter (typename=", triggerBlock.Definition()->TypeName(), ")");
    return interpreter;
}

void TriggerExecutionThread::TakeStep() {
    if (triggerBlock)
        CheckTrigger();
    if (Interrupted())
        return;
    // The block looks ready while its strip is not running, or if meeting the condition again
    // would restart the strip.
    ShowAsTriggerable(!triggered.Thread || triggered.IsSelfInterrupting);
    if (auto execution = Scope().Execution())
        execution->ScheduleRegisteredThreadForNextTimeSlice(shared_from_this());
}

void TriggerExecutionThread::CheckTrigger() {
    // Forgets a strip that has ended, so that the condition is checked again. While a strip runs
    // that does not interrupt itself, the check is skipped.
    if (triggered.Thread && !Scope().ThreadScope()->StripIsRunning(triggered.Thread->StripID))
        triggered = {};
    if (triggered.Thread && !triggered.IsSelfInterrupting)
        return;
    auto start = CheckReadiness();
    if (!start)
        return;
    // Only a self-interrupting strip can still be running here. It is ended before its successor
    // starts.
    if (triggered.Thread)
        triggered.Thread->InterruptRecursively();
    // Checking the condition or interrupting the old thread may have stopped the program. In that case, the strip must
    // not start.
    if (Interrupted())
        return;
    triggered = std::move(*start);
    if (auto execution = Scope().Execution())
        execution->StartExecutionThread(triggered.Thread);
}

std::optional<TriggerStart> TriggerExecutionThread::CheckReadiness() {
    try {
        auto start = InterpreterOf(*triggerBlock)->CheckReadiness(*triggerBlock, Scope());
        // After a check that succeeds, the next failure is logged again.
        hasFailed = false;
        return start;
    } catch (...) {
        // Logs the error only once, because the condition is likely to fail in every frame.
        if (!std::exchange(hasFailed, true))
            log.LogMessage(triggerBlock->Name() + " failed", std::current_exception(), Logger::LogLevel::ERROR);
        return std::nullopt;
    }
}

void TriggerExecutionThread::ShowAsTriggerable(bool triggerable) {
    // `TakeStep` calls this in every step, but the listeners hear only of changes.
    if (triggerable == hasTriggerableLook)
        return;
    hasTriggerableLook = triggerable;
    if (triggerBlock)
        Engine::Guard("BlockEvents.TriggerListening",
                      [&] { BlockEvents::Instance().TriggerListening(*triggerBlock, triggerable); });
}

void TriggerExecutionThread::OnComplete() {
    // Takes back the look, because no further step would do so once the thread has ended.
    ShowAsTriggerable(false);
    triggered = {};
}

} // namespace Programming
