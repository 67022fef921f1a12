#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Interfaces for the folders of projects, custom blocks and libraries, which can be on disk or in an archive.
//
// Names are relative to the folder, with "/" between their parts. A name that could lead outside the folder throws a
// `std::runtime_error` before anything is read or changed. Most errors of the file system are thrown as
// `std::filesystem::filesystem_error`.
namespace Programming {

enum class Required { No, Yes };

class IReadableFolder {
public:
    virtual ~IReadableFolder() = default;

    virtual bool FileExists(std::string_view name) const = 0;
    virtual bool DirectoryExists(std::string_view name) const = 0;
    // Returns the text of a file, or an empty value if it cannot be read. If the file is required, folders that are
    // accessed by a URL throw an exception instead.
    virtual std::optional<std::string> LoadText(std::string_view name, Required required) const = 0;
    // Returns the content of a file. If it cannot be read, throws an exception. Only folders with a URL return an empty
    // value instead, if the file is not required.
    virtual std::optional<std::string> LoadBinaryData(std::string_view name, Required required) const = 0;
};

// Lists the files and subfolders in the subfolder `path`. Each name includes `path`, for example "Icons/Cat.png". The
// lists are sorted and leave out unsafe names. If the subfolder does not exist, folders with a URL return an empty
// list, and all others return nullopt.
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
    SaveInNewFolder, // the project is read-only; changes are saved in a copy
};

class IWriteableFolder {
public:
    virtual ~IWriteableFolder() = default;

    virtual Programming::SaveStrategy SaveStrategy() const = 0;
    virtual void SaveText(std::string_view name, std::string_view text) = 0;
    virtual void SaveBinaryData(std::string_view name, std::string_view data) = 0;
    // Saves several texts. The keys are the names of the files. For a `ProjectFolder`, this takes hardly longer than
    // saving a single file.
    virtual void SaveTexts(const std::map<std::string, std::string>& texts) {
        for (auto& [name, text] : texts)
            SaveText(name, text);
    }
    virtual void EnsureFolderExists(std::string_view path) = 0;
};

class IProjectFolder : public IInspectableReadableFolder, public IWriteableFolder {
public:
    // The location of the folder. For folders on disk, this is the path.
    virtual std::string DebugName() const = 0;
    virtual void DeleteFile(std::string_view path) = 0;
    virtual void DeleteSubdirectory(std::string_view path) = 0;
    virtual void DeleteProject() = 0;
};

class ICompositeBlockFolder : public IInspectableReadableFolder {
public:
    virtual std::string LocalName() const = 0;
};

class IWriteableCompositeBlockFolder : public ICompositeBlockFolder, public IWriteableFolder {
public:
    virtual void DeleteBlockFolder() = 0;
    virtual void EnsureBlockFolderExists() = 0;
};

// Throws a `std::runtime_error` that reports an unsafe name.
[[noreturn]] void RefuseName(std::string_view name);
// Whether the name stands for the folder itself, such as "" or ".". Deleting such a name would delete the whole folder.
bool MeansFolderItself(std::string_view name);

} // namespace Programming
