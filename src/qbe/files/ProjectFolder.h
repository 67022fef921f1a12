#pragma once

#include "DiskFolder.h"
#include "engine/services/FileBatch.h"

#include <memory>

namespace Programming {

// The folder of a project on disk. The first write creates the folder. If it is deleted later, writing fails.
class ProjectFolder : public DiskFolder<IProjectFolder>, public std::enable_shared_from_this<ProjectFolder> {
public:
    ProjectFolder(std::filesystem::path path, Programming::SaveStrategy strategy)
        : DiskFolder(std::move(path)), saveStrategy(strategy) {}

    // A folder only counts as a project if it contains this file. Before this file is written, all other new files are
    // flushed to the disk. Therefore, these files cannot be missing from a project after a power failure.
    static constexpr std::string_view MetaDataFile = "metadata.json";

    std::string DebugName() const override { return folderPath.string(); }
    void DeleteFile(std::string_view path) override;
    void DeleteSubdirectory(std::string_view path) override;
    void DeleteProject() override;

    Programming::SaveStrategy SaveStrategy() const override { return saveStrategy; }
    // Creates the folder if the new strategy is `NormalSave`.
    void SetSaveStrategy(Programming::SaveStrategy strategy);
    void SaveText(std::string_view name, std::string_view text) override { SaveBinaryData(name, text); }
    void SaveBinaryData(std::string_view name, std::string_view data) override;
    void SaveTexts(const std::map<std::string, std::string>& texts) override;
    void EnsureFolderExists(std::string_view path) override;
    // Waits until all new files are safe on disk. Only needed for folders that never get a metadata file, such as
    // library blocks.
    void WaitForDisk() { newFiles.WaitForDisk(); }

private:
    void ReportReadOnly() const;
    void MakeFolderOnce();
    std::filesystem::path PathToDelete(std::string_view name) const;
    // Returns whether this file can be written without waiting for the disk. This is safe for a new file in a folder
    // that does not count as a project yet.
    bool CanWait(const std::filesystem::path& path) const;

    Programming::SaveStrategy saveStrategy;
    bool folderCreated = false;
    Engine::FileBatch newFiles;
};

} // namespace Programming
