#pragma once

#include "ProjectHandle.h"

namespace Programming {

struct ProjectOptions {
    std::string DisplayName = "New Project";
    Programming::PaletteLevel PaletteLevel = Programming::PaletteLevel::LevelNotSet;
};

// Manages the stored projects. Only one of them can be open at a time.
class ProjectHandler {
public:
    // Returns null while no project is open.
    std::shared_ptr<ProjectHandle> ActiveProjectHandle() const {
        return activeProjectHandle && activeProjectHandle->IsOpen() ? activeProjectHandle : nullptr;
    }

    // Creates a project on disk. Its program only has a start block.
    ProjectInfo CreateProject(const ProjectOptions& options = {}) const;

    // Opens a project. Throws if another project is open or still closing. If the project cannot be read or shown,
    // sends the reason to the app, calls `onClose` as if the project had been open, and returns null.
    std::shared_ptr<ProjectHandle> OpenProject(const ProjectInfo& project, std::function<void()> onClose,
                                               bool allowProjectUpgrade);
    std::function<void(const ProjectInfo&)> OnProjectOpened;

    // Returns what is wrong with the project, or nullopt if it is valid.
    std::optional<std::string> ValidateProject(const ProjectFolderPtr& folder, bool allowProjectUpgrade) const;
    void DeleteProject(const ProjectInfo& project) const;
    ProjectUpgradeResponse IsProjectOutdated(const ProjectFolderPtr& folder) const;
    ProjectUpgradeResponse UpgradeProject(const ProjectFolderPtr& folder) const;
    // Returns nullopt if the folder has no readable metadata of a project.
    std::optional<ProjectInfo> GetProjectInfo(const ProjectFolderPtr& folder) const;

private:
    std::shared_ptr<ProjectHandle> activeProjectHandle;
};

} // namespace Programming
