/*
 * Reads and lists files below one folder on disk. Every public method first sends its name through
 * `PathOf`, which refuses unsafe names, and only then touches the disk. The methods differ in how
 * they report failure: the checks return false, `LoadText` logs a warning and returns nullopt, and
 * `LoadBinaryData` lets exceptions through.
 */
#include "DiskFolder.h"

#include "engine/services/Storage.h"
#include "foundation/logging/Log.h"

namespace Programming {

namespace fs = std::filesystem;

static Logger::ILog& logger = Logger::LogManager::GetLogger("Programming.ProjectFolder");

namespace {

std::optional<std::vector<std::string>> List(const fs::path& folder, std::string_view path, bool directories) {
    auto names = Engine::ListFolder(folder);
    if (!names)
        return std::nullopt;
    std::vector<std::string> found;
    // Subtracting `directories` removes one character, the final "/", from folders and nothing
    // from files. In the subfolder "Art", "Icons/" becomes "Art/Icons", which can be passed to the
    // other methods as it is.
    for (std::string_view name : *names)
        if (name.ends_with('/') == directories && Engine::IsSafeName(name))
            found.push_back((fs::path(path) / name.substr(0, name.size() - directories)).string());
    return found;
}

} // namespace

template <class Interface>
fs::path DiskFolder<Interface>::PathOf(std::string_view name) const {
    if (!Engine::IsSafeName(name))
        RefuseName(name);
    return folderPath / name;
}

template <class Interface>
bool DiskFolder<Interface>::FileExists(std::string_view name) const {
    // With an error code, problems such as denied access count as "not there" instead of throwing.
    // An unsafe name still throws.
    std::error_code ignored;
    return fs::is_regular_file(PathOf(name), ignored);
}

template <class Interface>
bool DiskFolder<Interface>::DirectoryExists(std::string_view name) const {
    std::error_code ignored;
    return fs::is_directory(PathOf(name), ignored);
}

template <class Interface>
std::optional<std::string> DiskFolder<Interface>::LoadText(std::string_view name, Required required) const {
    // Stays outside the `try` block, so that an unsafe name reaches the caller instead of being
    // logged as an unreadable file.
    auto path = PathOf(name);
    try {
        return required == Required::Yes ? Engine::ReadFile(path) : Engine::ReadFileIfThere(path);
    } catch (const fs::filesystem_error& error) {
        logger.Warn("Could not read file at ", path.string(), ": ", error.what());
        return std::nullopt;
    }
}

template <class Interface>
std::optional<std::string> DiskFolder<Interface>::LoadBinaryData(std::string_view name, Required required) const {
    if (required == Required::Yes && !FileExists(name))
        throw fs::filesystem_error("Trying to load required file that doesn't exist.", fs::path(name),
                                   std::make_error_code(std::errc::no_such_file_or_directory));
    return Engine::ReadFile(PathOf(name));
}

template <class Interface>
std::optional<std::vector<std::string>> DiskFolder<Interface>::GetSubdirectories(std::string_view path) const {
    return List(PathOf(path), path, true);
}

template <class Interface>
std::optional<std::vector<std::string>> DiskFolder<Interface>::GetFilesInDirectory(std::string_view path) const {
    return List(PathOf(path), path, false);
}

// The method bodies are only visible here, so each interface used with `DiskFolder` needs a line
// here and a matching `extern` line in the header. Otherwise, linking fails.
template class DiskFolder<IProjectFolder>;
template class DiskFolder<ICompositeBlockFolder>;

} // namespace Programming
