#include "Storage.h"

#include "FileBatch.h"

#include <array>
#include <cerrno>
#include <charconv>
#include <csignal>
#include <cstdio>
#include <dirent.h>
#include <future>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace Engine {

namespace fs = std::filesystem;

namespace {
Storage current;

struct Close {
    void operator()(std::FILE* file) const { std::fclose(file); }
    void operator()(DIR* folder) const { closedir(folder); }
};

[[noreturn]] void Fail(const char* what, const fs::path& path) {
    throw fs::filesystem_error(what, path, std::error_code(errno, std::generic_category()));
}

enum class Wait { No, Yes };

void Write(const fs::path& path, std::string_view content, Wait wait) {
    std::unique_ptr<std::FILE, Close> file(std::fopen(path.c_str(), "wb"));
    if (!file)
        Fail("cannot create", path);
    if (std::fwrite(content.data(), 1, content.size(), file.get()) != content.size() || std::fflush(file.get()) != 0 ||
        (wait == Wait::Yes && fsync(fileno(file.get())) != 0))
        Fail("cannot write", path);
}

// Returns the process that writes this temporary file, from its name: `<file>.<process ID>.new`. Null for other files.
std::optional<pid_t> WriterOf(std::string_view name) {
    constexpr std::string_view ending = ".new";
    if (!name.ends_with(ending))
        return std::nullopt;
    name.remove_suffix(ending.size());
    auto number = name.substr(name.rfind('.') + 1);
    pid_t writer = 0;
    auto [end, error] = std::from_chars(number.data(), number.data() + number.size(), writer);
    bool found = error == std::errc() && end == number.data() + number.size() && number.size() < name.size();
    return found ? std::optional(writer) : std::nullopt;
}

void RemoveLeftovers(const fs::path& path) {
    auto folder = path.parent_path(), file = path.filename();
    // Uses `readdir` because this runs for each save. `std::filesystem` would create a path for every file in the
    // folder, which is slow.
    std::unique_ptr<DIR, Close> entries(opendir(folder.c_str()));
    while (auto entry = entries ? readdir(entries.get()) : nullptr) {
        std::string_view other = entry->d_name;
        auto writer = other.starts_with(file.native()) ? WriterOf(other.substr(file.native().size())) : std::nullopt;
        std::error_code ignored;
        if (writer && kill(*writer, 0) != 0 && errno == ESRCH)
            fs::remove(folder / other, ignored);
    }
}

bool Holds(const fs::path& path, std::string_view content) {
    try {
        return ReadFileIfThere(path) == content;
    } catch (const fs::filesystem_error&) {
        return false;
    }
}
void Replace(const fs::path& path, std::string_view content, Wait wait) {
    RemoveLeftovers(path);
    if (Holds(path, content))
        return;
    // Adds the process ID to the name, so that the app can run twice without using the same temporary file.
    fs::path beside = path;
    beside += "." + std::to_string(getpid()) + ".new";
    try {
        Write(beside, content, wait);
        fs::rename(beside, path);
    } catch (...) {
        // The disk may be full, so the incomplete file must not stay.
        std::error_code ignored;
        fs::remove(beside, ignored);
        throw;
    }
}

// Runs the action for all elements in parallel, because the disk can finish simultaneous requests together.
void AtOnce(const auto& all, const auto& action) {
    std::vector<std::future<void>> waits;
    for (auto& one : all)
        waits.push_back(std::async(std::launch::async, [&] { action(one); }));
    for (auto& wait : waits)
        wait.get();
}

void Settle(const fs::path& path) {
    std::unique_ptr<std::FILE, Close> file(std::fopen(path.c_str(), "rb+"));
    bool isGone = !file && errno == ENOENT;
    if (!isGone && (!file || fsync(fileno(file.get())) != 0))
        Fail("cannot write", path);
}
} // namespace

std::optional<std::string> FolderPackage::Read(std::string_view path) const {
    try {
        return IsSafeName(path) ? ReadFileIfThere(root / path) : std::nullopt;
    } catch (const fs::filesystem_error&) {
        return std::nullopt;
    }
}

std::vector<std::string> FolderPackage::List(std::string_view folder) const {
    if (!IsSafeName(folder))
        return {};
    return ListFolder(root / folder).value_or(std::vector<std::string>());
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
    std::unique_ptr<std::FILE, Close> file(std::fopen(path.c_str(), "rb"));
    if (!file && (errno == ENOENT || errno == ENOTDIR))
        return std::nullopt;
    if (!file)
        Fail("cannot open", path);
    // The size only helps to reserve memory. It may be wrong: files in /proc, for example, report 0.
    struct stat status {};
    fstat(fileno(file.get()), &status);
    std::string content;
    content.reserve(static_cast<std::size_t>(status.st_size));
    // Reads the file in parts and appends them. Resizing the string to the full length first would be slower, because
    // `resize` fills the string with zeros.
    std::array<char, 1 << 16> part;
    while (auto count = std::fread(part.data(), 1, part.size(), file.get()))
        content.append(part.data(), count);
    if (std::ferror(file.get()))
        Fail("cannot read", path);
    return content;
}

void ReplaceFile(const fs::path& path, std::string_view content) {
    Replace(path, content, Wait::Yes);
}

void FileBatch::Write(const fs::path& path, std::string_view content) {
    Replace(path, content, Wait::No);
    unsafe.push_back(path);
}

void FileBatch::WaitForDisk() {
    AtOnce(std::exchange(unsafe, {}), Settle);
}

void ReplaceFiles(const std::map<fs::path, std::string>& files) {
    AtOnce(files, [](auto& file) { ReplaceFile(file.first, file.second); });
}

std::optional<std::vector<std::string>> ListFolder(const fs::path& folder) {
    if (!fs::is_directory(folder))
        return std::nullopt;
    std::vector<std::string> names;
    for (auto& entry : fs::directory_iterator(folder)) {
        std::error_code ignored;
        auto name = entry.path().filename().string();
        if (!WriterOf(name))
            names.push_back(name + (entry.is_directory(ignored) ? "/" : ""));
    }
    std::sort(names.begin(), names.end());
    return names;
}

bool IsSafeName(std::string_view name) {
    return !fs::path(name).has_root_path() && name.find("..") == name.npos && name.find('\0') == name.npos;
}

} // namespace Engine
