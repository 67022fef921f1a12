#pragma once

#include "Folders.h"

#include <memory>

namespace Programming {

using ProjectFolderPtr = std::shared_ptr<IProjectFolder>;

// Where projects come from.
class IPersistence {
public:
    virtual ~IPersistence() = default;

    // A folder with a name that no other has, and not yet on disk.
    virtual ProjectFolderPtr GetValidNewProjectFolderPath() = 0;
    virtual std::vector<ProjectFolderPtr> GetPredefinedProjectFolders() = 0;
    virtual std::vector<ProjectFolderPtr> GetUserDefinedProjectFolders() = 0;
    virtual std::vector<ProjectFolderPtr> GetTestProjectFolders() = 0;
};

// Three folders below the user's data.
class DefaultPersistence : public IPersistence {
public:
    DefaultPersistence();

    ProjectFolderPtr GetValidNewProjectFolderPath() override;
    std::vector<ProjectFolderPtr> GetPredefinedProjectFolders() override;
    std::vector<ProjectFolderPtr> GetUserDefinedProjectFolders() override;
    std::vector<ProjectFolderPtr> GetTestProjectFolders() override;
};

} // namespace Programming
