#include "ProjectFolder.h"

#include "engine/services/Storage.h"
#include "foundation/logging/Log.h"

namespace Programming {

namespace fs = std::filesystem;

static Logger::ILog& logger = Logger::LogManager::GetLogger("Programming.ProjectFolder");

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
    if (!fs::is_directory(path.parent_path()))
        throw fs::filesystem_error("there is no folder", path.parent_path(),
                                   std::make_error_code(std::errc::no_such_file_or_directory));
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
        throw fs::filesystem_error("there is no folder", folderPath,
                                   std::make_error_code(std::errc::no_such_file_or_directory));
}

void ProjectFolder::SaveBinaryData(std::string_view name, std::string_view data) {
    ReportReadOnly();
    auto path = PathOf(name);
    if (!folderCreated)
        fs::create_directories(folderPath);
    folderCreated = true;
    Engine::ReplaceFile(path, data);
}

void ProjectFolder::EnsureFolderExists(std::string_view name) {
    ReportReadOnly();
    fs::create_directories(PathOf(name));
}

} // namespace Programming
