#pragma once

#include "foundation/logging/Log.h"
#include "qbe/files/CompositeBlockFolders.h"

namespace Programming {

// Copies a file, unless the target already has one with this name. A file that cannot be read is logged and left out.
template <class Target>
void CopyMissingFile(const IReadableFolder& source, Target& target, std::string_view name,
                     const std::string& targetName) {
    if (target.FileExists(targetName) || !source.FileExists(name))
        return;
    std::optional<std::string> content;
    try {
        content = source.LoadBinaryData(name, Required::Yes);
    } catch (const std::filesystem::filesystem_error& error) {
        Logger::LogManager::GetLogger("Programming.PersistenceManager")
            .Warn("Could not copy ", name, ": ", error.what());
        return;
    }
    target.SaveBinaryData(targetName, *content);
}

// Copies the files in a folder and its subfolders that the target does not have yet, except "compositeBlock.json". This
// file describes a custom block and is saved separately.
template <class Target>
void CopyMissingFiles(const IInspectableReadableFolder& source, Target& target, std::string_view path = {}) {
    // `LocalURLCompositeBlockFolder` returns names as in URLs, with "%20" for a space. The copies get the normal names.
    bool isUrl = dynamic_cast<const LocalURLCompositeBlockFolder*>(&source);
    auto files = source.GetFilesInDirectory(path).value_or(std::vector<std::string>());
    if (!files.empty())
        target.EnsureFolderExists(isUrl ? Unescaped(path) : path);
    for (auto& name : files)
        if (name != "compositeBlock.json")
            CopyMissingFile(source, target, name, isUrl ? Unescaped(name) : name);
    for (auto& folder : source.GetSubdirectories(path).value_or(std::vector<std::string>()))
        CopyMissingFiles(source, target, folder);
}

} // namespace Programming
