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

// The archive can be opened, but its content is damaged or unsafe.
class DamagedArchive : public std::filesystem::filesystem_error {
    using filesystem_error::filesystem_error;
};

// Reads the files in a ZIP archive, on any thread.
class Archive {
public:
    // Returns the archive at this path. It is opened once and then kept, because the app's package does not change
    // while the app runs.
    static Archive& At(const std::filesystem::path& path);

    explicit Archive(const std::filesystem::path& path);

    // Packs all files in the folder and its subfolders, except those with names that this class would reject when
    // reading.
    static void Create(const std::filesystem::path& path, const std::filesystem::path& folder);

    // Returns false for folders, even if they have entries of their own.
    bool Contains(std::string_view file) const { return !file.ends_with('/') && entries.contains(file); }
    // Returns the sorted names of all files and folders directly in this folder. Names of folders end in "/".
    std::vector<std::string> List(std::string_view folder) const;
    // Returns an empty value if the file does not exist.
    std::optional<std::string> Read(std::string_view file) const;
    // Throws `DamagedArchive` for names that are unsafe or occur twice, and if the content is larger than any project,
    // because the archive may come from somebody else. After an error, files that were already written remain. Deleting
    // them is up to the caller.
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
