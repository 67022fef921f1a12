#pragma once

#include "qbe/persistence/PersistenceManager.h"

#include <functional>

namespace Programming {

enum class ProjectImportResult { Success, IncompatibleClipboardContentFail, InvalidProgramFail, UnknownFail };

// Projects travel between devices as text on the clipboard: a ZIP archive of the folder, in base64.
namespace ProjectSharing {

// Shares what is on disk, with the user's library blocks that it needs. The clipboard stays as it is when this fails.
void ExportProjectToClipboard(const ProjectInfo& project, const std::optional<std::string>& newProjectName,
                              bool clearUserSounds, bool removeAllPNGs);

// Gets the new project, or none.
using ImportComplete = std::function<void(ProjectImportResult, const std::shared_ptr<ProjectInfo>&)>;

// Only a project that can be read becomes one here; whatever fails leaves nothing behind.
void ImportProjectFromClipboard(IPersistence& persistence, const ImportComplete& onProjectImportComplete);

} // namespace ProjectSharing

} // namespace Programming
