/*
 * Passes the app's requests on to the open project and sums up what is running as one `Unrest`
 * value. Event listeners set four flags, and `UpdateUnrest` turns these into the value and tells
 * the app about changes. The other functions reach the project through `Project()`, which returns
 * null from the moment `Close` begins, so a late call cannot touch a project that is closing or
 * one opened afterwards. `Close` depends on its order: block further calls, remember the project,
 * drop the listeners, stop what runs, then exit.
 */
#include "ProjectHandle.h"

#include "qbe/canvas/Interactions.h"
#include "qbe/canvas/camera/CameraManager.h"
#include "qbe/execution/control/ExecutionManager.h"
#include "qbe/files/CompositeBlockFolders.h"
#include "qbe/hardware/BluetoothDeviceManager.h"
#include "qbe/persistence/PersistenceManager.h"
#include "qbe/persistence/canvas/CanvasUtility.h"
#include "qbe/project/CanvasHandler.h"
#include "qbe/views/inputs/LiteralInput.h"

namespace Programming {

ProjectHandle::ProjectHandle(Action onClose) : closeCallback(std::move(onClose)) {
    CameraManager::Instance->ProgrammingCamera().SetEnabled(true);
    auto& engine = *ExecutionEngine::Instance;
    runs.push_back(engine.OnExecutionChanged.Connect(this, [this](Execution*, Execution* now) {
        // Reads the triggers anew, because the new execution may already have active ones. `now`
        // can be null, which counts as no active triggers.
        triggersAreActive = now && now->HasAnyActiveTriggers();
        UpdateUnrest();
    }));
    runs.push_back(engine.ExecutionStatusChanged.Connect(this, [this](Execution& run, bool isRunning) {
        (run.ExecutionType == ExecutionType::Program ? programIsRunning : calibrationIsRunning) = isRunning;
        // With one shared flag, the end of a calibration would clear `StripRunning` even while a
        // program runs.
        UpdateUnrest();
    }));
    runs.push_back(engine.TriggerStatusChanged.Connect(this, [this](bool areActive) {
        triggersAreActive = areActive;
        UpdateUnrest();
    }));
    // Running motors count as unrest, because they can continue after the program has ended.
    runs.push_back(BluetoothDeviceManager::Instance->OnMotorsTurning.Connect(this, [this](bool turn) {
        motorsTurn = turn;
        UpdateUnrest();
    }));
}

// Works out the value from the flags each time. For example, a running program with turning motors
// gives 1 | 4 = 5.
void ProjectHandle::UpdateUnrest() {
    auto now = [this] {
        return (programIsRunning || calibrationIsRunning ? Unrest::StripRunning : Unrest::None) |
               (triggersAreActive ? Unrest::TriggersActive : Unrest::None) |
               (motorsTurn ? Unrest::HardwareNotAtRest : Unrest::None);
    };
    // Calls the listeners until they know the latest state. More than one call is needed if a listener changes the
    // state itself, for example by stopping the program that has just started.
    while (now() != unrest) {
        // Example: the program starts, so `next` is 1, and a listener stops it. The nested
        // `UpdateUnrest` finds 0, which equals the old `unrest`, and returns without a call. This
        // loop then stores 1, compares it with 0, and calls the listeners again with `None`.
        auto next = now();
        Engine::Guard("the app", [&] { OnUnrestChanged(next); });
        // Stores what the listeners were told, not `now()`. Otherwise, a change made during the
        // call would look as if it had been reported.
        unrest = next;
    }
}

ProjectLifespan* ProjectHandle::Project() const {
    return isOpen ? CanvasHandler::Instance->CurrentProject() : nullptr;
}

std::optional<ProjectInfo> ProjectHandle::Info() const {
    // Holds a strong pointer until the function returns, so that the project cannot be destroyed
    // while its info is read.
    auto last = closed.lock();
    auto project = isOpen ? Project() : last.get();
    return project ? std::optional(ProjectInfo(project->Project())) : std::nullopt;
}

void ProjectHandle::Close(Action onDoneClosing) {
    auto& canvases = CanvasHandler::Instance;
    if (!std::exchange(isOpen, false)) {
        // A repeated call joins an exit that is still going on. If another project is open by now,
        // this old handle must not exit it, so the callback comes at once.
        bool isStillClosing = canvases && !canvases->CurrentProject() && canvases->IsClosingProject();
        if (isStillClosing)
            canvases->ExitProject(std::move(onDoneClosing));
        else if (onDoneClosing)
            onDoneClosing();
        return;
    }
    // Must come before `ExitProject`, while the project is still the current one. The pointer is
    // weak, so this handle does not keep the closed project alive.
    if (auto project = canvases->CurrentProject())
        closed = project->weak_from_this();
    runs.clear();
    CameraManager::Instance->ProgrammingCamera().SetEnabled(false);
    Engine::Guard("ProjectHandle.Close", [] {
        SnapSystemFacade::Instance->ForceEndCurrentDragProcesses();
        // Calls the manager directly, because `StopExecution` does nothing once `isOpen` is false.
        ExecutionManager::Instance->GlobalStop();
    });
    canvases->ExitProject([onClose = std::move(closeCallback), onDoneClosing = std::move(onDoneClosing)] {
        // Runs `onClose` first. Either callback may be empty, and calling an empty `std::function`
        // would throw.
        for (auto& callback : {onClose, onDoneClosing})
            if (callback)
                Engine::Guard("ProjectHandle.Close", callback);
    });
}

void ProjectHandle::Save(ProjectLifespan::SaveOptions options, const Action& onDoneSaving) const {
    if (auto project = Project())
        project->SaveProject(options, onDoneSaving);
    else if (onDoneSaving)
        onDoneSaving();
}

void ProjectHandle::GenerateThumbnail(const Action& onComplete) const {
    if (auto project = Project())
        project->SaveThumbnailIfAllowed(onComplete);
    else if (onComplete)
        onComplete();
}

void ProjectHandle::ChangeProjectFolder(ProjectFolderPtr newFolder, bool saveBeforeChangingLocation,
                                        const Action& onDone) const {
    if (auto project = Project())
        project->ChangeSaveLocation(std::move(newFolder), saveBeforeChangingLocation, onDone);
    else if (onDone)
        onDone();
}

void ProjectHandle::StartExecution(const std::function<void(bool)>& onStarted) const {
    // `onStarted` is called without a check here, so it must not be empty.
    if (!Project())
        return onStarted(false);
    if (dynamic_cast<InputAdornerInteractionLifespan*>(InteractionLifespan::CurrentInteraction()))
        InteractionLifespan::SetInteraction(nullptr);
    ExecutionManager::Instance->GlobalStart(onStarted);
}

void ProjectHandle::StopExecution() const {
    if (Project())
        ExecutionManager::Instance->GlobalStop();
}

void ProjectHandle::StopExecutionFromWithin() const {
    if (Project())
        ExecutionManager::Instance->FullStop();
}

bool ProjectHandle::HasCompositeBlock(const std::string& typeName) const {
    return Project() && Project()->FindCompositeBlock(typeName);
}

std::vector<std::string> ProjectHandle::LocalCompositeBlockNames() const {
    return Project() ? Project()->LocalCompositeBlockNames() : std::vector<std::string>();
}

// Keeps duplicates and the order of the strips: strips with A, B and A give A, B, A. An unknown
// type gives an empty list.
std::vector<std::string> ProjectHandle::BlocksInCompositeBlock(const std::string& typeName) const {
    std::vector<std::string> names;
    auto block = Project() ? Project()->FindCompositeBlock(typeName) : nullptr;
    if (block)
        for (auto& strip : block->canvas.positionedSequences)
            for (auto& instruction : strip.PositionedObject.instructions)
                names.push_back(instruction.operation);
    return names;
}

std::shared_ptr<BlockDefinition> ProjectHandle::CreateNewLocalCompositeBlock() const {
    return Project() ? CanvasUtility::CreateNewCompositeBlockDefinition(false) : nullptr;
}

// Example: "blocks/Spin/" has no filename, so its parent path "blocks/Spin" is used, which gives
// "Spin".
void ProjectHandle::AddModelBlock(const std::filesystem::path& folderPath) const {
    // If the path ends with a slash, `filename` is empty, and the name is at the end of `parent_path`.
    auto typeName = (folderPath.has_filename() ? folderPath : folderPath.parent_path()).filename().string();
    // A block that the project already has under this name is kept, not replaced.
    if (!Project() || HasCompositeBlock(typeName))
        return;
    auto folder = std::make_shared<LocalURLCompositeBlockFolder>(FilePath(folderPath).ToUrl(true));
    Project()->AddCompositeBlocks({PersistenceManager::LoadAndParseCompositeBlockDef(typeName, folder)});
}

bool ProjectHandle::CanDeleteLocalCompositeBlock(const std::string& typeName) const {
    return HasCompositeBlock(typeName) && !Project()->IsBlockInUse(typeName);
}

void ProjectHandle::DeleteLocalCompositeBlock(const std::string& typeName) const {
    // Checks again, because the block may have come into use since the app last asked.
    if (CanDeleteLocalCompositeBlock(typeName))
        Project()->DeleteCompositeBlockDefinition(typeName);
}

} // namespace Programming
