#pragma once

#include "IThreadScope.h"

namespace Programming {

class Execution;
class IAudioBank;

// The context in which a block runs: its parameters and variables, the running program, and the strips it can start.
class IValueAndEventScope : public IValueReadAccess, public std::enable_shared_from_this<IValueAndEventScope> {
public:
    // The current run, or null if there is none.
    virtual Programming::Execution* Execution() const = 0;
    // Returns the manager of the threads in this scope. Null in the root scope, which belongs to no program.
    virtual IThreadScope* ThreadScope() = 0;

    // Inside a custom block: runs the strip that the user has put into the lane with this number, counted from 1. If
    // there is none, calls `done` immediately.
    virtual void StartStripParameterSource(int parameterNr, ExecutionThread& parentThread, const Completion& done) = 0;
    // Starts the strips in this scope that listen to the channel.
    virtual void StartEventTriggers(int channelNr) = 0;
    // Like `StartEventTriggers`, but then runs the action. A custom block cannot end before the action has returned,
    // even if none of its threads is left.
    virtual void StartEventTriggersThen(int channelNr, const Action& actionToDoBeforeCheckingBlockCompletion) = 0;

    // The recordings of the custom block that contains this scope.
    virtual IAudioBank* ScopeAudioBank() const = 0;
    // The custom block that contains this scope; null on the canvas.
    virtual InstructionBlock* ContainingBlock() const = 0;
};

using ScopePointer = std::shared_ptr<IValueAndEventScope>;

// A scope that takes its global variables from `newGlobalVariableScope`, and everything else from `newWrapped`.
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
