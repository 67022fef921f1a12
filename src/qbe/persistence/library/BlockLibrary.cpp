/*
 * Turns folders on disk into blocks that projects can share, and writes blocks back to them.
 * Indexing creates entries that know just their name and folder. `Loaded` reads and validates a
 * block on first use and keeps the result, or an error block in its place, until `Dispose`.
 * Upgrading a project's block checks it, saves a copy through a temporary entry and then indexes
 * the folders again, so that the registry learns of it.
 */
#include "BlockLibrary.h"

#include "LibraryBlockDefinition.h"
#include "engine/core/Guard.h"
#include "foundation/util/Json.h"
#include "qbe/files/ProjectFolder.h"
#include "qbe/files/UrlUtil.h"
#include "qbe/files/pictures/ResourceScope.h"
#include "qbe/persistence/FolderCopy.h"
#include "qbe/persistence/PersistenceManager.h"
#include "qbe/persistence/ProjectLinks.h"
#include "qbe/persistence/RecordVisitors.h"
#include "qbe/persistence/canvas/CanvasUtility.h"
#include "qbe/persistence/checks/ProgramValidator.h"
#include "qbe/persistence/sounds/CustomAudioBank.h"

#include <set>

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.BlockLibrary");

namespace {

constexpr const char *libraryFolder = "BlockLibrary", *blockFile = "compositeBlock.json";

// Searches folders recursively and builds the type name on the way: Vehicles, then Turn, gives
// "/Vehicles/Turn". A folder with the block file ends the search, so blocks inside its subfolders
// are not found. The library's root has an empty name and cannot be a block itself.
void AddBlocksToList(const Url& path, const std::string& nameSoFar, BlockDefinitionManager::MetadataViews& list,
                     std::set<std::string>& typeNames) {
    log.Verbose("Indexing library blocks from ", path.Text(), " ...");
    auto entries = UrlUtil::ListFilesAndDirectories(path);
    bool isBlock = !nameSoFar.empty() && std::ranges::any_of(entries, [](auto& url) {
        return !url.IsDirectory() && url.FileName() == blockFile;
    });
    if (!isBlock) {
        for (auto& entry : entries)
            if (entry.IsDirectory())
                AddBlocksToList(entry, nameSoFar + "/" + entry.FileName(), list, typeNames);
    } else if (typeNames.insert(nameSoFar).second) {
        list.push_back(std::make_shared<LibraryBlockDefinition>(nameSoFar, path));
        log.Verbose("Found library block: ", nameSoFar, " at ", path.Text());
    }
}

void TellClient(MessageType type, const std::string& message) {
    ProjectLinks::Current().SendMessageToClient(type, message);
}

bool Refuse(const std::string& message) {
    log.Warn(message);
    TellClient(MessageType::GenericError, message);
    return false;
}

} // namespace

// Failures are kept as well, so a broken block is not read again until `Dispose`. The reference
// must not be used after that.
BlockDefinition& LibraryBlockDefinition::Loaded() const {
    if (actual)
        return *actual;
    log.Verbose("Loading library block ", typeName, " from ", blockDirectory.Text(), " ...");
    auto error = [&] { return Engine::Describe(std::current_exception()); };
    try {
        auto record = PersistenceManager::LoadAndParseCompositeBlockDef(
            typeName, std::make_shared<LocalURLCompositeBlockFolder>(blockDirectory));
        // Library blocks can use each other in a circle. `actual` is set before the validation, because the validation
        // would otherwise load this block again and never end.
        actual = CreateCompositeBlockDefinition(record);
        ProgramValidator::ValidateLibraryCompositeBlock(*record);
        log.Verbose("Loaded library block; actual typename = ", typeName);
    } catch (const ProgramValidationException& fault) {
        log.Error("Library Composite Block validation error in ", typeName, ". ", fault.what());
        // Replaces the definition that was set before the validation, so that later calls do not
        // get the invalid block.
        actual = std::make_shared<ErroneousCompositeBlockDefinition>(typeName, error());
    } catch (...) {
        log.Error("Library Composite Block error in ", typeName, ".\nException: ", error());
        actual = std::make_shared<ErroneousCompositeBlockDefinition>(typeName, error());
    }
    return *actual;
}

bool LibraryBlockDefinition::SaveToDirectory(PCompositeBlockDefinition& definition) {
    bool isBuiltin = BlockLibrary::BuiltinBlockLibraryPath().IsBaseOfPlatformSafe(blockDirectory);
    // Drops the slash, so that "/Vehicles/Turn" becomes a path relative to the user's library.
    auto path = isBuiltin ? BlockLibrary::UserBlockLibraryPath().Combine(typeName.substr(1))
                          : FilePath::FromUrl(blockDirectory);
    auto& target = path.AbsoluteDiskPath();
    // Must be asked before anything is written: after a failure, only a folder that did not exist
    // before is deleted, not an older version of the block.
    bool isNew = !std::filesystem::exists(target);
    try {
        // Comes first, so that a failure to serialize happens before files are touched.
        auto text = Common::SerializeToJson(definition);
        auto folder = std::make_shared<ProjectFolder>(target, SaveStrategy::NormalSave);
        // Copies the other files of the block when it goes to a place that has no block file yet.
        if (definition.folder && !folder->FileExists(blockFile))
            CopyMissingFiles(*definition.folder, *folder);
        auto& sounds = definition.compositeBlockAudioBank;
        if (sounds)
            sounds->CopyNewAudioFiles(*folder);
        folder->SaveText(blockFile, text);
        // The sounds and `blockDirectory` switch to the new folder after this wait, so an earlier
        // exception leaves them with the old one.
        folder->WaitForDisk();
        if (sounds)
            sounds->MoveTo(folder);
    } catch (...) {
        log.Error("Library Composite Block couldn't be saved to directory: ",
                  Engine::Describe(std::current_exception()));
        std::error_code ignored;
        if (isNew)
            std::filesystem::remove_all(target, ignored);
        TellClient(MessageType::GenericError, "The block could not be saved in the block library.");
        return false;
    }
    // From now on a copied built-in block belongs to the user's library, so the next save goes
    // straight to this folder and sends no message about copying.
    blockDirectory = path.ToUrl(true);
    definition.folder = std::make_shared<LocalURLCompositeBlockFolder>(blockDirectory);
    if (isBuiltin)
        TellClient(MessageType::Info, "The block has been copied from the packaged block library folder to the block "
                                      "library folder of the user's data.");
    return true;
}

std::shared_ptr<BlockDefinition> LibraryBlockDefinition::GetAsLocalProgramBlock(bool sendMessageToClient) {
    // Throws `std::bad_cast` for a block that could not be loaded, because its error block is no
    // `ICompositeBlockDefinition`.
    auto& loaded = dynamic_cast<const ICompositeBlockDefinition&>(Loaded());
    auto copy = CanvasUtility::CopyCompositeBlockDefinition(*loaded.SerializableBlockDefinition);
    if (sendMessageToClient)
        TellClient(MessageType::Info, "The block has been copied from the packaged block library folder to the local "
                                      "project folder.\n It will be persisted when navigating back to the project.");
    return CreateCompositeBlockDefinition(copy);
}

void LibraryBlockDefinition::Dispose() {
    // Null if the block was not loaded or is an error block. Then there is just the reset, which
    // also allows another try at loading.
    if (auto loaded = dynamic_cast<const ICompositeBlockDefinition*>(actual.get()))
        loaded->SerializableBlockDefinition->resourceScope->Dispose();
    actual.reset();
}

void BlockLibrary::Initialize(const Common::ManagerBundle*) {
    UpdateLibraryBlocks();
}

Url BlockLibrary::BuiltinBlockLibraryPath() {
    return UrlUtil::PlatformDependentPackagedAssetsPath()
        .Combine(UrlUtil::PackagedContentPrefix)
        .Combine(libraryFolder)
        .ForceToBeDirectory();
}

FilePath BlockLibrary::UserBlockLibraryPath() {
    return UrlUtil::DocFolderPath().Combine(libraryFolder);
}

// Goes by the folder the record belongs to, not by its name. A built-in block copied by
// `SaveToDirectory` has a new folder and no longer counts.
bool BlockLibrary::IsBuiltInLibraryBlock(const PCompositeBlockDefinition& definition) {
    auto folder = dynamic_cast<const LocalURLCompositeBlockFolder*>(definition.folder.get());
    return folder && BuiltinBlockLibraryPath().IsBaseOfPlatformSafe(folder->BlockFolderURL());
}

BlockDefinitionManager::MetadataViews BlockLibrary::LoadBlockList() {
    BlockDefinitionManager::MetadataViews list;
    std::set<std::string> typeNames;
    // The order matters: `AddBlocksToList` keeps the first folder for a name, so the user's blocks
    // win over built-in ones.
    for (auto& path : {UserBlockLibraryPath().ToUrl(true), BuiltinBlockLibraryPath()})
        AddBlocksToList(path, "", list, typeNames);
    log.Info("Found ", list.size(), " library blocks.");
    return list;
}

void BlockLibrary::UpdateLibraryBlocks() {
    BlockDefinitionManager::Instance->SetLibraryBlockSet(LoadBlockList());
}

void BlockLibrary::ClearLibraryBlocks() {
    for (auto& view : BlockDefinitionManager::Instance->BlockDefinitionMetadataViews())
        if (auto entry = dynamic_cast<LibraryBlockDefinition*>(view.get()))
            entry->Dispose();
}

bool BlockLibrary::CanUpgradeLocalCompositeBlockToLibraryBlock(const PCompositeBlockDefinition& definition) {
    auto project = ProjectLinks::Current().CurrentProject();
    if (!project) {
        log.Warn(definition.typeName, " cannot be upgraded because no project is open.");
        return false;
    }
    bool usesLocalBlocks = false;
    ForEachBlock(definition.canvas, [&](const PBlock& block) {
        usesLocalBlocks = usesLocalBlocks || std::ranges::any_of(project->compositeBlockDefinitions, [&](auto& local) {
                              return local->typeName == block.operation;
                          });
    });
    if (usesLocalBlocks)
        return Refuse("Upgrade is not allowed since the block contains local composite blocks!");
    // Reads the folders again instead of using the registered list, so blocks added since the last
    // update count too. A local "Turn" clashes with "/Turn", but not with "/Vehicles/Turn".
    if (std::ranges::any_of(LoadBlockList(),
                            [&](auto& entry) { return entry->TypeName() == "/" + definition.typeName; }))
        return Refuse("Upgrade is not allowed since the block already exists as a library block");
    return true;
}

void BlockLibrary::UpgradeLocalCompositeBlockToLibraryBlock(PCompositeBlockDefinition& definition) {
    if (!CanUpgradeLocalCompositeBlockToLibraryBlock(definition))
        return;
    // The library block gets its own copy of the sounds, so that later recordings in the project's block do not affect
    // it.
    auto copy = definition;
    copy.editable = false;
    if (definition.compositeBlockAudioBank)
        copy.compositeBlockAudioBank = std::make_shared<CompositeBlockAudioBank>(*definition.compositeBlockAudioBank);
    // Used just for saving; the entry for the registry comes from `UpdateLibraryBlocks` below.
    // `SaveToDirectory` changes the folder of `copy`, so the project's block keeps its own.
    LibraryBlockDefinition entry("/" + definition.typeName,
                                 UserBlockLibraryPath().Combine(definition.typeName).ToUrl(true));
    if (!entry.SaveToDirectory(copy))
        return;
    // Set after the save has succeeded, so a failure leaves the project's block as editable as
    // before.
    definition.editable = false;
    UpdateLibraryBlocks();
}

} // namespace Programming
