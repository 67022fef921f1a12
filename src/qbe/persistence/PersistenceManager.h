#pragma once

#include "qbe/files/DefaultPersistence.h"
#include "qbe/records/FacadeValues.h"
#include "qbe/records/PProject.h"

namespace Programming {

class CustomAudioBank;

struct ProjectLoadOptions {
    bool AllowProjectUpgrade = false; // converts an outdated program and saves it, even if the project is read-only
    bool FailOnValidationError = false;
    bool FailOnWarnings = false;
};

// Reads, checks and writes projects in their folders.
namespace PersistenceManager {

// Returns null if the metadata is missing or damaged. Damage is logged.
std::shared_ptr<PMetaData> LoadProjectMetaData(const IProjectFolder& folder);
// Reads a project and checks its blocks. Throws if the program cannot be read. Blocks that do not fit together are
// logged. The options can make the function throw in this case, too. The metadata of the result can be null.
PProject LoadProject(const ProjectFolderPtr& folder, ProjectLoadOptions options);
PProject LoadUnvalidatedProject(const ProjectFolderPtr& folder, bool allowProjectUpgrade);
std::shared_ptr<PCompositeBlockDefinition> LoadAndParseCompositeBlockDef(std::string typeName,
                                                                         std::shared_ptr<ICompositeBlockFolder> folder);
std::shared_ptr<PCompositeBlockDefinition> LoadCompositeBlockDefinitionFromDisk(std::string typeName,
                                                                                std::string_view folderPath);

// Save the metadata or the whole project in the folder of the project. With `SaveStrategy::NeverSave`, they do nothing.
// With `SaveInNewFolder`, the project is read-only, and they throw unless `evenIfReadOnly` is set.
void SaveMetaToDisk(const PMetaData& metaData, IProjectFolder& folder, bool evenIfReadOnly = false);
void SaveProjectToDisk(PProject& project, bool evenIfReadOnly = false);

// `DeleteBlock` only deletes the file that describes the block, so that the block is gone when the project is opened
// again. `DeleteRemainsOfBlocks` deletes the sounds and pictures of all deleted blocks.
void DeleteBlock(IProjectFolder& folder, const PCompositeBlockDefinition& definition);
void DeleteRemainsOfBlocks(const PProject& project);

// Returns the same project with another folder and new dates, without saving it. The two projects share all other
// records.
PProject CopyProject(const PProject& project, ProjectFolderPtr newFolder);
// Saves a project that `CopyProject` has returned, with the sounds, pictures, comments and palette of the old project.
// Includes recordings that have not been saved yet. Afterwards, the blocks and the audio bank use the new folder.
void CopyProjectResources(const PProject& oldProject, PProject& newProject, CustomAudioBank* projectAudioBank);

} // namespace PersistenceManager

enum class ProjectUpgradeStatus { NewestVersion, FailedToUpgrade, OutdatedVersion };

struct ProjectUpgradeResponse {
    ProjectUpgradeStatus Status;
    std::string Message;
    ProjectFolderPtr ProjectFolder;
};

namespace ProjectUpgrade {

ProjectUpgradeResponse IsProjectOutdated(const ProjectFolderPtr& folder);
ProjectUpgradeResponse UpgradeProject(const ProjectFolderPtr& folder);

} // namespace ProjectUpgrade

// The metadata of a project, which the app can read and change.
class ProjectInfo {
public:
    explicit ProjectInfo(PProject& project);
    ProjectInfo(std::shared_ptr<PMetaData> newMetaData, ProjectFolderPtr folder)
        : ProjectLocation(std::move(folder)), metaData(std::move(newMetaData)) {}

    ProjectFolderPtr ProjectLocation;
    const std::string& CreationDate() const { return metaData->creationDate; }
    const std::string& ModificationDate() const { return metaData->modificationDate; }
    const std::string& Name() const { return metaData->name; }
    void SetName(std::string name) { metaData->name = std::move(name); }
    const std::optional<std::string>& Thumbnail() const { return metaData->thumbnail; }
    Programming::PaletteLevel PaletteLevel() const;
    void SetPaletteLevel(Programming::PaletteLevel level);

    void SaveToDisk() const { PersistenceManager::SaveMetaToDisk(*metaData, *ProjectLocation); }
    void UpdateModificationDate() { metaData->modificationDate = SortableTime(); }

private:
    std::shared_ptr<PMetaData> metaData;
};

} // namespace Programming
