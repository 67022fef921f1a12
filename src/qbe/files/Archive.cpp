#include "Archive.h"

#include "engine/services/Storage.h"

#include <zip.h>

namespace Programming {

namespace fs = std::filesystem;

namespace {

template <class Error = DamagedArchive>
[[noreturn]] void Fail(const std::string& what, const fs::path& path) {
    throw Error(what, path, std::make_error_code(std::errc::io_error));
}

// Returns whether this class reads and writes files with this name. Refuses unsafe names and names with a backslash.
// Some programs write a backslash between folders, but here it would become part of the file name, and the app would
// not find the file.
bool IsEntryName(std::string_view name) {
    return Engine::IsSafeName(name) && name.find('\\') == name.npos;
}

} // namespace

void Archive::Close::operator()(zip* archive) const {
    zip_discard(archive);
}

Archive& Archive::At(const fs::path& path) {
    static std::mutex opening;
    static std::map<fs::path, Archive> opened;
    std::lock_guard lock(opening);
    return opened.try_emplace(path, path).first->second;
}

Archive::Handle Archive::Open(const fs::path& path, int flags) {
    int error = 0;
    if (Handle archive{zip_open(path.c_str(), flags, &error)})
        return archive;
    zip_error_t reason;
    zip_error_init_with_code(&reason, error);
    std::string text = zip_error_strerror(&reason);
    zip_error_fini(&reason);
    Fail<fs::filesystem_error>(text, path);
}

Archive::Archive(const fs::path& newPath) : path(newPath), archive(Open(path, ZIP_RDONLY)) {
    for (zip_int64_t i = 0; i < zip_get_num_entries(archive.get(), 0); ++i)
        if (auto name = zip_get_name(archive.get(), static_cast<zip_uint64_t>(i), 0); name && IsEntryName(name))
            entries.emplace(name, i);
}

void Archive::Create(const fs::path& path, const fs::path& folder) {
    auto archive = Open(path, ZIP_CREATE | ZIP_TRUNCATE);
    auto check = [&](bool isDone) {
        if (!isDone)
            Fail<fs::filesystem_error>(zip_strerror(archive.get()), path);
    };
    for (auto& entry : fs::recursive_directory_iterator(folder)) {
        auto name = entry.path().lexically_relative(folder).generic_string();
        if (!entry.is_regular_file() || !IsEntryName(name))
            continue;
        auto source = zip_source_file(archive.get(), entry.path().c_str(), 0, -1);
        check(source);
        check(zip_file_add(archive.get(), name.c_str(), source, ZIP_FL_ENC_UTF_8) >= 0);
    }
    check(zip_close(archive.get()) == 0);
    archive.release();
}

std::vector<std::string> Archive::List(std::string_view folder) const {
    std::vector<std::string> names;
    for (auto entry = entries.upper_bound(folder); entry != entries.end() && entry->first.starts_with(folder);) {
        std::string name = entry->first.substr(folder.size());
        if (auto slash = name.find('/'); slash != name.npos) {
            name.resize(slash + 1);
            // Skips the other entries of this subfolder. The entries are sorted, and "0" is the character after "/".
            entry = entries.lower_bound(std::string(folder) + name.substr(0, slash) + "0");
        } else {
            ++entry;
        }
        names.push_back(std::move(name));
    }
    return names;
}

std::optional<std::string> Archive::Read(std::string_view file) const {
    if (!Contains(file))
        return std::nullopt;
    auto number = entries.find(file)->second;
    std::lock_guard lock(reading);
    zip_stat_t status;
    std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> opened(zip_fopen_index(archive.get(), number, 0), zip_fclose);
    if (!opened || zip_stat_index(archive.get(), number, 0, &status) != 0)
        Fail(zip_strerror(archive.get()), path / file);
    std::string content(status.size, '\0');
    char beyond; // reading past the end of the file makes libzip verify the checksum
    if (zip_fread(opened.get(), content.data(), status.size) != static_cast<zip_int64_t>(status.size) ||
        zip_fread(opened.get(), &beyond, 1) != 0)
        Fail(zip_file_strerror(opened.get()), path / file);
    return content;
}

void Archive::ExtractTo(const fs::path& folder) const {
    // Limits the size of the content. Each file counts as at least `leastPerFile` bytes, so that the number of files is
    // limited, too.
    constexpr std::uint64_t mostBytes = 256 << 20, leastPerFile = 64 << 10;
    // The constructor has skipped entries with unsafe or repeated names. Refuses the archive if there were any.
    if (entries.size() != static_cast<std::size_t>(zip_get_num_entries(archive.get(), 0)))
        Fail("names that lead elsewhere or come twice", path);
    auto room = mostBytes;
    for (auto& [name, number] : entries) {
        zip_stat_t status;
        if (zip_stat_index(archive.get(), number, 0, &status) != 0)
            Fail(zip_strerror(archive.get()), path / name);
        auto needed = std::max<std::uint64_t>(status.size, leastPerFile);
        if (needed > room)
            Fail("more than a project holds", path);
        room -= needed;
    }
    for (auto& [name, number] : entries)
        if (auto content = Read(name)) {
            fs::create_directories((folder / name).parent_path());
            Engine::ReplaceFile(folder / name, *content);
        }
}

} // namespace Programming
