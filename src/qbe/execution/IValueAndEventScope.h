#pragma once

#include "IThreadScope.h"

namespace Programming {

class Execution;
class IAudioBank;

// What a running block reads and starts: parameters are read in it, variables and the surroundings are reached by it.
class IValueAndEventScope : public IValueReadAccess, public std::enable_shared_from_this<IValueAndEventScope> {
public:
    // None outside of a program.
    virtual Programming::Execution* Execution() const = 0;
    virtual IThreadScope* ThreadScope() = 0;

    // Runs the strip that was handed to the user-made block around; without one it is done at once.
    virtual void StartStripParameterSource(int parameterNr, ExecutionThread& parentThread, const Completion& done) = 0;
    // Starts every strip that listens to the channel; `Then` acts before the scope can complete.
    virtual void StartEventTriggers(int channelNr) = 0;
    virtual void StartEventTriggersThen(int channelNr, const Action& actionToDoBeforeCheckingBlockCompletion) = 0;

    // The recordings of the user-made block around.
    virtual IAudioBank* ScopeAudioBank() const = 0;
    // The user-made block whose inside this is; none on the canvas.
    virtual InstructionBlock* ContainingBlock() const = 0;
};

using ScopePointer = std::shared_ptr<IValueAndEventScope>;

// Another scope, but with global variables of its own.
class WrappingValueAndEventScope final : public IValueAndEventScope {
public:
    WrappingValueAndEventScope(ScopePointer newWrapped, std::shared_ptr<IVariableScope> newGlobalVariableScope)
        : wrapped(std::move(newWrapped)), globalVariableScope(std::move(newGlobalVariableScope)) {}

    int ScopeDepth() const override { return wrapped->ScopeDepth(); }
    ExecutionEnvironment& Environment() override { return wrapped->Environment(); }
    Value EvaluateParameterSource(int parameterNr) override { return wrapped->EvaluateParameterSource(parameterNr); }
    IVariableScope& LocalVariableScope() override { return wrapped->LocalVariableScope(); }
    IVariableScope& GlobalVariableScope() override { return *globalVariableScope; }
    TimerHelper& Timer() override { return wrapped->Timer(); }
    Programming::Execution* Execution() const override { return wrapped->Execution(); }
    IThreadScope* ThreadScope() override { return wrapped->ThreadScope(); }
    void StartStripParameterSource(int parameterNr, ExecutionThread& parentThread, const Completion& done) override {
        wrapped->StartStripParameterSource(parameterNr, parentThread, done);
    }
    void StartEventTriggers(int channelNr) override { wrapped->StartEventTriggers(channelNr); }
    void StartEventTriggersThen(int channelNr, const Action& action) override {
        wrapped->StartEventTriggersThen(channelNr, action);
    }
    IAudioBank* ScopeAudioBank() const override { return wrapped->ScopeAudioBank(); }
    InstructionBlock* ContainingBlock() const override { return wrapped->ContainingBlock(); }

private:
    const ScopePointer wrapped;
    const std::shared_ptr<IVariableScope> globalVariableScope;
};

} // namespace Programming
