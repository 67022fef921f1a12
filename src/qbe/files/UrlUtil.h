#pragma once

#include "Url.h"
#include "engine/core/Routine.h"

#include <algorithm>
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <type_traits>
#include <vector>

// Lists, reads and copies the packaged content and the user's files by URL. Unless a function says otherwise, errors
// while listing or reading are thrown as `std::filesystem::filesystem_error`.
namespace Programming::UrlUtil {

// The folder in the packaged content that belongs to the block programs.
inline constexpr std::string_view PackagedContentPrefix = "QBE/";

// Returns the URL of a folder. `basePath` is a path, or a URL that begins with "file:" or "jar:".
Url PlatformDependentPath(std::string_view basePath);
Url PlatformDependentPackagedAssetsPath();
FilePath DocFolderPath();
inline Url DocFolderUrl() {
    return DocFolderPath().ToUrl(true);
}

struct Counts {
    std::int64_t accWwwCount = 0, fileListCount = 0;
};
extern Counts counts;
std::string ToText(const Counts& counts);
inline void BumpWWWCount() {
    ++counts.accWwwCount;
}
inline void BumpFileListCount() {
    ++counts.fileListCount;
}

// Return what the folder contains, sorted by name, with subfolders first. Return an empty list if the folder does not
// exist.
std::vector<Url> ListFiles(const Url& folder);
std::vector<Url> ListDirectories(const Url& folder);
std::vector<Url> ListFilesAndDirectories(const Url& folder);

// Returns whether the file exists. For a file in an archive that cannot be read, returns false.
bool FileExists(const Url& url);
std::string ReadFile(const Url& url);
// Like `ReadFile`, but does not change the global `counts`. Therefore, any thread can call this function.
std::string Fetch(const Url& url);

// Returns the text of each file under the file's key. If a file cannot be read, its text is null, and `errors` contains
// the reason under the same key.
template <class Key>
std::map<Key, std::optional<std::string>> ReadTextFiles(const std::map<Key, Url>& files,
                                                        std::map<Key, std::string>& errors) {
    std::map<Key, std::optional<std::string>> texts;
    for (auto& [key, url] : files) {
        BumpWWWCount();
        try {
            texts[key] = Fetch(url);
        } catch (const std::filesystem::filesystem_error& error) {
            texts[key] = std::nullopt;
            errors[key] = error.what();
        }
    }
    return texts;
}

// Reads the first file that exists, and passes its key, URL and content to `reader`. Returns the result of `reader`, or
// an empty value if no file exists or the first existing file cannot be read.
template <class Key, class Reader>
auto ReadAnyOfTheseFiles(const std::vector<std::pair<Key, Url>>& files, Reader reader)
    -> std::invoke_result_t<Reader, const Key&, const Url&, std::string> {
    auto found = std::ranges::find_if(files, [](auto& file) { return FileExists(file.second); });
    if (found == files.end())
        return {};
    BumpWWWCount();
    std::string content;
    try {
        content = Fetch(found->second);
    } catch (const std::filesystem::filesystem_error&) {
        return {};
    }
    return reader(found->first, found->second, std::move(content));
}

// Copies everything in the folder. A file that cannot be read is logged and left out.
void CopyDirectory(const Url& source, const FilePath& destination);
// Like `CopyDirectory`, but spreads the work over several frames. Once per frame, the callback gets the path of the
// file that is copied next.
Engine::Routine CopyDirectoryIncrementally(Url source, FilePath destination,
                                           std::function<void(const std::string&)> progressCallback);

// Returns the index of the last path separator, or -1.
int GetLastIndexOfDirectoryPath(std::string_view path);
// Removes all names that end in ".meta". Ignores upper and lower case.
std::vector<std::string> StripMetaFiles(std::vector<std::string> names);

} // namespace Programming::UrlUtil
