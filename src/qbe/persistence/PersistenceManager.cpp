#include "PersistenceManager.h"

#include "FolderCopy.h"
#include "checks/ProgramValidator.h"
#include "engine/core/Guard.h"
#include "engine/services/Storage.h"
#include "foundation/util/Json.h"
#include "qbe/files/ProjectFolder.h"
#include "qbe/files/pictures/ResourceScope.h"
#include "sounds/CustomAudioBank.h"

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.PersistenceManager");

using Common::DeserializeJson;
using Common::SerializeToJson;

namespace {

constexpr auto metaDataFile = ProjectFolder::MetaDataFile;
constexpr const char *programFile = "program.json", *compositeBlockFile = "compositeBlock.json";

std::shared_ptr<PProgram> ReadProgram(const IProjectFolder& folder) {
    auto text = folder.FileExists(programFile) ? folder.LoadText(programFile, Required::Yes) : std::nullopt;
    if (!text)
        throw ProgramValidationException(
            "Unable to load program from disk. The file 'program.json' might be missing or corrupted.");
    return std::make_shared<PProgram>(DeserializeJson<PProgram>(*text));
}

// Converts an old program and saves it. Old programs contain a list of open canvases. It is replaced by a flag that
// tells whether the programming canvas is open.
void Upgrade(PProgram& program, IProjectFolder& folder) {
    auto& old = program.ObsoleteActiveStartupCanvases;
    program.showProgrammingCanvasAtStartup = std::ranges::find(*old, CanvasType::Programming) != old->end();
    old.reset();
    folder.SaveText(programFile, SerializeToJson(program));
}

std::vector<std::shared_ptr<PCompositeBlockDefinition>> ParseCompositeBlockDefs(const ProjectFolderPtr& folder) {
    std::vector<std::shared_ptr<PCompositeBlockDefinition>> definitions;
    for (auto& path : folder->GetSubdirectories("CompositeBlocks").value_or(std::vector<std::string>())) {
        auto name = std::filesystem::path(path).filename().string();
        if (name.starts_with('.'))
            continue;
        auto blockFolder = std::make_shared<ProjectFolderCompositeBlockFolder>(folder, name);
        // Leaves out folders without a record. In such a folder, the block was deleted, or only its recorded sounds
        // have been saved so far.
        if (blockFolder->FileExists(compositeBlockFile))
            definitions.push_back(PersistenceManager::LoadAndParseCompositeBlockDef(name, blockFolder));
        else
            log.Warn("There is no ", compositeBlockFile, " in ", path);
    }
    return definitions;
}

std::shared_ptr<PMetaData> DefaultMetaData(const IProjectFolder& folder) {
    auto now = SortableTime();
    return std::make_shared<PMetaData>(
        PMetaData{now, now, std::filesystem::path(folder.DebugName()).filename().string(), "thumbnail.png"});
}

const std::shared_ptr<PMetaData>& MetaDataOf(PProject& project) {
    if (!project.metaData)
        project.metaData = DefaultMetaData(*project.ProjectLocation);
    return project.metaData;
}

bool IsSavedHere(const IProjectFolder& folder, bool evenIfReadOnly) {
    if (folder.SaveStrategy() == SaveStrategy::SaveInNewFolder && !evenIfReadOnly)
        throw std::invalid_argument("Can't save a predefined project - only a copy");
    return folder.SaveStrategy() != SaveStrategy::NeverSave;
}

std::string FolderOf(const PCompositeBlockDefinition& definition) {
    return "CompositeBlocks/" + definition.typeName;
}

using Newcomers =
    std::vector<std::pair<PCompositeBlockDefinition*, std::shared_ptr<ProjectFolderCompositeBlockFolder>>>;

// Copies the sounds and pictures of blocks that came from another folder, such as the library. Returns these blocks
// with their new folders.
Newcomers CopyNewcomers(const PProject& project) {
    Newcomers newcomers;
    for (auto& definition : project.compositeBlockDefinitions) {
        auto current = std::dynamic_pointer_cast<ProjectFolderCompositeBlockFolder>(definition->folder);
        if (current && current->ProjectFolder() == project.ProjectLocation)
            continue;
        auto folder =
            std::make_shared<ProjectFolderCompositeBlockFolder>(project.ProjectLocation, definition->typeName);
        if (definition->folder)
            CopyMissingFiles(*definition->folder, *folder);
        if (definition->compositeBlockAudioBank)
            definition->compositeBlockAudioBank->CopyNewAudioFiles(*folder);
        newcomers.emplace_back(definition.get(), std::move(folder));
    }
    return newcomers;
}

} // namespace

std::shared_ptr<PMetaData> PersistenceManager::LoadProjectMetaData(const IProjectFolder& folder) {
    try {
        if (auto text = folder.LoadText(metaDataFile, Required::No))
            return std::make_shared<PMetaData>(DeserializeJson<PMetaData>(*text));
    } catch (...) {
        log.Error("Exception when loading and parsing metadata json for project with id: ", folder.DebugName(), "\n",
                  Engine::Describe(std::current_exception()));
    }
    return nullptr;
}

std::shared_ptr<PCompositeBlockDefinition>
PersistenceManager::LoadAndParseCompositeBlockDef(std::string typeName, std::shared_ptr<ICompositeBlockFolder> folder) {
    auto text = folder->LoadText(compositeBlockFile, Required::Yes);
    if (!text)
        throw std::runtime_error("Could not read " + std::string(compositeBlockFile) + " of " + typeName);
    auto definition = std::make_shared<PCompositeBlockDefinition>(DeserializeJson<PCompositeBlockDefinition>(*text));
    definition->typeName = std::move(typeName);
    definition->resourceScope = std::make_shared<ResourceScope>();
    definition->compositeBlockAudioBank = std::make_shared<CompositeBlockAudioBank>(folder);
    definition->folder = std::move(folder);
    return definition;
}

std::shared_ptr<PCompositeBlockDefinition>
PersistenceManager::LoadCompositeBlockDefinitionFromDisk(std::string typeName, std::string_view folderPath) {
    return LoadAndParseCompositeBlockDef(std::move(typeName), std::make_shared<DiskCompositeBlockFolder>(folderPath));
}

PProject PersistenceManager::LoadUnvalidatedProject(const ProjectFolderPtr& folder, bool allowProjectUpgrade) {
    auto program = ReadProgram(*folder);
    if (program->ObsoleteActiveStartupCanvases) {
        if (!allowProjectUpgrade)
            throw ProgramValidationException(
                "Project is outdated, and auto upgrade is disabled in IQBEInterface.LoadProject");
        // Opens the project even if the converted program cannot be saved, for example on a full disk. The program is
        // then converted again when the project is next opened.
        Engine::Guard("bringing a program up to date", [&] { Upgrade(*program, *folder); });
    }
    PProject project{LoadProjectMetaData(*folder), folder, std::move(program), ParseCompositeBlockDefs(folder)};
    for (auto& definition : project.compositeBlockDefinitions)
        if (definition->category != BlockCategory::UserSound)
            definition->editable = true;
    return project;
}

PProject PersistenceManager::LoadProject(const ProjectFolderPtr& folder, ProjectLoadOptions options) {
    auto project = LoadUnvalidatedProject(folder, options.AllowProjectUpgrade);
    try {
        FitUsesToDefinitions(project);
        auto warnings = ProgramValidator::ValidateProject(project);
        if (options.FailOnWarnings && !warnings.empty())
            throw ProgramValidationException(ProgramValidator::ToText(warnings));
    } catch (const ProgramValidationException& error) {
        if (options.FailOnValidationError)
            throw;
        log.Error("Program validation error: ", error.what());
    } catch (...) {
        log.Error("Program validation exception: ", Engine::Describe(std::current_exception()));
        if (options.FailOnValidationError)
            throw;
    }
    return project;
}

void PersistenceManager::SaveMetaToDisk(const PMetaData& metaData, IProjectFolder& folder, bool evenIfReadOnly) {
    if (IsSavedHere(folder, evenIfReadOnly))
        folder.SaveText(metaDataFile, SerializeToJson(metaData));
}

// Writes the files in an order that keeps the project usable if the app is killed in between: no file refers to a block
// that has no file yet. The metadata of a new project is written last, because a folder without metadata does not count
// as a project.
void PersistenceManager::SaveProjectToDisk(PProject& project, bool evenIfReadOnly) {
    auto& folder = *project.ProjectLocation;
    if (!IsSavedHere(folder, evenIfReadOnly))
        return;
    auto metaData = SerializeToJson(*MetaDataOf(project)), program = SerializeToJson(*project.program);
    std::vector<std::pair<std::string, std::string>> blocks;
    for (auto& definition : project.compositeBlockDefinitions)
        blocks.emplace_back(FolderOf(*definition) + "/" + compositeBlockFile, SerializeToJson(*definition));

    bool isNewProject = !folder.FileExists(programFile);
    for (auto& definition : project.compositeBlockDefinitions) {
        auto path = FolderOf(*definition);
        folder.EnsureFolderExists(path);
        if (isNewProject || folder.FileExists(path + "/" + compositeBlockFile))
            continue;
        // New blocks may use each other. Each new block therefore gets a file with an empty canvas first. After that,
        // all canvases can be saved in any order, because every block that they use has a file.
        auto empty = *definition;
        empty.canvas = {};
        folder.SaveText(path + "/" + compositeBlockFile, SerializeToJson(empty));
    }
    for (auto& [path, text] : blocks)
        folder.SaveText(path, text);
    auto newcomers = CopyNewcomers(project);
    folder.SaveText(programFile, program);
    folder.SaveText(metaDataFile, metaData);
    // Switches the new blocks to their new folders last. If saving fails, they keep using their old folders, because
    // the new ones may then be deleted.
    for (auto& [definition, blockFolder] : newcomers) {
        if (definition->compositeBlockAudioBank)
            definition->compositeBlockAudioBank->MoveTo(blockFolder);
        definition->folder = std::move(blockFolder);
    }
}

void PersistenceManager::DeleteBlock(IProjectFolder& folder, const PCompositeBlockDefinition& definition) {
    auto record = FolderOf(definition) + "/" + compositeBlockFile;
    if (folder.FileExists(record))
        folder.DeleteFile(record);
}

void PersistenceManager::DeleteRemainsOfBlocks(const PProject& project) {
    auto& folder = *project.ProjectLocation;
    for (auto& path : folder.GetSubdirectories("CompositeBlocks").value_or(std::vector<std::string>())) {
        auto name = std::filesystem::path(path).filename().string();
        bool isInProject = std::ranges::any_of(project.compositeBlockDefinitions,
                                               [&](auto& definition) { return definition->typeName == name; });
        if (!isInProject && !name.starts_with('.') && !folder.FileExists(path + "/" + compositeBlockFile))
            folder.DeleteSubdirectory(path);
    }
}

PProject PersistenceManager::CopyProject(const PProject& project, ProjectFolderPtr newFolder) {
    auto copy = project;
    copy.metaData = std::make_shared<PMetaData>(MetaDataOf(copy)->WithNewCreationAndModificationTimestamps());
    copy.ProjectLocation = std::move(newFolder);
    return copy;
}

void PersistenceManager::CopyProjectResources(const PProject& oldProject, PProject& newProject,
                                              CustomAudioBank* projectAudioBank) {
    auto &source = *oldProject.ProjectLocation, &target = *newProject.ProjectLocation;
    if (!IsSavedHere(target, false))
        return;
    std::vector<std::string> files{"palette.json", "comments.json"};
    // The metadata may come from a project that somebody else has shared. Only accepts the name of a file in this
    // folder, because a path could lead to any other file.
    auto thumbnail = oldProject.metaData ? oldProject.metaData->thumbnail : std::nullopt;
    if (thumbnail && Engine::IsSafeName(*thumbnail) && thumbnail->find('/') == thumbnail->npos)
        files.push_back(*thumbnail);
    for (auto& name : files)
        CopyMissingFile(source, target, name, name);
    CopyMissingFiles(source, target, CustomAudioBank::AudioSubfolder);
    if (projectAudioBank)
        projectAudioBank->CopyNewAudioFiles(target);
    SaveProjectToDisk(newProject);
    if (projectAudioBank)
        projectAudioBank->MoveTo(newProject.ProjectLocation);
}

ProjectUpgradeResponse ProjectUpgrade::IsProjectOutdated(const ProjectFolderPtr& folder) {
    using enum ProjectUpgradeStatus;
    if (!ReadProgram(*folder)->ObsoleteActiveStartupCanvases)
        return {NewestVersion, "Upgrade not needed", folder};
    return {OutdatedVersion,
            "Warning: This program json uses the old play canvas system\n"
            "The obsolete activeStartupCanvases variable should be removed in favor for "
            "showProgrammingCanvasAtStartup\n"
            "The QBE will automatically remove the obsolete activeStartupCanvases value, just make a minor change via "
            "the programming canvas to initiate saving of program.",
            folder};
}

ProjectUpgradeResponse ProjectUpgrade::UpgradeProject(const ProjectFolderPtr& folder) {
    auto program = ReadProgram(*folder);
    bool isOutdated = program->ObsoleteActiveStartupCanvases.has_value();
    if (isOutdated)
        Upgrade(*program, *folder);
    return {ProjectUpgradeStatus::NewestVersion, isOutdated ? "Project upgraded" : "Upgrade not needed", folder};
}

ProjectInfo::ProjectInfo(PProject& project) : ProjectInfo(MetaDataOf(project), project.ProjectLocation) {}

PaletteLevel ProjectInfo::PaletteLevel() const {
    return static_cast<Programming::PaletteLevel>(metaData->paletteLevel);
}

void ProjectInfo::SetPaletteLevel(Programming::PaletteLevel level) {
    metaData->paletteLevel = ToInteger(level);
}

} // namespace Programming
