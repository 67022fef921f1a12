#pragma once

#include "foundation/logging/Log.h"
#include "qbe/files/CompositeBlockFolders.h"

namespace Programming {

// One file, unless the target has one of that name. What cannot be read is reported and left out.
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

// All files in a folder and below it, but for the record that makes it the folder of a block: that is written by
// itself.
template <class Target>
void CopyMissingFiles(const IInspectableReadableFolder& source, Target& target, std::string_view path = {}) {
    // Those behind a URL are listed as they stand there.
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
