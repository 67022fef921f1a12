#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// The read-only content that ships with the app. Paths are relative, with "/" between their parts.
class IPackage {
public:
    virtual ~IPackage() = default;
    // Returns null if there is no readable file with this path.
    virtual std::optional<std::string> Read(std::string_view path) const = 0;
    // The names of the files and folders in a folder, sorted; those of folders end in "/".
    virtual std::vector<std::string> List(std::string_view folder) const = 0;
    // Returns the folder of the package, for code that reads the files without `Read`. The folder is on the disk, or in
    // an archive as in "jar:file:///app.apk!/assets". Empty for a package without a location.
    virtual std::string Location() const { return {}; }
};

class FolderPackage : public IPackage {
public:
    explicit FolderPackage(std::filesystem::path newRoot) : root(std::move(newRoot)) {}
    std::optional<std::string> Read(std::string_view path) const override;
    std::vector<std::string> List(std::string_view folder) const override;
    std::string Location() const override { return root.string(); }

private:
    std::filesystem::path root;
};

// Where the app keeps its files. The device sets this at the start.
struct Storage {
    std::shared_ptr<const IPackage> package;
    std::filesystem::path data;  // writable and kept
    std::filesystem::path cache; // writable, may be emptied between runs

    static const Storage& Current();
    static void SetCurrent(Storage storage);
};

// Returns the content of a file in the current package. Null if there is no package, or no readable file with
// this path.
std::optional<std::string> ReadAsset(std::string_view path);

// Functions for files outside the package. If they fail, they throw `std::filesystem::filesystem_error`. The code of
// the error shows whether the file does not exist or cannot be read.

std::string ReadFile(const std::filesystem::path& path);
// Returns null if the file does not exist. Other errors are thrown.
std::optional<std::string> ReadFileIfThere(const std::filesystem::path& path);

// Saves a file safely: if the app is killed at any moment, the file has either the old or the new content. For this,
// writes a temporary file next to it, waits for the disk and renames the temporary file. Writes nothing if the file has
// this content already, because waiting is slow. Removes temporary files that killed processes have left.
void ReplaceFile(const std::filesystem::path& path, std::string_view content);
// Does the same as `ReplaceFile` for several files in parallel, because waiting for the disk one by one would be
// slower.
void ReplaceFiles(const std::map<std::filesystem::path, std::string>& files);

// Returns the names of the files and folders in a folder, sorted; those of folders end in "/". Leaves out the temporary
// files of `ReplaceFile`. Null if there is no such folder.
std::optional<std::vector<std::string>> ListFolder(const std::filesystem::path& folder);

// Returns whether a name from stored or shared data stays within the folder that it is meant for. An empty name is
// safe, and means the folder itself.
bool IsSafeName(std::string_view name);

} // namespace Engine
