#pragma once

#include "Folders.h"

#include <memory>

namespace Programming {

using ProjectFolderPtr = std::shared_ptr<IProjectFolder>;

// Finds the folders of all projects, and provides folders for new projects.
class IPersistence {
public:
    virtual ~IPersistence() = default;

    // Returns a folder with a unique name, which does not exist on disk yet.
    virtual ProjectFolderPtr GetValidNewProjectFolderPath() = 0;
    virtual std::vector<ProjectFolderPtr> GetPredefinedProjectFolders() = 0;
    virtual std::vector<ProjectFolderPtr> GetUserDefinedProjectFolders() = 0;
    virtual std::vector<ProjectFolderPtr> GetTestProjectFolders() = 0;
};

// Keeps the projects in three folders within the user's data.
class DefaultPersistence : public IPersistence {
public:
    DefaultPersistence();

    ProjectFolderPtr GetValidNewProjectFolderPath() override;
    std::vector<ProjectFolderPtr> GetPredefinedProjectFolders() override;
    std::vector<ProjectFolderPtr> GetUserDefinedProjectFolders() override;
    std::vector<ProjectFolderPtr> GetTestProjectFolders() override;
};

} // namespace Programming
