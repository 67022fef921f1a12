#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Projects, user-made blocks and libraries are read and written through these folders, wherever they lie.
//
// Names are relative to the folder, with "/" between their parts. One that could lead outside is refused with a
// `std::runtime_error` before anything is touched; a failure of the file system is a
// `std::filesystem::filesystem_error`.
namespace Programming {

enum class Required { No, Yes };

class IReadableFolder {
public:
    virtual ~IReadableFolder() = default;

    virtual bool FileExists(std::string_view name) const = 0;
    virtual bool DirectoryExists(std::string_view name) const = 0;
    // None where the file is not there or cannot be read.
    virtual std::optional<std::string> LoadText(std::string_view name, Required required) const = 0;
    // A required file that is not there is an error; what becomes of another one is up to the folder.
    virtual std::optional<std::string> LoadBinaryData(std::string_view name, Required required) const = 0;
};

// Lists names relative to the folder, sorted, without those that it would refuse; none where there is no such
// sub-folder.
class IInspectableFolder {
public:
    virtual ~IInspectableFolder() = default;

    virtual std::optional<std::vector<std::string>> GetSubdirectories(std::string_view path) const = 0;
    virtual std::optional<std::vector<std::string>> GetFilesInDirectory(std::string_view path) const = 0;
};

class IInspectableReadableFolder : public IReadableFolder, public IInspectableFolder {};

enum class SaveStrategy {
    NeverSave,
    NormalSave,
    SaveInNewFolder, // read-only: changes are saved as a copy
};

class IWriteableFolder {
public:
    virtual ~IWriteableFolder() = default;

    virtual Programming::SaveStrategy SaveStrategy() const = 0;
    virtual void SaveText(std::string_view name, std::string_view text) = 0;
    virtual void SaveBinaryData(std::string_view name, std::string_view data) = 0;
    // Texts by the names of their files. Many at once take hardly longer than one.
    virtual void SaveTexts(const std::map<std::string, std::string>& texts) {
        for (auto& [name, text] : texts)
            SaveText(name, text);
    }
    virtual void EnsureFolderExists(std::string_view path) = 0;
};

class IProjectFolder : public IInspectableReadableFolder, public IWriteableFolder {
public:
    // Where it is, for people.
    virtual std::string DebugName() const = 0;
    virtual void DeleteFile(std::string_view path) = 0;
    virtual void DeleteSubdirectory(std::string_view path) = 0;
    virtual void DeleteProject() = 0;
};

// The folder of one user-made block.
class ICompositeBlockFolder : public IInspectableReadableFolder {
public:
    virtual std::string LocalName() const = 0;
};

class IWriteableCompositeBlockFolder : public ICompositeBlockFolder, public IWriteableFolder {
public:
    virtual void DeleteBlockFolder() = 0;
    virtual void EnsureBlockFolderExists() = 0;
};

// How a folder refuses a name.
[[noreturn]] void RefuseName(std::string_view name);
// Whoever deletes what has such a name would delete the whole folder.
bool MeansFolderItself(std::string_view name);

} // namespace Programming
