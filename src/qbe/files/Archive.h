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

// It can be opened, but what it holds is broken or not to be trusted.
class DamagedArchive : public std::filesystem::filesystem_error {
    using filesystem_error::filesystem_error;
};

// The files in a ZIP archive. Any thread may read them.
class Archive {
public:
    // Each archive is opened once and kept; the app's package does not change while it runs.
    static Archive& At(const std::filesystem::path& path);

    explicit Archive(const std::filesystem::path& path);

    // Packs all files below the folder, but for those with names that no archive is read by.
    static void Create(const std::filesystem::path& path, const std::filesystem::path& folder);

    // Folders can have entries of their own, but are no files.
    bool Contains(std::string_view file) const { return !file.ends_with('/') && entries.contains(file); }
    // What lies directly in the folder, sorted; the names of folders end in "/".
    std::vector<std::string> List(std::string_view folder) const;
    // None where there is no such file.
    std::optional<std::string> Read(std::string_view file) const;
    // Somebody else may have packed it: names that lead elsewhere or come twice are damage, and so is more than a
    // project can hold. What was written until then is up to the caller.
    void ExtractTo(const std::filesystem::path& folder) const;

private:
    struct Close {
        void operator()(zip* archive) const;
    };
    using Handle = std::unique_ptr<zip, Close>;

    static Handle Open(const std::filesystem::path& path, int flags);

    std::filesystem::path path;
    Handle archive;
    std::map<std::string, std::uint64_t, std::less<>> entries; // name > number
    mutable std::mutex reading;
};

} // namespace Programming
