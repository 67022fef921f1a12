#include "Archive.h"

#include "engine/services/Storage.h"

#include <zip.h>

namespace Programming {

namespace fs = std::filesystem;

namespace {

[[noreturn]] void Fail(const std::string& what, const fs::path& path) {
    throw fs::filesystem_error(what, path, std::make_error_code(std::errc::io_error));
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

Archive::Archive(const fs::path& newPath) : path(newPath) {
    int error = 0;
    archive.reset(zip_open(path.c_str(), ZIP_RDONLY, &error));
    if (!archive) {
        zip_error_t reason;
        zip_error_init_with_code(&reason, error);
        std::string text = zip_error_strerror(&reason);
        zip_error_fini(&reason);
        Fail(text, path);
    }
    for (zip_int64_t i = 0; i < zip_get_num_entries(archive.get(), 0); ++i)
        if (auto name = zip_get_name(archive.get(), static_cast<zip_uint64_t>(i), 0); name && Engine::IsSafeName(name))
            entries.emplace(name, i);
}

std::vector<std::string> Archive::List(std::string_view folder) const {
    std::vector<std::string> names;
    for (auto entry = entries.upper_bound(folder); entry != entries.end() && entry->first.starts_with(folder);) {
        std::string name = entry->first.substr(folder.size());
        if (auto slash = name.find('/'); slash != name.npos) {
            name.resize(slash + 1);
            // Past everything in this folder: "0" follows "/".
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
    char beyond; // the checksum is compared at the end
    if (zip_fread(opened.get(), content.data(), status.size) != static_cast<zip_int64_t>(status.size) ||
        zip_fread(opened.get(), &beyond, 1) != 0)
        Fail(zip_file_strerror(opened.get()), path / file);
    return content;
}

} // namespace Programming
