/*
 * Holds one current run, lets it work for a while in each frame and then refreshes the output
 * displays from the root scope. The root scope and the environment are created in `Initialize` and
 * reused by successive program runs, so variables last until `ResetEnvironmentState`. Status
 * changes of a run and block events are passed on to the engine's own listeners. `Initialize` must
 * come first, because the other methods dereference what it creates.
 */
#include "ExecutionEngine.h"

#include "Dispatcher.h"
#include "qbe/execution/scheduling/CompositeInterpreters.h"

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.ExecutionEngine");

Engine::Ref<ExecutionEngine> ExecutionEngine::Instance;

std::optional<Common::ManagerTypes> ExecutionEngine::DependencyTypes() const {
    return Common::DependsOn<Dispatcher, SnapSystemFacade>();
}

void ExecutionEngine::Initialize(const Common::ManagerBundle* managers) {
    Instance = this;
    AddCompositeBlocks();
    // The environment comes before the root scope, which is built on its `RootValueScope`.
    environment = std::make_unique<Programming::ExecutionEnvironment>(*managers->GetManager<Dispatcher>());
    rootScope =
        std::make_shared<RootExecutionScope>(*managers->GetManager<SnapSystemFacade>(), environment->RootValueScope);
    currentExecution.OnLifespanChanged.Add(this, [this](Execution* old, Execution* now) {
        Engine::Guard("ExecutionEngine.OnExecutionChanged", [&] { OnExecutionChanged(old, now); });
    });
    shown = BlockEvents::Instance().ExecutionShown.Connect(this, [this](auto& event) { OnExecutionShown(event); });
}

void ExecutionEngine::Update() {
    if (auto execution = currentExecution.Current())
        execution->RunForAWhile();
    // The displays follow the run, so they show the values of this frame. A failing display is
    // only logged and does not end the update.
    try {
        outputDisplays.UpdateAllDisplays(*rootScope);
    } catch (...) {
        log.Error("Exception in UpdateOutputDisplays: ", Engine::Describe(std::current_exception()));
    }
}

void ExecutionEngine::SetNewExecution(std::shared_ptr<Execution> execution) {
    auto& run = *execution;
    // The handler is stored in the run itself, so it captures a plain reference. A `shared_ptr`
    // here would make the run keep itself alive.
    run.StatusChanged.Add(this, [this, &run](bool busy) { ExecutionStatusChanged(run, busy); });
    run.TriggerStatusChanged.Add(this, [this](bool active) { TriggerStatusChanged(active); });
    currentExecution.Set(std::move(execution));
}

void ExecutionEngine::ClearExecution() {
    currentExecution.Set(nullptr);
    ResetEnvironmentState();
}

void ExecutionEngine::ResetEnvironmentState() {
    environment->Reset();
    rootScope->ResetLocalVariables();
    Engine::Guard("ExecutionEngine.OnExecutionEnvironmentReset", [this] { OnExecutionEnvironmentReset(); });
}

void ExecutionEngine::ExecuteHeadlessly(ExecutionType type, const std::shared_ptr<InstructionBlock>& sequence,
                                        std::function<void(bool)> completionAction) {
    if (CurrentExecution())
        throw std::logic_error("Cannot start headless execution - there is already an active execution");
    auto strips = std::make_shared<ExecutionScopeTemplate>();
    strips->AddBlockToScope(*sequence);
    auto scope = std::make_shared<ExecutionScope>(strips, environment->RootValueScope, nullptr, false,
                                                  [this, completionAction = std::move(completionAction)](bool success) {
                                                      // Clears the run before reporting, so that the
                                                      // action can go on to set up the next one, as
                                                      // `ExecutionManager` does after a calibration.
                                                      ClearExecution();
                                                      completionAction(success);
                                                  });
    auto execution = std::make_shared<Execution>(scope, type);
    SetNewExecution(execution);
    // The scope gets a plain pointer, as the engine owns the run, and it must have it before it
    // starts.
    scope->SetExecution(execution.get());
    scope->Start(nullptr);
}

void ExecutionEngine::OnExecutionShown(const BlockEvents::Execution& event) {
    auto execution = CurrentExecution();
    if (!execution || execution->IsComplete())
        return;
    // Compares addresses: the event is about the instruction itself if both refer to the same
    // object, and otherwise about a reporter.
    bool isInstruction = &event.Block == event.Instruction;
    auto& hook = isInstruction ? InstructionExecutionHook : DataBlockExecutionHook;
    try {
        hook(execution->ExecutionType, event);
    } catch (...) {
        log.Warn(isInstruction ? "InstructionExecutionHook" : "DataBlockExecutionHook",
                 " threw an exception: ", Engine::Describe(std::current_exception()));
    }
}

} // namespace Programming
