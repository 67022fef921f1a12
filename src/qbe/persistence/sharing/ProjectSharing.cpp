/*
 * Packs a copy of a project's folder into text on the clipboard, and unpacks such text into a new
 * project. Both directions work in one temporary folder at a fixed place, which `SharingFolder`
 * clears at the start and deletes at the end, so two of them must not run at the same time. Inside
 * `Import`, failures are exceptions; `ImportProjectFromClipboard` turns them into a result for the
 * callback.
 */
#include "ProjectSharing.h"

#include "engine/core/Guard.h"
#include "engine/services/Clipboard.h"
#include "engine/services/Storage.h"
#include "foundation/logging/Log.h"
#include "foundation/util/Base64.h"
#include "qbe/files/Archive.h"
#include "qbe/files/ProjectFolder.h"
#include "qbe/persistence/RecordVisitors.h"

namespace Programming {

namespace fs = std::filesystem;

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.ProjectSharing");

namespace {

// A temporary folder for packing and unpacking a project.
struct SharingFolder {
    // `Path` has to come first, because members are initialized in the order of declaration and
    // the other two use it.
    const fs::path Path = Engine::Storage::Current().data / "ProjectSharing", Archive = Path / "ProjectShare.zip",
                   Project = Path / "TemporaryProject";

    SharingFolder() {
        fs::remove_all(Path); // may be left over if the app was killed
        fs::create_directories(Path);
    }
    ~SharingFolder() {
        // The destructor also runs while an exception is passed on, where throwing another one
        // would end the app.
        std::error_code ignored;
        fs::remove_all(Path, ignored);
    }
    SharingFolder(const SharingFolder&) = delete;
};

class IncompatibleClipboardContentException : public std::runtime_error {
    using runtime_error::runtime_error;
};

class ImportedProgramInvalidException : public std::runtime_error {
    using runtime_error::runtime_error;
};

std::string ArchiveOnClipboard() {
    auto text = Engine::Clipboard::Current().GetText();
    // Large enough, because Base64 makes 4 characters from 3 bytes: 8 characters give at most 6
    // bytes. The rest is cut off below.
    std::string bytes(text.size(), '\0');
    auto size = Common::DecodeBase64(text, bytes.data());
    if (!size)
        throw IncompatibleClipboardContentException("The text on the clipboard is no project");
    bytes.resize(*size);
    return bytes;
}

std::shared_ptr<PMetaData> ReadMetaData(const ProjectFolderPtr& folder) {
    // Reported if loading succeeds without metadata; an exception replaces it with its own
    // message.
    std::string reason = "There is no metadata";
    try {
        if (auto metaData = PersistenceManager::LoadUnvalidatedProject(folder, true).metaData)
            return metaData;
    } catch (const std::exception& error) {
        reason = error.what();
    }
    throw ImportedProgramInvalidException(reason);
}

std::shared_ptr<ProjectInfo> Import(IPersistence& persistence) {
    SharingFolder sharing;
    Engine::ReplaceFile(sharing.Archive, ArchiveOnClipboard());
    Archive(sharing.Archive).ExtractTo(sharing.Project);
    auto unpacked = std::make_shared<ProjectFolder>(sharing.Project, SaveStrategy::NormalSave);
    auto metaData = ReadMetaData(unpacked);
    metaData->modificationDate = SortableTime();
    PersistenceManager::SaveMetaToDisk(*metaData, *unpacked);

    // The new place is chosen after the project has been read, and the rename comes last, so a
    // failure before it leaves no unfinished project there.
    auto folder = persistence.GetValidNewProjectFolderPath();
    auto imported = std::make_shared<ProjectInfo>(std::move(metaData), folder);
    fs::path place = folder->DebugName();
    fs::create_directories(place.parent_path());
    fs::rename(sharing.Project, place);
    return imported;
}

} // namespace

void ProjectSharing::ExportProjectToClipboard(const ProjectInfo& project,
                                              const std::optional<std::string>& newProjectName, bool clearUserSounds,
                                              bool removeAllPNGs) {
    SharingFolder sharing;
    // Works on a copy, because the steps below change the project.
    fs::copy(project.ProjectLocation->DebugName(), sharing.Project,
             fs::copy_options::recursive | fs::copy_options::skip_symlinks);
    auto folder = std::make_shared<ProjectFolder>(sharing.Project, SaveStrategy::NormalSave);
    auto copy = PersistenceManager::LoadProject(folder, {.AllowProjectUpgrade = true, .FailOnValidationError = true});
    PersistenceManager::DeleteRemainsOfBlocks(copy); // otherwise deleted sounds would be shared
    ReplacedUsedLibraryBlocksWithNewLocalBlocks(copy);
    if (newProjectName) {
        copy.metaData->name = *newProjectName;
        PersistenceManager::SaveMetaToDisk(*copy.metaData, *folder);
    }
    if (clearUserSounds)
        ClearUserSounds(copy);
    if (removeAllPNGs)
        RemoveAllPNGs(copy);

    // Must come after the changes to the copy, since the archive takes the folder as it is on
    // disk.
    Archive::Create(sharing.Archive, sharing.Project);
    auto bytes = Engine::ReadFile(sharing.Archive);
    std::string text;
    Common::AppendBase64(text, std::span(reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()));
    Engine::Clipboard::Current().SetText(std::move(text));
}

void ProjectSharing::ImportProjectFromClipboard(IPersistence& persistence,
                                                const ImportComplete& onProjectImportComplete) {
    using enum ProjectImportResult;
    auto result = Success;
    // Must be called in a catch block, because it logs the current exception.
    auto fail = [&](ProjectImportResult failure) {
        log.Warn("The project could not be imported: ", Engine::Describe(std::current_exception()));
        result = failure;
    };
    std::shared_ptr<ProjectInfo> imported;
    try {
        imported = Import(persistence);
    } catch (const IncompatibleClipboardContentException&) {
        fail(IncompatibleClipboardContentFail);
    } catch (const ImportedProgramInvalidException&) {
        fail(InvalidProgramFail);
    } catch (const DamagedArchive&) {
        fail(InvalidProgramFail);
    } catch (...) {
        fail(UnknownFail);
    }
    // Outside the try block, so an exception from the callback does not count as a failed import.
    // `Import` has ended, so the temporary folder is no longer in use.
    if (onProjectImportComplete)
        Engine::Guard("whoever imports a project", [&] { onProjectImportComplete(result, imported); });
}

} // namespace Programming
