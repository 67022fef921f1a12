/*
 * Lists, checks, reads and copies files whose address is a URL, either on disk ("file") or inside
 * an archive ("jar"). Requests branch on the scheme: disk URLs go through `FilePath` to the
 * engine's file functions, while `FindInArchive` splits archive URLs for `Archive`. Copying builds
 * on both: `PrepareCopy` walks the listings and creates the folders, then `CopyFile` handles one
 * file at a time. Listings and `ReadFile` change the unsynchronized `counts`, so worker threads
 * have to use `Fetch`.
 */
#include "UrlUtil.h"

#include "Archive.h"
#include "engine/core/Clock.h"
#include "engine/core/Text.h"
#include "engine/services/Storage.h"
#include "foundation/logging/Log.h"

namespace Programming::UrlUtil {

namespace fs = std::filesystem;

static Logger::ILog& logger = Logger::LogManager::GetLogger("Programming.UrlUtil");

Counts counts;

namespace {

[[noreturn]] void Fail(const std::string& text, std::errc reason) {
    throw fs::filesystem_error(text, std::make_error_code(reason));
}

struct ArchivePlace {
    fs::path archive;
    std::string path; // inside the archive
};

std::optional<ArchivePlace> FindInArchive(const Url& url) {
    auto whole = url.AbsolutePath();
    auto end = whole.find('!');
    if (end == whole.npos)
        return std::nullopt;
    auto archive = whole.substr(0, end), path = whole.substr(end + 1);
    for (std::string_view begin : {"file:", "//"})
        if (archive.starts_with(begin))
            archive.remove_prefix(begin.size());
    // If nothing but slashes is left, the search returns `npos`, and the minimum turns the root of
    // the archive into an empty path.
    path.remove_prefix(std::min(path.find_first_not_of('/'), path.size()));
    // Simplifies the path, because "./a" means "a" on disk, but not in an archive.
    return ArchivePlace{Unescaped(archive), fs::path(Unescaped(path)).lexically_normal().string()};
}

// Names of subfolders have to end in "/", because `List` tells folders from files by that alone.
// If `ListFolder` returns no value, the folder counts as empty, but an unsupported scheme throws.
std::vector<std::string> NamesIn(const Url& folder) {
    if (folder.Scheme() == "file")
        return Engine::ListFolder(FilePath::FromUrl(folder).AbsoluteDiskPath()).value_or(std::vector<std::string>());
    if (folder.Scheme() != "jar")
        Fail("Unlistable url: " + folder.Text(), std::errc::not_supported);
    auto place = FindInArchive(folder);
    if (!place)
        Fail("Unlistable jar url: " + folder.Text(), std::errc::invalid_argument);
    return Archive::At(place->archive).List(place->path);
}

std::vector<Url> List(const Url& url, bool directories, bool files) {
    BumpFileListCount();
    logger.Verbose(directories && files ? "ListFilesAndDirectories: path=" : "ListFilesOrDirectories: path=",
                   url.Text());
    Url folder = url.ForceToBeDirectory();
    std::vector<Url> found;
    for (auto& name : NamesIn(folder))
        if (name.ends_with('/') ? directories : files)
            found.emplace_back(folder.Text() + Escaped(name));
    // Has to be stable to keep the order within both groups: "a.txt", "b/", "c.txt" becomes "b/",
    // "a.txt", "c.txt".
    std::ranges::stable_partition(found, &Url::IsDirectory);
    return found;
}

struct Copy {
    Url source;
    FilePath target;
};

// Creates the folders and returns the files that have to be copied into them.
std::vector<Copy> PrepareCopy(const Url& source, const FilePath& destination) {
    // The folder is created before its content is visited, so empty folders are copied too. If
    // listing a subfolder throws, no file has been copied yet, but some folders may already exist.
    fs::create_directories(destination.AbsoluteDiskPath());
    std::vector<Copy> files;
    for (auto& entry : ListFilesAndDirectories(source)) {
        auto target = destination.Combine(entry.FileName());
        if (entry.IsDirectory())
            std::ranges::move(PrepareCopy(entry, target), std::back_inserter(files));
        else
            files.push_back({entry, target});
    }
    return files;
}

void CopyFile(const Copy& copy) {
    auto& target = copy.target.AbsoluteDiskPath();
    logger.Verbose("Copying ", copy.source.AbsolutePath(), " to ", target.string(), " ...");
    std::string content;
    try {
        content = ReadFile(copy.source);
    } catch (const fs::filesystem_error&) {
        logger.LogMessage("Copying failed - no data read.", std::current_exception(), Logger::LogLevel::ERROR);
        return;
    }
    // Stands outside the `try`: an unreadable source only skips this file, but an error thrown
    // while writing ends the whole copy.
    Engine::ReplaceFile(target, content);
}

} // namespace

Url PlatformDependentPath(std::string_view basePath) {
    auto begin = Engine::ToLowerAscii(basePath.substr(0, 5));
    // Only the comparison uses lower case. The URL keeps the spelling of `basePath`.
    if (begin.starts_with("jar:") || begin == "file:")
        return Url(std::string(basePath)).ForceToBeDirectory();
    return FilePath(basePath).ToUrl(false).ForceToBeDirectory();
}

Url PlatformDependentPackagedAssetsPath() {
    auto& package = Engine::Storage::Current().package;
    return PlatformDependentPath(package ? package->Location() : "");
}

FilePath DocFolderPath() {
    return FilePath(Engine::Storage::Current().data);
}

std::string ToText(const Counts& counts) {
    return "WWW creations: " + std::to_string(counts.accWwwCount) +
           " File listings: " + std::to_string(counts.fileListCount);
}

std::vector<Url> ListFiles(const Url& folder) {
    return List(folder, false, true);
}

std::vector<Url> ListDirectories(const Url& folder) {
    return List(folder, true, false);
}

std::vector<Url> ListFilesAndDirectories(const Url& folder) {
    return List(folder, true, true);
}

bool FileExists(const Url& url) {
    if (url.Scheme() == "file")
        return FilePath::FromUrl(url).ExistsAsFile();
    auto place = url.Scheme() == "jar" ? FindInArchive(url) : std::nullopt;
    if (!place) {
        logger.Error(url.Scheme() == "jar" ? "FileExists: Bad jar-type URI: " : "FileExists: Unsupported URI scheme: ",
                     url.Text());
        return false;
    }
    try {
        return Archive::At(place->archive).Contains(place->path);
    } catch (const fs::filesystem_error&) {
        return false;
    }
}

std::string ReadFile(const Url& url) {
    if (url.Scheme() != "file")
        BumpWWWCount();
    return Fetch(url);
}

std::string Fetch(const Url& url) {
    if (url.Scheme() == "file")
        return Engine::ReadFile(FilePath::FromUrl(url).AbsoluteDiskPath());
    auto place = url.Scheme() == "jar" ? FindInArchive(url) : std::nullopt;
    // An unsupported scheme, a jar URL without "!" and a missing entry all leave `content` empty,
    // and so end in the same error.
    auto content = place ? Archive::At(place->archive).Read(place->path) : std::nullopt;
    if (!content)
        Fail("Failed to read '" + url.Text() + "': there is no such file", std::errc::no_such_file_or_directory);
    return *std::move(content);
}

void CopyDirectory(const Url& source, const FilePath& destination) {
    std::ranges::for_each(PrepareCopy(source, destination), CopyFile);
}

Engine::Routine CopyDirectoryIncrementally(Url source, FilePath destination,
                                           std::function<void(const std::string&)> progressCallback) {
    using namespace std::chrono_literals;
    auto& clock = Engine::Clock::Current();
    auto last = clock.WorkTime();
    // Lists the whole tree in one go. This time counts towards the first 2 ms, because `last` was
    // taken before it.
    auto files = PrepareCopy(source, destination);
    for (auto& copy : files) {
        // Checked between files, so a single large file can exceed the limit. With files of 0.9
        // ms, three are copied after a pause before the check sees 2.7 ms and waits again. If the
        // limit is never reached, the callback is not called.
        if (clock.WorkTime() - last >= 2ms) {
            if (progressCallback)
                progressCallback(std::string(copy.source.AbsolutePath()));
            co_await Engine::NextFrame();
            last = clock.WorkTime();
        }
        CopyFile(copy);
    }
}

int GetLastIndexOfDirectoryPath(std::string_view path) {
    // The conversion to `int` turns `npos` into -1. Only the platform's own separator counts, so
    // "/a/b.txt" gives 2 where that is "/".
    return static_cast<int>(path.rfind(static_cast<char>(fs::path::preferred_separator)));
}

std::vector<std::string> StripMetaFiles(std::vector<std::string> names) {
    // A folder name such as "a.meta/" stays, because it ends in a slash.
    std::erase_if(names, [](auto& name) { return Engine::ToLowerAscii(name).ends_with(".meta"); });
    return names;
}

} // namespace Programming::UrlUtil
