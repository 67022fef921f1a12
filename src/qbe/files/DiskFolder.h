/*
 * Shares one implementation of reading and listing between project folders and block folders. The
 * interface is a template parameter, so a derived class inherits a single chain of bases and only
 * adds what is special to it, such as writing.
 */
#pragma once

#include "Folders.h"

#include <filesystem>

namespace Programming {

// Implements the reading functions for all kinds of folders on disk.
template <class Interface>
class DiskFolder : public Interface {
public:
    bool FileExists(std::string_view name) const override;
    bool DirectoryExists(std::string_view name) const override;
    std::optional<std::string> LoadText(std::string_view name, Required required) const override;
    std::optional<std::string> LoadBinaryData(std::string_view name, Required required) const override;
    std::optional<std::vector<std::string>> GetSubdirectories(std::string_view path) const override;
    std::optional<std::vector<std::string>> GetFilesInDirectory(std::string_view path) const override;

protected:
    explicit DiskFolder(std::filesystem::path path) : folderPath(std::move(path)) {}
    // Returns the full path, or throws if the name is unsafe. Derived classes should use this for
    // each name they get, before changing anything.
    std::filesystem::path PathOf(std::string_view name) const;

    const std::filesystem::path folderPath;
};

extern template class DiskFolder<IProjectFolder>;
extern template class DiskFolder<ICompositeBlockFolder>;

} // namespace Programming
