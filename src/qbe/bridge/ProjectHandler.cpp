/*
 * Creates, opens, checks, upgrades and deletes stored projects, and keeps the handle of the open
 * one. Apart from `ValidateProject`, the functions here first require that the bridge is
 * initialised. `OpenProject` stores a new handle, loads the project from its folder, and then
 * passes it to the canvas. If one of these two loading steps fails, the app gets the message and
 * the caller gets null.
 */
#include "ProjectHandler.h"

#include "QBEBridge.h"
#include "qbe/persistence/canvas/CanvasUtility.h"

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.ProjectHandler");

ProjectInfo ProjectHandler::CreateProject(const ProjectOptions& options) const {
    QBEBridge::Require("Method invoked before QBE initialisation was complete. This is not supported.");
    // Takes the time once, so that both time fields of the metadata are equal.
    auto now = SortableTime();
    PProject project{std::make_shared<PMetaData>(
                         PMetaData{now, now, options.DisplayName, "thumbnail.png", ToInteger(options.PaletteLevel)}),
                     QBEBridge::Instance->Context().Persistence->GetValidNewProjectFolderPath(),
                     std::make_shared<PProgram>(),
                     {}};
    project.program->showProgrammingCanvasAtStartup = true;
    CanvasUtility::AddInitialBlock(project.program->mainCanvas, "Start");
    // Only writes the project to disk. To work on it, the caller passes the returned info to
    // `OpenProject`.
    PersistenceManager::SaveProjectToDisk(project);
    return ProjectInfo(project);
}

std::shared_ptr<ProjectHandle> ProjectHandler::OpenProject(const ProjectInfo& project, std::function<void()> onClose,
                                                           bool allowProjectUpgrade) {
    QBEBridge::Require("OpenProject called before QBE init was complete");
    auto& canvases = *CanvasHandler::Instance;
    // Both checks are needed: `ActiveProjectHandle` returns null as soon as `Close` has begun, but
    // the exit can last for several frames.
    if (ActiveProjectHandle() || canvases.IsClosingProject())
        throw std::logic_error("There is already an open project");
    // Stores the handle before loading, so that `ActiveProjectHandle` already returns it while the
    // project is being loaded.
    auto handle = activeProjectHandle = std::make_shared<ProjectHandle>(std::move(onClose));
    try {
        // The inner call runs first, so a project that cannot be read or is not valid never
        // reaches the canvas.
        canvases.LoadProject(
            PersistenceManager::LoadProject(
                project.ProjectLocation, {.AllowProjectUpgrade = allowProjectUpgrade, .FailOnValidationError = true}),
            QBEBridge::Instance->Context().Persistence);
    } catch (const std::exception& error) {
        log.Error("Error opening project: ", Engine::Describe(std::current_exception()));
        QBEBridge::Instance->CriticalErrorOccurred(MessageType::ProgramError, error.what());
        return nullptr;
    }
    // Comes after loading, so a listener can already use the active handle.
    if (OnProjectOpened)
        OnProjectOpened(project);
    return handle;
}

std::optional<std::string> ProjectHandler::ValidateProject(const ProjectFolderPtr& folder,
                                                           bool allowProjectUpgrade) const {
    try {
        // Uses the same options as `OpenProject` and discards the result. Nothing is put on the
        // canvas, so a project that passes here can still fail when it is shown.
        PersistenceManager::LoadProject(folder,
                                        {.AllowProjectUpgrade = allowProjectUpgrade, .FailOnValidationError = true});
        return std::nullopt;
    } catch (const std::exception& error) {
        // Copies the text into the result, because the pointer from `what()` does not outlive the
        // exception.
        return error.what();
    }
}

void ProjectHandler::DeleteProject(const ProjectInfo& project) const {
    QBEBridge::Require("DeleteProject called before QBE init was complete");
    project.ProjectLocation->DeleteProject();
}

ProjectUpgradeResponse ProjectHandler::IsProjectOutdated(const ProjectFolderPtr& folder) const {
    QBEBridge::Require("IsProjectOutdated called before QBE init was complete");
    return ProjectUpgrade::IsProjectOutdated(folder);
}

ProjectUpgradeResponse ProjectHandler::UpgradeProject(const ProjectFolderPtr& folder) const {
    QBEBridge::Require("UpgradeProject called before QBE init was complete");
    return ProjectUpgrade::UpgradeProject(folder);
}

std::optional<ProjectInfo> ProjectHandler::GetProjectInfo(const ProjectFolderPtr& folder) const {
    QBEBridge::Require("GetProjectInfo called before QBE init was complete");
    // Loads the metadata alone, so getting a result does not mean that the project would pass
    // `ValidateProject`.
    auto metaData = PersistenceManager::LoadProjectMetaData(*folder);
    return metaData ? std::optional(ProjectInfo(metaData, folder)) : std::nullopt;
}

} // namespace Programming
