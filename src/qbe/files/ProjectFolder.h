#pragma once

#include "DiskFolder.h"
#include "engine/services/FileBatch.h"

#include <memory>

namespace Programming {

// A project on disk. The folder is made by the first write, and not again when it is deleted later. Two objects for one
// path are two folders to those who keep something by folder. `shared_from_this` serves classes that derive from it.
class ProjectFolder : public DiskFolder<IProjectFolder>, public std::enable_shared_from_this<ProjectFolder> {
public:
    ProjectFolder(std::filesystem::path path, Programming::SaveStrategy strategy)
        : DiskFolder(std::move(path)), saveStrategy(strategy) {}

    // Only with this file it is listed as a project. Until then its files need not be safe one by one.
    static constexpr std::string_view MetaDataFile = "metadata.json";

    std::string DebugName() const override { return folderPath.string(); }
    void DeleteFile(std::string_view path) override;
    void DeleteSubdirectory(std::string_view path) override;
    void DeleteProject() override;

    Programming::SaveStrategy SaveStrategy() const override { return saveStrategy; }
    // Makes the folder when it is to be saved in from now on.
    void SetSaveStrategy(Programming::SaveStrategy strategy);
    void SaveText(std::string_view name, std::string_view text) override { SaveBinaryData(name, text); }
    void SaveBinaryData(std::string_view name, std::string_view data) override;
    void SaveTexts(const std::map<std::string, std::string>& texts) override;
    void EnsureFolderExists(std::string_view path) override;
    // Whoever writes a folder that is no project calls it once all that belongs together is written.
    void WaitForDisk() { newFiles.WaitForDisk(); }

private:
    void ReportReadOnly() const;
    void MakeFolderOnce();
    std::filesystem::path PathToDelete(std::string_view name) const;
    // A file that is neither there yet nor listed: its content can reach the disk later.
    bool CanWait(const std::filesystem::path& path) const;

    Programming::SaveStrategy saveStrategy;
    bool folderCreated = false;
    Engine::FileBatch newFiles;
};

} // namespace Programming
