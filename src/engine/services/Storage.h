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
    // None where there is no file that can be read.
    virtual std::optional<std::string> Read(std::string_view path) const = 0;
    // The names of the files and folders in a folder, sorted; those of folders end in "/".
    virtual std::vector<std::string> List(std::string_view folder) const = 0;
    // The folder that holds all of it, for those who read it there: on disk, or in an archive as in
    // "jar:file:///app.apk!/assets". Empty for content that lies nowhere.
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

// Where the process keeps its files. `main` sets it before anything else runs.
struct Storage {
    std::shared_ptr<const IPackage> package;
    std::filesystem::path data;  // writable and kept
    std::filesystem::path cache; // writable, may be emptied between runs

    static const Storage& Current();
    static void SetCurrent(Storage storage);
};

// A file of the current package; none without a package, too.
std::optional<std::string> ReadAsset(std::string_view path);

// Errors are thrown as `std::filesystem::filesystem_error`, here and below; its code tells a file that is not there
// from one that cannot be read.
std::string ReadFile(const std::filesystem::path& path);
// None where nothing has this name.
std::optional<std::string> ReadFileIfThere(const std::filesystem::path& path);

// Writes beside the file and renames, so that a kill at any moment leaves the old content or the new one whole. A file
// that holds this content already is left alone: each write waits for the disk. What a killed write left beside
// the file goes with the next one.
void ReplaceFile(const std::filesystem::path& path, std::string_view content);
// The same for several files, which wait for the disk together.
void ReplaceFiles(const std::map<std::filesystem::path, std::string>& files);

// The names of the files and folders in a folder, sorted; those of folders end in "/". None where there is no folder.
std::optional<std::vector<std::string>> ListFolder(const std::filesystem::path& folder);

// Whether a name that comes from stored or shared data stays below the folder that it is meant for. An empty one means
// the folder itself.
bool IsSafeName(std::string_view name);

} // namespace Engine
