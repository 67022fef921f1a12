#include "CoreBlocks.h"

#include "engine/core/Clock.h"
#include "engine/core/Numbers.h"
#include "qbe/execution/BlockFamily.h"

namespace Programming {

namespace {

void WaitUntil(std::function<bool()> isOver, ExecutionThread& thread, const Completion& done) {
    if (isOver())
        done();
    else
        done.RegisterInterruptionListener(
            thread.Scope().Environment().Dispatcher.DispatchAction(done, thread, std::move(isOver)));
}

void WaitForTime(InstructionBlock& block, ExecutionThread& thread, Completion done) {
    auto seconds = double(block.FirstParameter().NumberValue(thread.Scope()));
    // Compares the elapsed time with the duration, because an end time could be too large to be represented.
    using std::chrono::milliseconds;
    milliseconds duration(Engine::RoundHalfAwayFromZero<std::int64_t>(seconds * 1000));
    auto isOver = [=, start = Engine::Clock::Current().Steady()] {
        return std::chrono::floor<milliseconds>(Engine::Clock::Current().Steady() - start) >= duration;
    };
    WaitUntil(isOver, thread, done);
}

void WaitForTrue(InstructionBlock& block, ExecutionThread& thread, Completion done) {
    auto isOver = [&condition = block.FirstParameter(), &scope = thread.Scope()] {
        return condition.BooleanValue(scope);
    };
    WaitUntil(isOver, thread, done);
}

constexpr InstructionRow instructions[]{{"WaitForTime", WaitForTime}, {"WaitForTrue", WaitForTrue}};

// Starts the strip that begins with the trigger. With `onEdge`, the strip starts each time the condition becomes true;
// if it is still running, it begins again. Without `onEdge`, the strip starts whenever it is not running and the
// condition is true.
class ConditionTrigger final : public ITriggerInterpreter {
public:
    explicit ConditionTrigger(bool newOnEdge) : onEdge(newOnEdge) {}

    // The state is the previous value of the condition. It begins with true, so that a condition that is true at the
    // very first check does not count as having become true.
    std::any CreateInstructionState(InstructionBlock&) override { return true; }

    std::optional<TriggerStart> CheckReadiness(InstructionBlock& block, IValueAndEventScope& scope) override {
        bool condition = block.FirstParameter().BooleanValue(scope);
        bool lastValue = std::exchange(std::any_cast<bool&>(block.InstructionState()), condition);
        if (!condition || (onEdge && lastValue))
            return std::nullopt;
        return TriggerStart{
            std::make_shared<StripExecutionThread>(&block, scope.shared_from_this(), nullptr, nullptr, true), onEdge};
    }

    void Execute(InstructionBlock&, ExecutionThread&, Completion completionAction) override { completionAction(); }

private:
    const bool onEdge;
};

} // namespace

void AddWaitBlocks() {
    AddBlocks(instructions);
    BlockImplementations::AddTrigger("StartOnTrue", [] { return std::make_unique<ConditionTrigger>(false); });
    BlockImplementations::AddTrigger("StartOnEdge", [] { return std::make_unique<ConditionTrigger>(true); });
}

} // namespace Programming
