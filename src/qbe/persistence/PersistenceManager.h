#pragma once

#include "qbe/files/DefaultPersistence.h"
#include "qbe/records/FacadeValues.h"
#include "qbe/records/PProject.h"

namespace Programming {

class CustomAudioBank;

struct ProjectLoadOptions {
    bool AllowProjectUpgrade = false; // an outdated program is written anew, wherever it lies
    bool FailOnValidationError = false;
    bool FailOnWarnings = false; // counts them as errors
};

// Reads, checks and writes projects in their folders.
namespace PersistenceManager {

// None, with the reason in the log, when it is missing or damaged.
std::shared_ptr<PMetaData> LoadProjectMetaData(const IProjectFolder& folder);
// Fails for what is no program; one that does not fit together is an error only if the options say so. The project may
// have no metadata.
PProject LoadProject(const ProjectFolderPtr& folder, ProjectLoadOptions options);
PProject LoadUnvalidatedProject(const ProjectFolderPtr& folder, bool allowProjectUpgrade);
std::shared_ptr<PCompositeBlockDefinition> LoadAndParseCompositeBlockDef(std::string typeName,
                                                                         std::shared_ptr<ICompositeBlockFolder> folder);
std::shared_ptr<PCompositeBlockDefinition> LoadCompositeBlockDefinitionFromDisk(std::string typeName,
                                                                                std::string_view folderPath);

// Nothing is written where nothing is ever saved. A project that is read-only can only be copied, unless
// `evenIfReadOnly`.
void SaveMetaToDisk(const PMetaData& metaData, IProjectFolder& folder, bool evenIfReadOnly = false);
void SaveProjectToDisk(PProject& project, bool evenIfReadOnly = false);

// The block is gone when the project is opened again. What lies beside its record stays until the remains are deleted.
void DeleteBlock(IProjectFolder& folder, const PCompositeBlockDefinition& definition);
void DeleteRemainsOfBlocks(const PProject& project);

// The same project in another folder, with new dates. Both share all other records.
PProject CopyProject(const PProject& project, ProjectFolderPtr newFolder);
// Saves such a copy, with everything that lies beside the old project's records, and with the sounds that were recorded
// but could not be saved there. From here on its blocks and sounds are those in the new folder.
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

// What the app sees of a project, and changes in it.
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
