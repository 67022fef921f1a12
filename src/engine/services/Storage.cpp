#include "Storage.h"

#include <cerrno>
#include <cstdio>
#include <fstream>
#include <sstream>
#include <unistd.h>

namespace Engine {

namespace fs = std::filesystem;

namespace {
Storage current;

struct CloseFile {
    void operator()(std::FILE* file) const { std::fclose(file); }
};

[[noreturn]] void Fail(const char* what, const fs::path& path) {
    throw fs::filesystem_error(what, path, std::error_code(errno, std::generic_category()));
}

void Write(const fs::path& path, std::string_view content) {
    std::unique_ptr<std::FILE, CloseFile> file(std::fopen(path.c_str(), "wb"));
    if (!file)
        Fail("cannot create", path);
    if (std::fwrite(content.data(), 1, content.size(), file.get()) != content.size() || std::fflush(file.get()) != 0 ||
        fsync(fileno(file.get())) != 0)
        Fail("cannot write", path);
}
} // namespace

std::optional<std::string> FolderPackage::Read(std::string_view path) const {
    auto resolved = ResolveBelow(root, path);
    return resolved ? ReadFile(*resolved) : std::nullopt;
}

std::vector<std::string> FolderPackage::List(std::string_view folder) const {
    std::vector<std::string> names;
    auto resolved = folder.empty() ? root : ResolveBelow(root, folder).value_or(fs::path());
    std::error_code error;
    for (auto& entry : fs::directory_iterator(resolved, error))
        names.push_back(entry.path().filename().string());
    std::sort(names.begin(), names.end());
    return names;
}

const Storage& Storage::Current() {
    return current;
}

void Storage::SetCurrent(Storage storage) {
    current = std::move(storage);
}

std::optional<std::string> ReadFile(const fs::path& path) {
    std::error_code error;
    if (!fs::is_regular_file(path, error))
        return std::nullopt;
    std::ifstream file(path, std::ios::binary);
    std::ostringstream content;
    content << file.rdbuf();
    if (!file)
        return std::nullopt;
    return std::move(content).str();
}

void ReplaceFile(const fs::path& path, std::string_view content) {
    // The app may have been started twice.
    fs::path beside = path;
    beside += "." + std::to_string(getpid()) + ".new";
    try {
        Write(beside, content);
        fs::rename(beside, path);
    } catch (...) {
        // On a full disk its space is needed.
        std::error_code ignored;
        fs::remove(beside, ignored);
        throw;
    }
}

std::optional<fs::path> ResolveBelow(const fs::path& root, std::string_view name) {
    if (name.empty() || name.find_first_of(std::string_view("\\:\0", 3)) != std::string_view::npos)
        return std::nullopt;
    fs::path relative(name);
    if (relative.is_absolute())
        return std::nullopt;
    for (auto& part : relative)
        if (part == "..")
            return std::nullopt;
    return root / relative;
}

} // namespace Engine
