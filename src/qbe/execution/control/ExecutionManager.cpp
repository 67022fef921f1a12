/*
 * Prepares, starts and stops programs on the single run that the engine holds. A new root run is
 * set up in a fixed order: calibration if the recorded one differs, a new `Execution` on the root
 * scope, the initialization strip, then the backdrops. Each stage reports through a callback,
 * perhaps in a later frame, and `preExecutionInProgress` turns down further starts until the
 * outcome is known or `GlobalStop` clears it. `SetupPreExecution` supplies the block names, so it
 * belongs before the start.
 */
#include "ExecutionManager.h"

#include "qbe/model/BlockModelFactory.h"

#include <algorithm>

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.ExecutionManager");

Engine::Ref<ExecutionManager> ExecutionManager::Instance;

namespace {

// Creates a strip that is not on the canvas: a start block, followed by the named blocks. Returns null and logs an
// error if a block does not exist or has parameters.
std::shared_ptr<InstructionBlock> BuildSequence(std::vector<std::string> names) {
    // The names A and B give the strip Start, A, B, and the start block is returned. An empty list
    // is no failure: it gives the start block alone.
    names.insert(names.begin(), "Start");
    try {
        std::shared_ptr<InstructionBlock> first, last;
        for (auto& name : names) {
            auto block = std::dynamic_pointer_cast<InstructionBlock>(BlockModelFactory::CreateBlock(name));
            if (!block)
                throw std::invalid_argument("Block with typename '" + name + "' is no instruction");
            if (!block->Parameters().empty())
                throw std::invalid_argument("Block with typename '" + name + "' does not take zero parameters");
            if (!last)
                first = block;
            else if (block->AnchorSnapPoint)
                SnapSystemFacade::AttachSnapPoint(*block->AnchorSnapPoint,
                                                  *last->GetSnapPointByName(BlockModelFactory::FlowOutSnapPointName));
            last = std::move(block);
        }
        return first;
    } catch (const std::exception& error) {
        log.Error("Could not instantiate blocks: ", error.what());
        return nullptr;
    }
}

} // namespace

std::optional<Common::ManagerTypes> ExecutionManager::DependencyTypes() const {
    return Common::DependsOn<ExecutionEngine, SnapSystemFacade>();
}

void ExecutionManager::Initialize(const Common::ManagerBundle* managers) {
    Instance = this;
    IRunControl::Current = this;
    // The engine must already be initialized, because the next line subscribes to the root scope
    // that it creates in its own `Initialize`.
    engine = managers->GetManager<ExecutionEngine>();
    engine->RootScope()->EndedFromWithin.Add(this, &ExecutionManager::FullStop);
    blockRemoved = managers->GetManager<SnapSystemFacade>()->BlockRemovedCallback.Connect(
        this, [this](ISnapBlock& block) { InterruptStrip({&block}); });
}

void ExecutionManager::SetupPreExecution(const PProgram& program) {
    // Missing calibration and backdrops become empty lists, but a missing initialization stays
    // unset. `RunInitialization` skips an unset one, while an empty list would still run a start
    // block. `currentCalibration` is left alone, so that the next start can compare it with the
    // new sequence.
    calibrationSequence = program.calibration.value_or(BlockTypeNames());
    initializationSequence = program.initialization;
    backdrops = program.backdrops.value_or(BlockTypeNames());
}

void ExecutionManager::GlobalStart(const Outcome& onStarted) {
    if (IsRefused())
        return onStarted(false);
    // If the last program has ended by itself, its run still exists. Ends this run first, so that the new one does not
    // begin with the old variables, power limits and volumes.
    if (auto last = engine->CurrentExecution(); last && !last->IsExecuting() && !preExecutionInProgress)
        EndRun();
    SetNewRootExecution([this, onStarted](bool ready) {
        if (ready)
            engine->RootScope()->Start(nullptr);
        onStarted(ready);
    });
}

static void Call(const Action& action) {
    if (action)
        Engine::Guard("ExecutionManager.GlobalStop", action);
}

void ExecutionManager::EndRun() {
    Call(StopSounds);
    Call(ResetMaxPower);
    engine->ClearExecution();
}

void ExecutionManager::GlobalStop() {
    EndRun();
    Call(ResetAllOutputs);
    // Clears the flag even if the interrupted preparation never reports back. Otherwise
    // `SetNewRootExecution` would turn down every later start.
    preExecutionInProgress = false;
}

void ExecutionManager::FullStop() {
    GlobalStop();
    Engine::Guard("ExecutionManager.FullStop", [this] { engine->OnProgramExecutionEndedFromWithin(); });
}

// Runs a strip, beginning with this block. The block may be deleted while the hubs are calibrated or the program is
// initialized. Therefore, holds only a weak reference to the block.
void ExecutionManager::StartRootExecutionThread(InstructionBlock& initialInstruction) {
    if (IsRefused())
        return;
    AfterEnsureRootExecution([this, block = Engine::Ref(initialInstruction)](bool ready) {
        // Checks the block again, because frames may have passed since the request. The current
        // run can be dereferenced, because `ready` is true only while there is one.
        if (ready && block && block->View)
            engine->CurrentExecution()->StartExecutionThread(
                std::make_shared<StripExecutionThread>(block.Get(), engine->RootScope(), nullptr, nullptr, false));
    });
}

void ExecutionManager::ToggleTriggerThread(InstructionBlock& initialInstruction) {
    if (IsRefused())
        return;
    AfterEnsureRootExecution([this, block = Engine::Ref(initialInstruction)](bool ready) {
        if (ready && block && block->View)
            engine->CurrentExecution()->ToggleTriggerThread(*block);
    });
}

void ExecutionManager::InterruptStrip(const BlockSet& blocks) {
    // The sound needs at least one interrupted thread, so removing an idle block stays silent.
    if (engine->RootScope()->InterruptThreadsAtBlocks(blocks) > 0 && PlayInterruptSound)
        PlayInterruptSound();
}

void ExecutionManager::AfterEnsureRootExecution(const Outcome& actionOnReady) {
    auto execution = engine->CurrentExecution();
    // A finished root run is reused too, so a strip that is started later still finds its
    // variables. A calibration has a scope of its own and does not match. During a preparation,
    // the other branch is taken, which reports false.
    if (execution && execution->HasRootScope(*engine->RootScope()) && !preExecutionInProgress)
        actionOnReady(true);
    else
        SetNewRootExecution(actionOnReady);
}

void ExecutionManager::SetNewRootExecution(Outcome actionOnReady) {
    // If the hubs must be calibrated again, stops the running program first, because it would prevent the calibration.
    auto running = engine->CurrentExecution();
    // An unset `currentCalibration` differs from any sequence, even an empty one, so a running
    // program is also stopped if no calibration is recorded.
    if (running && running->IsExecuting() && !preExecutionInProgress && currentCalibration != calibrationSequence)
        GlobalStop();
    if (preExecutionInProgress) {
        actionOnReady(false);
        return;
    }
    preExecutionInProgress = true;
    auto finish = [this, actionOnReady = std::move(actionOnReady)](bool ready) {
        // Lowers the flag before the action runs, so that a strip started from within the action
        // can join the new run instead of being turned down.
        preExecutionInProgress = false;
        actionOnReady(ready);
    };
    Calibrate([this, finish = std::move(finish)](bool calibrated) {
        if (!calibrated) {
            finish(false);
            return;
        }
        // The program's run is created only now, because `ExecuteHeadlessly` throws if there is a
        // current run during the calibration.
        auto execution = std::make_shared<Execution>(engine->RootScope(), ExecutionType::Program);
        engine->SetNewExecution(execution);
        // Gives up if `SetNewExecution` had no effect. This happens while the previous execution is being ended.
        if (engine->CurrentExecution() != execution.get()) {
            finish(false);
            return;
        }
        engine->RootScope()->SetExecution(execution.get());
        RunInitialization([this, finish, run = Engine::Ref(*execution)](bool initialized) {
            if (initialized && run)
                StartBackdrops(*run);
            // Reports a failure if the run was already stopped, for example by an event listener.
            finish(initialized && run && run == engine->CurrentExecution());
        });
    });
}

void ExecutionManager::RunInitialization(const Outcome& completion) {
    if (!initializationSequence) {
        log.Debug("Skipping initialization sequence");
        completion(true);
        return;
    }
    log.Debug("Building initialization sequence (", initializationSequence->size(), " steps)");
    auto sequence = BuildSequence(*initializationSequence);
    if (!sequence) {
        log.Warn("Building initialization sequence failed.");
        completion(false);
        return;
    }
    auto& execution = *engine->CurrentExecution();
    // The thread gets only a plain pointer to the first block, so the run must keep the strip
    // alive after this method returns.
    execution.Keep(sequence);
    // The thread reports whether it was interrupted, which is the opposite of success. An
    // interrupted initialization therefore makes the start fail.
    auto done = [completion](bool isInterrupted) {
        log.Debug("Initialization done: ", isInterrupted ? "False" : "True");
        completion(!isInterrupted);
    };
    execution.StartExecutionThread(
        std::make_shared<StripExecutionThread>(sequence.get(), engine->RootScope(), done, nullptr, false));
}

void ExecutionManager::StartBackdrops(Execution& execution) {
    // Keeps the run alive during the loop, because the caller holds only a weak reference and
    // starting a thread could lead to the run being dropped.
    auto held = execution.shared_from_this();
    for (auto& name : backdrops) {
        auto sequence = BuildSequence({name});
        // A backdrop that cannot be built is left out, and the others still start. Unlike a failed
        // calibration or initialization, this does not fail the start.
        if (!sequence) {
            log.Warn("Building backdrop sequence for '", name, "' failed.");
            continue;
        }
        execution.Keep(sequence);
        execution.StartExecutionThread(
            std::make_shared<StripExecutionThread>(sequence.get(), engine->RootScope(), nullptr, nullptr, true));
        log.Debug("Backdrop started: ", name);
    }
}

static std::string Listed(const std::vector<std::string>& blocks) {
    std::string list;
    for (auto& block : blocks)
        list += (list.empty() ? "" : " ") + block;
    return list;
}

void ExecutionManager::Calibrate(const Outcome& completionAction) {
    auto& wanted = calibrationSequence;
    if (currentCalibration)
        log.Debug("CalDesc comparison: ", Listed(*currentCalibration), "' / '", Listed(wanted), "'");
    // The order of the names counts: a record of A, B does not match B, A. A missing record does
    // not match an empty list either, so an empty calibration also runs once, with just the start
    // block, before it is skipped.
    if (currentCalibration == wanted) {
        log.Info("No calibration necessary; is already up-to-date.");
        completionAction(true);
        return;
    }
    // Removes a finished program, which would otherwise stay the current execution and prevent the calibration.
    if (auto execution = engine->CurrentExecution(); execution && !execution->IsExecuting())
        engine->ClearExecution();
    // Whatever is still current here would make `ExecuteHeadlessly` throw, so this reports a
    // failure instead.
    if (engine->CurrentExecution()) {
        log.Warn("Cannot calibrate - an execution is in progress");
        completionAction(false);
        return;
    }
    log.Info("Running calibration: ", wanted.size(), " steps");
    auto sequence = BuildSequence(wanted);
    if (!sequence) {
        currentCalibration.reset();
        completionAction(false);
        return;
    }
    // Captures a copy of the list, although `wanted` is a reference. `SetupPreExecution` may
    // replace `calibrationSequence` before the strip ends, and the record must name the blocks
    // that were run.
    engine->ExecuteHeadlessly(ExecutionType::Calibration, sequence, [this, wanted, completionAction](bool success) {
        // A failure also erases the earlier record, so that no later start skips the calibration
        // because of it.
        currentCalibration = success ? std::optional(wanted) : std::nullopt;
        completionAction(success);
    });
}

void ExecutionManager::HandleProjectClosed() {
    // An empty record passes this test and is kept.
    if (currentCalibration && !std::ranges::all_of(*currentCalibration, BlockDefinition::TypeNameIsLibraryBlock))
        ResetCalibrationState();
}

} // namespace Programming
