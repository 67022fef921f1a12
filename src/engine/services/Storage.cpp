#include "Storage.h"

#include <cerrno>
#include <cstdio>
#include <sys/stat.h>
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
    try {
        auto resolved = ResolveBelow(root, path);
        return resolved ? ReadFileIfThere(*resolved) : std::nullopt;
    } catch (const fs::filesystem_error&) {
        return std::nullopt;
    }
}

std::vector<std::string> FolderPackage::List(std::string_view folder) const {
    std::vector<std::string> names;
    auto resolved = folder.empty() ? root : ResolveBelow(root, folder).value_or(fs::path());
    std::error_code error;
    for (auto& entry : fs::directory_iterator(resolved, error))
        names.push_back(entry.path().filename().string() + (entry.is_directory(error) ? "/" : ""));
    std::sort(names.begin(), names.end());
    return names;
}

const Storage& Storage::Current() {
    return current;
}

void Storage::SetCurrent(Storage storage) {
    current = std::move(storage);
}

std::optional<std::string> ReadAsset(std::string_view path) {
    auto package = current.package;
    return package ? package->Read(path) : std::nullopt;
}

std::string ReadFile(const fs::path& path) {
    if (auto content = ReadFileIfThere(path))
        return *std::move(content);
    throw fs::filesystem_error("there is no file", path, std::make_error_code(std::errc::no_such_file_or_directory));
}

std::optional<std::string> ReadFileIfThere(const fs::path& path) {
    std::unique_ptr<std::FILE, CloseFile> file(std::fopen(path.c_str(), "rb"));
    if (!file && (errno == ENOENT || errno == ENOTDIR))
        return std::nullopt;
    if (!file)
        Fail("cannot open", path);
    // The size is only a guess: what the system makes up on reading has none.
    struct stat status {};
    fstat(fileno(file.get()), &status);
    std::string content(static_cast<std::size_t>(status.st_size) + 1, '\0');
    std::size_t length = 0;
    while (auto count = std::fread(content.data() + length, 1, content.size() - length, file.get())) {
        length += count;
        if (length == content.size())
            content.resize(2 * length + 1000);
    }
    if (std::ferror(file.get()))
        Fail("cannot read", path);
    content.resize(length);
    return content;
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
