/*
 * Writes and deletes the files of a project on disk, so that a folder with a metadata file is
 * complete even after a power failure. New files of an unfinished project go to `newFiles` without
 * waiting for the disk. Any other write first waits for these files and then replaces its target.
 * All writes share `folderCreated`, which limits creating the folder to the first one.
 */
#include "ProjectFolder.h"

#include "engine/services/Storage.h"
#include "foundation/logging/Log.h"

namespace Programming {

namespace fs = std::filesystem;

static Logger::ILog& logger = Logger::LogManager::GetLogger("Programming.ProjectFolder");

[[noreturn]] static void ThrowNoFolder(const fs::path& path) {
    throw fs::filesystem_error("there is no folder", path, std::make_error_code(std::errc::no_such_file_or_directory));
}

// Only logs an error. The calling method then continues with its change.
void ProjectFolder::ReportReadOnly() const {
    if (saveStrategy != Programming::SaveStrategy::NormalSave)
        logger.Error("Project folder is read-only: ", folderPath.string());
}

fs::path ProjectFolder::PathToDelete(std::string_view name) const {
    auto path = PathOf(name);
    if (MeansFolderItself(name))
        RefuseName(name);
    return path;
}

void ProjectFolder::DeleteFile(std::string_view name) {
    ReportReadOnly();
    auto path = PathToDelete(name);
    if (fs::is_directory(path))
        throw fs::filesystem_error("not a file", path, std::make_error_code(std::errc::is_a_directory));
    // A missing parent folder is an error, but a missing file in an existing folder is not:
    // `remove` then just returns false.
    if (!fs::is_directory(path.parent_path()))
        ThrowNoFolder(path.parent_path());
    fs::remove(path);
}

void ProjectFolder::DeleteSubdirectory(std::string_view name) {
    ReportReadOnly();
    auto path = PathToDelete(name);
    if (fs::is_directory(path))
        fs::remove_all(path);
}

void ProjectFolder::DeleteProject() {
    if (fs::remove_all(folderPath) == 0)
        ThrowNoFolder(folderPath);
}

void ProjectFolder::MakeFolderOnce() {
    // The flag is set only after success, so the next write tries again after an error. Once it is
    // set, a deleted folder is not brought back by a late write.
    if (!folderCreated)
        fs::create_directories(folderPath);
    folderCreated = true;
}

void ProjectFolder::SetSaveStrategy(Programming::SaveStrategy strategy) {
    saveStrategy = strategy;
    folderCreated = false;
    if (strategy == Programming::SaveStrategy::NormalSave)
        MakeFolderOnce();
}

bool ProjectFolder::CanWait(const fs::path& path) const {
    auto metaData = folderPath / MetaDataFile;
    // The metadata file must come last, an existing file must not be lost while it is replaced,
    // and a folder with metadata already counts as a project. In these three cases, the write
    // cannot wait.
    return path != metaData && !fs::exists(path) && !fs::exists(metaData);
}

void ProjectFolder::SaveBinaryData(std::string_view name, std::string_view data) {
    ReportReadOnly();
    auto path = PathOf(name);
    MakeFolderOnce();
    if (CanWait(path))
        return newFiles.Write(path, data);
    newFiles.WaitForDisk();
    Engine::ReplaceFile(path, data);
}

void ProjectFolder::SaveTexts(const std::map<std::string, std::string>& texts) {
    if (texts.empty())
        return;
    ReportReadOnly();
    // Collects all paths before writing, so that one unsafe name prevents the whole save.
    std::map<fs::path, std::string> files;
    for (auto& [name, text] : texts)
        files.emplace(PathOf(name), text);
    MakeFolderOnce();
    // Writes the files that can wait and keeps the rest. For a new project with "a.json" and
    // "metadata.json", "a.json" is written here, and "metadata.json" stays in the map until the
    // wait below is over.
    std::erase_if(files, [this](auto& file) {
        bool canWait = CanWait(file.first);
        if (canWait)
            newFiles.Write(file.first, file.second);
        return canWait;
    });
    if (files.empty())
        return;
    newFiles.WaitForDisk();
    Engine::ReplaceFiles(files);
}

void ProjectFolder::EnsureFolderExists(std::string_view name) {
    ReportReadOnly();
    auto path = PathOf(name);
    MakeFolderOnce();
    // `create_directories` would also recreate a project folder that was deleted in the meantime,
    // so this has to be checked first.
    if (!fs::is_directory(folderPath))
        ThrowNoFolder(folderPath);
    fs::create_directories(path);
}

} // namespace Programming
