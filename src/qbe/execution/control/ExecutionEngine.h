#pragma once

#include "OutputDisplayHandler.h"
#include "engine/scene/Component.h"
#include "qbe/execution/scheduling/RootExecutionScope.h"
#include "qbe/model/BlockEvents.h"

namespace Programming {

// Owns the current run of a program and continues it in every frame.
class ExecutionEngine final : public Engine::Component, public Common::IManager {
public:
    static constexpr int UpdateOrder = Engine::UpdateOrders::ExecutionEngine;
    static Engine::Ref<ExecutionEngine> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    void TearDown() override { currentExecution.Set(nullptr); }
    void Destroyed() override { TearDown(); }
    std::optional<Common::ManagerTypes> DependencyTypes() const override;
    void Update() override;

    Execution* CurrentExecution() const { return currentExecution.Current().get(); }
    Programming::ExecutionEnvironment& ExecutionEnvironment() { return *environment; }
    const std::shared_ptr<RootExecutionScope>& RootScope() const { return rootScope; }

    // Ends the current run and makes `execution` the current run.
    void SetNewExecution(std::shared_ptr<Execution> execution);
    void ClearExecution();
    void ResetEnvironmentState();
    // Runs a strip that is not part of the program on the canvas. Throws if there is a current `Execution`, even a
    // finished one.
    void ExecuteHeadlessly(ExecutionType type, const std::shared_ptr<InstructionBlock>& sequence,
                           std::function<void(bool success)> completionAction);

    // Raised when the current run is replaced. The arguments are the old and the new run, which can be null.
    Engine::Event<Execution*, Execution*> OnExecutionChanged;
    // Raised with true when the first thread of a run starts, and with false when no thread is left.
    Engine::Event<Execution&, bool> ExecutionStatusChanged;
    // Raised with true when the first trigger is switched on, and with false when the last trigger is switched off.
    Engine::Event<bool> TriggerStatusChanged;
    Engine::Event<> OnExecutionEnvironmentReset;
    Engine::Event<> OnProgramExecutionEndedFromWithin;
    // `InstructionExecutionHook` is raised when an instruction starts or stops running, and `DataBlockExecutionHook`
    // at the same time for each reporter that is plugged into it.
    Engine::Event<ExecutionType, const BlockEvents::Execution&> InstructionExecutionHook, DataBlockExecutionHook;

private:
    void OnExecutionShown(const BlockEvents::Execution& event);

    std::unique_ptr<Programming::ExecutionEnvironment> environment;
    std::shared_ptr<RootExecutionScope> rootScope;
    Common::LifespanHolder<Execution> currentExecution;
    OutputDisplayHandler outputDisplays;
    Engine::Connection shown;
};

} // namespace Programming
