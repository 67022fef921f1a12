#pragma once

#include "DiskFolder.h"
#include "Url.h"

#include <memory>

namespace Programming {

// A subfolder of "CompositeBlocks" in the folder of a project.
class ProjectFolderCompositeBlockFolder : public IWriteableCompositeBlockFolder {
public:
    ProjectFolderCompositeBlockFolder(std::shared_ptr<IProjectFolder> newProjectFolder, std::string newBlockFolderName)
        : projectFolder(std::move(newProjectFolder)), blockFolderName(std::move(newBlockFolderName)) {}

    const std::shared_ptr<IProjectFolder>& ProjectFolder() const { return projectFolder; }
    std::string LocalName() const override { return blockFolderName; }
    bool FileExists(std::string_view name) const override;
    bool DirectoryExists(std::string_view name) const override;
    std::optional<std::string> LoadText(std::string_view name, Required required) const override;
    std::optional<std::string> LoadBinaryData(std::string_view name, Required required) const override;
    std::optional<std::vector<std::string>> GetSubdirectories(std::string_view path) const override;
    std::optional<std::vector<std::string>> GetFilesInDirectory(std::string_view path) const override;

    Programming::SaveStrategy SaveStrategy() const override { return projectFolder->SaveStrategy(); }
    void SaveText(std::string_view name, std::string_view text) override;
    void SaveBinaryData(std::string_view name, std::string_view data) override;
    void EnsureFolderExists(std::string_view path) override;
    void DeleteBlockFolder() override;
    void EnsureBlockFolderExists() override;

private:
    std::string InProject(std::string_view name) const;

    std::shared_ptr<IProjectFolder> projectFolder;
    std::string blockFolderName;
};

// The folder of a custom block, anywhere on disk. The path may begin with "file://".
class DiskCompositeBlockFolder : public DiskFolder<ICompositeBlockFolder> {
public:
    explicit DiskCompositeBlockFolder(std::string_view path);

    std::string LocalName() const override { return folderPath.filename().string(); }
};

class WritableDiskCompositeBlockFolder : public DiskCompositeBlockFolder {
public:
    using DiskCompositeBlockFolder::DiskCompositeBlockFolder;

    void EnsureBlockFolderExists();
    void SaveText(std::string_view name, std::string_view text);
};

// The folder of a custom block, given by its URL. The folder can be on disk or in an archive. The functions that list
// files and subfolders return names in the escaped form of URLs. Names of subfolders end in "/". If a file cannot be
// read, the functions that load files throw if the file is required, and otherwise return an empty value.
class LocalURLCompositeBlockFolder : public ICompositeBlockFolder {
public:
    explicit LocalURLCompositeBlockFolder(Url blockFolderURL);

    const Url& BlockFolderURL() const { return blockFolderURL; }
    std::string LocalName() const override { return blockFolderURL.FileName(); }
    bool FileExists(std::string_view name) const override;
    // Returns false if the folder is missing or empty.
    bool DirectoryExists(std::string_view name) const override;
    std::optional<std::string> LoadText(std::string_view name, Required required) const override;
    std::optional<std::string> LoadBinaryData(std::string_view name, Required required) const override;
    std::optional<std::vector<std::string>> GetSubdirectories(std::string_view path) const override;
    std::optional<std::vector<std::string>> GetFilesInDirectory(std::string_view path) const override;

private:
    std::vector<std::string> Relative(const std::vector<Url>& found) const;

    Url blockFolderURL;
};

} // namespace Programming
