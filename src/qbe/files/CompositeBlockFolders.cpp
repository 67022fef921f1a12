/*
 * Gives the folder of one custom block the same interface in three settings: inside a project,
 * directly on disk, or behind a URL. Inside a project, a call checks the name, puts the block's
 * own path in front of it and hands it to the project folder, which does the reading and writing
 * and decides the save strategy. Lists come back relative to the project and are converted again.
 * On disk, reading is inherited from `DiskFolder`. With a URL, each name goes through
 * `Url::Combine`, which refuses unsafe names, before `UrlUtil` is called.
 */
#include "CompositeBlockFolders.h"

#include "UrlUtil.h"
#include "engine/services/Storage.h"

namespace Programming {

namespace fs = std::filesystem;

namespace {

constexpr std::string_view allBlocks = "CompositeBlocks";

// Makes the names relative to the block's folder. The project's folder has listed them relative to itself.
std::optional<std::vector<std::string>> Below(std::string_view path, std::optional<std::vector<std::string>> names) {
    // For the path "Icons", the project's "CompositeBlocks/Foo/Icons/Cat.png" becomes
    // "Icons/Cat.png". This needs names without a "/" at the end, because `filename()` would be
    // empty for them. A missing folder stays nullopt.
    if (names)
        for (auto& name : *names)
            name = (fs::path(path) / fs::path(name).filename()).string();
    return names;
}

} // namespace

std::string ProjectFolderCompositeBlockFolder::InProject(std::string_view name) const {
    // Checks the name first, because appending a name that begins with "/" would replace the path of the block's
    // folder.
    if (!Engine::IsSafeName(name))
        RefuseName(name);
    // For the block "Foo", "Icons/Cat.png" becomes "CompositeBlocks/Foo/Icons/Cat.png". An empty
    // name gives the block's folder itself, which `DeleteBlockFolder` and
    // `EnsureBlockFolderExists` rely on.
    return (fs::path(allBlocks) / blockFolderName / name).string();
}

bool ProjectFolderCompositeBlockFolder::FileExists(std::string_view name) const {
    return projectFolder->FileExists(InProject(name));
}

bool ProjectFolderCompositeBlockFolder::DirectoryExists(std::string_view name) const {
    return projectFolder->DirectoryExists(InProject(name));
}

std::optional<std::string> ProjectFolderCompositeBlockFolder::LoadText(std::string_view name, Required required) const {
    return projectFolder->LoadText(InProject(name), required);
}

std::optional<std::string> ProjectFolderCompositeBlockFolder::LoadBinaryData(std::string_view name,
                                                                             Required required) const {
    return projectFolder->LoadBinaryData(InProject(name), required);
}

std::optional<std::vector<std::string>>
ProjectFolderCompositeBlockFolder::GetSubdirectories(std::string_view path) const {
    return Below(path, projectFolder->GetSubdirectories(InProject(path)));
}

std::optional<std::vector<std::string>>
ProjectFolderCompositeBlockFolder::GetFilesInDirectory(std::string_view path) const {
    return Below(path, projectFolder->GetFilesInDirectory(InProject(path)));
}

void ProjectFolderCompositeBlockFolder::SaveText(std::string_view name, std::string_view text) {
    projectFolder->SaveText(InProject(name), text);
}

void ProjectFolderCompositeBlockFolder::SaveBinaryData(std::string_view name, std::string_view data) {
    projectFolder->SaveBinaryData(InProject(name), data);
}

void ProjectFolderCompositeBlockFolder::EnsureFolderExists(std::string_view path) {
    projectFolder->EnsureFolderExists(InProject(path));
}

void ProjectFolderCompositeBlockFolder::DeleteBlockFolder() {
    // Refuses names such as "" and ".", which would delete the folder that contains all blocks.
    if (MeansFolderItself(blockFolderName))
        RefuseName(blockFolderName);
    projectFolder->DeleteSubdirectory(InProject(""));
}

void ProjectFolderCompositeBlockFolder::EnsureBlockFolderExists() {
    EnsureFolderExists("");
}

DiskCompositeBlockFolder::DiskCompositeBlockFolder(std::string_view path)
    : DiskFolder(path.substr(path.starts_with("file://") ? 7 : 0)) {}

void WritableDiskCompositeBlockFolder::EnsureBlockFolderExists() {
    fs::create_directories(folderPath);
}

void WritableDiskCompositeBlockFolder::SaveText(std::string_view name, std::string_view text) {
    // Checks the name first, so that an unsafe name throws before the folder is created.
    auto path = PathOf(name);
    EnsureBlockFolderExists();
    Engine::ReplaceFile(path, text);
}

// `Combine` replaces everything after the last "/" of the URL. Without a "/" at the end, it would
// look for files next to the block's folder instead of in it. The check uses the member because
// the parameter has already been moved from.
LocalURLCompositeBlockFolder::LocalURLCompositeBlockFolder(Url url) : blockFolderURL(std::move(url)) {
    if (!blockFolderURL.IsDirectory())
        throw std::runtime_error("Not a directory URL: " + blockFolderURL.Text());
}

bool LocalURLCompositeBlockFolder::FileExists(std::string_view name) const {
    return UrlUtil::FileExists(blockFolderURL.Combine(name));
}

bool LocalURLCompositeBlockFolder::DirectoryExists(std::string_view name) const {
    return !UrlUtil::ListFilesAndDirectories(blockFolderURL.Combine(name)).empty();
}

std::optional<std::string> LocalURLCompositeBlockFolder::LoadText(std::string_view name, Required required) const {
    return LoadBinaryData(name, required);
}

std::optional<std::string> LocalURLCompositeBlockFolder::LoadBinaryData(std::string_view name,
                                                                        Required required) const {
    // Stays outside the `try` block: an unsafe name is an error even if the file is not required.
    Url file = blockFolderURL.Combine(name);
    try {
        return UrlUtil::ReadFile(file);
    } catch (const fs::filesystem_error& error) {
        // Any `filesystem_error` counts as a file that cannot be read, which includes the derived
        // `DamagedArchive`. The new error has a fixed code, so the original cause survives only in
        // its message.
        if (required == Required::No)
            return std::nullopt;
        throw fs::filesystem_error(
            "Trying to load required file that doesn't exist (error=" + std::string(error.what()) + ")", fs::path(name),
            std::make_error_code(std::errc::no_such_file_or_directory));
    }
}

std::optional<std::vector<std::string>> LocalURLCompositeBlockFolder::GetSubdirectories(std::string_view path) const {
    return Relative(UrlUtil::ListDirectories(blockFolderURL.Combine(path)));
}

std::optional<std::vector<std::string>> LocalURLCompositeBlockFolder::GetFilesInDirectory(std::string_view path) const {
    return Relative(UrlUtil::ListFiles(blockFolderURL.Combine(path)));
}

std::vector<std::string> LocalURLCompositeBlockFolder::Relative(const std::vector<Url>& found) const {
    std::vector<std::string> names;
    for (auto& url : found)
        if (auto name = url.Text().substr(blockFolderURL.Text().size()); Engine::IsSafeName(name))
            names.push_back(std::move(name));
    return names;
}

} // namespace Programming
