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

// The packaged content and the user's files, by URL. A failure to list or read is a
// `std::filesystem::filesystem_error`.
namespace Programming::UrlUtil {

// What of the packaged content is the block programs' own.
inline constexpr std::string_view PackagedContentPrefix = "QBE/";

// The folder at a path, or at a URL that begins with "file:" or "jar:".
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

// Sorted by name, folders first. A folder that is not there has nothing in it.
std::vector<Url> ListFiles(const Url& folder);
std::vector<Url> ListDirectories(const Url& folder);
std::vector<Url> ListFilesAndDirectories(const Url& folder);

bool FileExists(const Url& url);
std::string ReadFile(const Url& url);
// Reads a file without counting it, on any thread.
std::string Fetch(const Url& url);

// The texts by key; none for a file that cannot be read, and then there is an error for its key.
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

// What the reader makes of the first file that exists: it gets the key, the URL and the content. When there is none, or
// that one cannot be read, the result is empty.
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

// Copies everything in the folder. A file that cannot be read is reported and left out.
void CopyDirectory(const Url& source, const FilePath& destination);
// The same over as many frames as it takes. The callback hears what is copied next, once a frame.
Engine::Routine CopyDirectoryIncrementally(Url source, FilePath destination,
                                           std::function<void(const std::string&)> progressCallback);

// Where the last separator of folders stands in the path, or -1.
int GetLastIndexOfDirectoryPath(std::string_view path);
// The names without those that end in ".meta", whatever the case of its letters.
std::vector<std::string> StripMetaFiles(std::vector<std::string> names);

} // namespace Programming::UrlUtil
