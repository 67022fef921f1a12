#pragma once

#include "ExecutionEngine.h"
#include "qbe/model/IRunControl.h"

namespace Programming {

// What runs before a program and beside it, by the types of the blocks.
struct PreExecution {
    using BlockTypeNames = std::vector<std::string>;

    BlockTypeNames Calibration;                   // brings the hubs into a known state, unless it did so last
    std::optional<BlockTypeNames> Initialization; // before each run
    BlockTypeNames Backdrops;                     // one strip each, as long as the run lasts
};

// Starts and stops programs.
class ExecutionManager final : public Engine::Component, public Common::IManager, public IRunControl {
public:
    static Engine::Ref<ExecutionManager> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override;

    // What others do for it.
    std::function<bool()> ExecutionRequestOverwriteHandle; // false refuses a start
    Action StopSounds, ResetMaxPower, ResetAllOutputs, PlayInterruptSound;

    void SetupPreExecution(PreExecution newPreExecution) { preExecution = std::move(newPreExecution); }

    void GlobalStart();
    void GlobalStop();
    // From within the program: whoever shows it is told.
    void FullStop();

    bool AllowExecuteOnSingleTap() const override { return allowExecuteOnSingleTap; }
    void SetAllowExecuteOnSingleTap(bool allow) { allowExecuteOnSingleTap = allow; }
    void StartRootExecutionThread(InstructionBlock& initialInstruction) override;
    void ToggleTriggerThread(InstructionBlock& initialInstruction) override;

    // Strips that stand on one of the blocks end.
    void InterruptStrip(const BlockSet& blocks);

    using Outcome = std::function<void(bool success)>;
    void Calibrate(const Outcome& completionAction);
    void ResetCalibrationState() { currentCalibration.reset(); }
    // The blocks of that project are no more.
    void HandleProjectClosed();

private:
    bool IsRefused() const { return ExecutionRequestOverwriteHandle && !ExecutionRequestOverwriteHandle(); }
    void AfterEnsureRootExecution(const Outcome& actionOnReady);
    void SetNewRootExecution(Outcome actionOnReady);
    void RunInitialization(const Outcome& completion);
    void StartBackdrops();

    Engine::Ref<ExecutionEngine> engine;
    Engine::Connection blockRemoved;
    PreExecution preExecution;
    std::optional<PreExecution::BlockTypeNames> currentCalibration; // the last one that succeeded
    bool preExecutionInProgress = false, allowExecuteOnSingleTap = true;
};

} // namespace Programming
