#pragma once

#include "qbe/persistence/PersistenceManager.h"

#include <functional>

namespace Programming {

enum class ProjectImportResult { Success, IncompatibleClipboardContentFail, InvalidProgramFail, UnknownFail };

// Shares projects as text on the clipboard: a ZIP archive of the project's folder, encoded as Base64.
namespace ProjectSharing {

// Exports the project as it was last saved on disk, including the user's library blocks that it uses. If this fails,
// the clipboard does not change.
void ExportProjectToClipboard(const ProjectInfo& project, const std::optional<std::string>& newProjectName,
                              bool clearUserSounds, bool removeAllPNGs);

// Receives the new project, or null if the import has failed.
using ImportComplete = std::function<void(ProjectImportResult, const std::shared_ptr<ProjectInfo>&)>;

// Creates a project from the text on the clipboard. If the project cannot be read, the import fails and leaves no files
// behind. Does not check whether the blocks fit together.
void ImportProjectFromClipboard(IPersistence& persistence, const ImportComplete& onProjectImportComplete);

} // namespace ProjectSharing

} // namespace Programming
