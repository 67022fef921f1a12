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

// The files in a ZIP archive. Any thread may read them.
class Archive {
public:
    // Each archive is opened once and kept; the app's package does not change while it runs.
    static Archive& At(const std::filesystem::path& path);

    explicit Archive(const std::filesystem::path& path);

    // Folders can have entries of their own, but are no files.
    bool Contains(std::string_view file) const { return !file.ends_with('/') && entries.contains(file); }
    // What lies directly in the folder, sorted; the names of folders end in "/".
    std::vector<std::string> List(std::string_view folder) const;
    // None where there is no such file.
    std::optional<std::string> Read(std::string_view file) const;

private:
    struct Close {
        void operator()(zip* archive) const;
    };

    std::filesystem::path path;
    std::unique_ptr<zip, Close> archive;
    std::map<std::string, std::uint64_t, std::less<>> entries; // name > number
    mutable std::mutex reading;
};

} // namespace Programming
