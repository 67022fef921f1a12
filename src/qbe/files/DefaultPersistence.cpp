/*
 * Maps the three groups of projects to subfolders of "Projects" in the app's data folder. The
 * constructor tries to create these folders, and each query lists its folder on disk again, so
 * nothing is cached. The group also decides how a project may be saved: only user-defined projects
 * are changed in place.
 */
#include "DefaultPersistence.h"

#include "ProjectFolder.h"
#include "engine/services/Saving.h"
#include "engine/services/Storage.h"
#include "foundation/util/Guid.h"

namespace Programming {

namespace fs = std::filesystem;

namespace {

constexpr const char *userDefined = "UserDefined", *predefined = "PreDefined", *testPrograms = "TestPrograms";

fs::path Root(const char* name) {
    return Engine::Storage::Current().data / "Projects" / name;
}

std::vector<ProjectFolderPtr> FoldersIn(const char* name, SaveStrategy strategy) {
    std::vector<ProjectFolderPtr> folders;
    // If the folder cannot be listed, the result is empty. Entries that are folders end in "/",
    // which is removed to get the path. Folders without a metadata file are returned too.
    for (auto& entry : Engine::ListFolder(Root(name)).value_or(std::vector<std::string>()))
        if (entry.ends_with('/'))
            folders.push_back(
                std::make_shared<ProjectFolder>(Root(name) / entry.substr(0, entry.size() - 1), strategy));
    return folders;
}

} // namespace

DefaultPersistence::DefaultPersistence() {
    Engine::GuardSaving("making the folders of projects", [] {
        for (auto name : {userDefined, predefined, testPrograms})
            fs::create_directories(Root(name));
    });
}

ProjectFolderPtr DefaultPersistence::GetValidNewProjectFolderPath() {
    // Only builds the object. The folder appears on disk with the first write, so an unused new
    // project leaves nothing behind.
    return std::make_shared<ProjectFolder>(Root(userDefined) / Common::NewGuid(), SaveStrategy::NormalSave);
}

std::vector<ProjectFolderPtr> DefaultPersistence::GetPredefinedProjectFolders() {
    return FoldersIn(predefined, SaveStrategy::SaveInNewFolder);
}

std::vector<ProjectFolderPtr> DefaultPersistence::GetUserDefinedProjectFolders() {
    return FoldersIn(userDefined, SaveStrategy::NormalSave);
}

std::vector<ProjectFolderPtr> DefaultPersistence::GetTestProjectFolders() {
    return FoldersIn(testPrograms, SaveStrategy::SaveInNewFolder);
}

} // namespace Programming
