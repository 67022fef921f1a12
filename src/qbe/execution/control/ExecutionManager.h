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

    // Callbacks that connect programs with the app and the hubs. `QBEBridge` and `BluetoothDeviceManager` set them.
    std::function<bool()> ExecutionRequestOverwriteHandle; // returns false to refuse a start
    Action StopSounds, ResetMaxPower, ResetAllOutputs, PlayInterruptSound;

    // Sets which blocks run before the program (calibration, initialization) and beside it (backdrops).
    void SetupPreExecution(const PProgram& program);

    using Outcome = std::function<void(bool success)>;
    // Ends the previous run and starts the program. Reports whether it has started, immediately or in a later frame.
    void GlobalStart(const Outcome& onStarted = [](bool) {});
    void GlobalStop();
    // Stops the program, and then tells the listeners of `OnProgramExecutionEndedFromWithin` that the program has
    // ended.
    void FullStop();

    bool AllowExecuteOnSingleTap() const override { return allowExecuteOnSingleTap; }
    void SetAllowExecuteOnSingleTap(bool allow) { allowExecuteOnSingleTap = allow; }
    void StartRootExecutionThread(InstructionBlock& initialInstruction) override;
    void ToggleTriggerThread(InstructionBlock& initialInstruction) override;

    // Interrupts the strips that are running one of these blocks. Triggers among these blocks stop waiting for their
    // condition.
    void InterruptStrip(const BlockSet& blocks);

    // Runs the calibration blocks of the program, unless the same blocks have already calibrated the hubs.
    void Calibrate(const Outcome& completionAction = [](bool) {});
    void ResetCalibrationState() { currentCalibration.reset(); }
    // Forgets the last calibration if any of its blocks is not a library block. Such a block may be a custom block of
    // the closed project, and the next project may contain a different block with the same name.
    void HandleProjectClosed();

private:
    // Ends the current run and resets what it has set in the app. The outputs of the hubs stay as they are.
    void EndRun();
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
    std::optional<BlockTypeNames> currentCalibration; // the blocks that have calibrated the hubs
    bool preExecutionInProgress = false, allowExecuteOnSingleTap = true;
};

} // namespace Programming
