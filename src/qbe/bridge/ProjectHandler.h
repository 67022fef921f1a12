#pragma once

#include "ProjectHandle.h"

namespace Programming {

struct ProjectOptions {
    std::string DisplayName = "New Project";
    Programming::PaletteLevel PaletteLevel = Programming::PaletteLevel::LevelNotSet;
};

// The stored projects, one of which can be open.
class ProjectHandler {
public:
    // None while no project is open.
    std::shared_ptr<ProjectHandle> ActiveProjectHandle() const {
        return activeProjectHandle && activeProjectHandle->IsOpen() ? activeProjectHandle : nullptr;
    }

    // On disk, with a strip that can be started.
    ProjectInfo CreateProject(const ProjectOptions& options = {}) const;

    // Fails when a project is open, or still being closed. One that cannot be read or shown gives none: the app is told
    // why, and `onClose` comes as if it had been open.
    std::shared_ptr<ProjectHandle> OpenProject(const ProjectInfo& project, std::function<void()> onClose,
                                               bool allowProjectUpgrade);
    std::function<void(const ProjectInfo&)> OnProjectOpened;

    // What is wrong with it, or nothing.
    std::optional<std::string> ValidateProject(const ProjectFolderPtr& folder, bool allowProjectUpgrade) const;
    void DeleteProject(const ProjectInfo& project) const;
    ProjectUpgradeResponse IsProjectOutdated(const ProjectFolderPtr& folder) const;
    ProjectUpgradeResponse UpgradeProject(const ProjectFolderPtr& folder) const;
    // None where there is no project.
    std::optional<ProjectInfo> GetProjectInfo(const ProjectFolderPtr& folder) const;

private:
    std::shared_ptr<ProjectHandle> activeProjectHandle;
};

} // namespace Programming
