#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct zip;

namespace Programming {

// Thrown if an archive can be opened, but its content is damaged or unsafe.
class DamagedArchive : public std::filesystem::filesystem_error {
    using filesystem_error::filesystem_error;
};

// Reads the files in a ZIP archive, on any thread.
class Archive {
public:
    // Returns the archive at this path. Each archive is opened only once and then stays open. Use this function only
    // for archives that do not change while the app runs, such as the app's package.
    static Archive& At(const std::filesystem::path& path);

    explicit Archive(const std::filesystem::path& path);

    // Packs all files in the folder and its subfolders, except those with names that this class would reject when
    // reading.
    static void Create(const std::filesystem::path& path, const std::filesystem::path& folder);

    // Returns whether the archive contains this file. Returns false for folders.
    bool Contains(std::string_view file) const { return !file.ends_with('/') && entries.contains(file); }
    // Returns the sorted names of all files and folders directly in this folder. Names of folders end in "/".
    std::vector<std::string> List(std::string_view folder) const;
    // Returns an empty value if the file does not exist.
    std::optional<std::string> Read(std::string_view file) const;
    // Unpacks all files into the folder. Throws `DamagedArchive` if a name is unsafe or occurs twice, or if the content
    // is larger than any project. After an error, the caller has to delete the files that were already written.
    void ExtractTo(const std::filesystem::path& folder) const;

private:
    struct Close {
        void operator()(zip* archive) const;
    };
    using Handle = std::unique_ptr<zip, Close>;

    static Handle Open(const std::filesystem::path& path, int flags);

    std::filesystem::path path;
    Handle archive;
    std::map<std::string, std::uint64_t, std::less<>> entries; // the index of each entry, by its name
    mutable std::mutex reading;
};

} // namespace Programming
