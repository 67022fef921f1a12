/*
 * Builds the outermost scope, which owns the global variables, and clears them on request. This
 * scope belongs to no running program, so it answers in two ways: queries such as `Execution` or
 * `ThreadScope` give null, while locals, the timer and event triggers throw `std::logic_error`.
 */
#include "ExecutionEnvironment.h"

#include "ExecutionThread.h"
#include "VariableScope.h"
#include "foundation/logging/Log.h"

#include <stdexcept>

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.ExecutionEnvironment");

namespace {

class RootValueScope final : public IValueAndEventScope {
public:
    explicit RootValueScope(ExecutionEnvironment& newEnvironment) : environment(newEnvironment) {}

    int ScopeDepth() const override { return 0; }
    ExecutionEnvironment& Environment() override { return environment; }
    Value EvaluateParameterSource(int) override { return {}; }
    IVariableScope& LocalVariableScope() override { throw std::logic_error("The root value scope has no locals."); }
    TimerHelper& Timer() override { throw std::logic_error("The root value scope has no timer."); }
    IVariableScope& GlobalVariableScope() override { return globalVariableScope; }
    Programming::Execution* Execution() const override { return nullptr; }
    IThreadScope* ThreadScope() override { return nullptr; }
    // There is no strip to run here, so the block that asked is done at once instead of waiting
    // forever.
    void StartStripParameterSource(int, ExecutionThread&, const Completion& done) override { done(); }
    void StartEventTriggers(int) override { throw std::logic_error("The root value scope has no strips."); }
    // `StartEventTriggers` throws, so the action never runs.
    void StartEventTriggersThen(int channelNr, const Action&) override { StartEventTriggers(channelNr); }
    IAudioBank* ScopeAudioBank() const override { return nullptr; }
    InstructionBlock* ContainingBlock() const override { return nullptr; }

private:
    ExecutionEnvironment& environment;
    VariableScope globalVariableScope;
};

} // namespace

// The scope keeps only a reference to this environment, so a copy of the pointer must not be used
// after the environment is gone.
ExecutionEnvironment::ExecutionEnvironment(IDispatcher& dispatcher)
    : Dispatcher(dispatcher), RootValueScope(std::make_shared<Programming::RootValueScope>(*this)) {}

void ExecutionEnvironment::Reset() {
    log.Debug("Reset ExecutionEnvironment");
    RootValueScope->GlobalVariableScope().Reset();
}

} // namespace Programming
