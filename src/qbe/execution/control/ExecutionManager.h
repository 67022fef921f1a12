#pragma once

#include "ExecutionEngine.h"
#include "qbe/model/IRunControl.h"
#include "qbe/records/PProject.h"

namespace Programming {

// Starts and stops programs.
class ExecutionManager final : public Engine::Component, public Common::IManager, public IRunControl {
public:
    static Engine::Ref<ExecutionManager> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    void TearDown() override { blockRemoved.End(); }
    std::optional<Common::ManagerTypes> DependencyTypes() const override;

    // What the canvas and the app do for it.
    std::function<bool()> ExecutionRequestOverwriteHandle; // false refuses a start
    Action StopSounds, ResetMaxPower, ResetAllOutputs, PlayInterruptSound;

    // Takes over what runs before the program and beside it.
    void SetupPreExecution(const PProgram& program);

    using Outcome = std::function<void(bool success)>;
    // What still runs ends. Tells whether the program has begun, at once or in a later frame.
    void GlobalStart(const Outcome& onStarted = [](bool) {});
    void GlobalStop();
    // A program stops itself: whoever shows it is told.
    void FullStop();

    bool AllowExecuteOnSingleTap() const override { return allowExecuteOnSingleTap; }
    void SetAllowExecuteOnSingleTap(bool allow) { allowExecuteOnSingleTap = allow; }
    void StartRootExecutionThread(InstructionBlock& initialInstruction) override;
    void ToggleTriggerThread(InstructionBlock& initialInstruction) override;

    // Strips that stand on one of the blocks end.
    void InterruptStrip(const BlockSet& blocks);

    // Brings the hubs into a known state, unless that was done last.
    void Calibrate(const Outcome& completionAction = [](bool) {});
    void ResetCalibrationState() { currentCalibration.reset(); }
    // The blocks of that project are no more.
    void HandleProjectClosed();

private:
    bool IsRefused() const { return ExecutionRequestOverwriteHandle && !ExecutionRequestOverwriteHandle(); }
    void AfterEnsureRootExecution(const Outcome& actionOnReady);
    void SetNewRootExecution(Outcome actionOnReady);
    void RunInitialization(const Outcome& completion);
    void StartBackdrops(Execution& execution);

    Engine::Ref<ExecutionEngine> engine;
    Engine::Connection blockRemoved;
    using BlockTypeNames = std::vector<std::string>;
    BlockTypeNames calibrationSequence, backdrops;
    std::optional<BlockTypeNames> initializationSequence;
    std::optional<BlockTypeNames> currentCalibration; // the last one that succeeded
    bool preExecutionInProgress = false, allowExecuteOnSingleTap = true;
};

} // namespace Programming
