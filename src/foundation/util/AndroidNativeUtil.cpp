#include "AndroidNativeUtil.h"

#include "Json.h"
#include "PrefixSearch.h"
#include "foundation/logging/Log.h"

namespace Common {

static Logger::ILog& logger = Logger::LogManager::GetLogger("Common.AndroidNativeUtil");

namespace {

struct FileList {
    std::vector<std::string> files;

    void Members(JsonMembers& json) { json.Required("files", files); }
};

std::string_view WithoutLeadingSlashes(std::string_view path) {
    return path.substr(std::min(path.find_first_not_of('/'), path.size()));
}

} // namespace

bool AndroidNativeUtil::FileExistsInZipFile(const std::string& zipFile, std::string_view internalPath) {
    return std::ranges::binary_search(GetZipEntries(zipFile), WithoutLeadingSlashes(internalPath));
}

std::vector<std::string> AndroidNativeUtil::ListFilesInZipFile(const std::string& zipFile,
                                                               std::string_view internalPath) {
    std::string folder(WithoutLeadingSlashes(internalPath));
    if (!folder.ends_with('/'))
        folder += '/';
    std::vector<std::string> children;
    for (std::string_view entry : PrefixRange(folder, GetZipEntries(zipFile), false)) {
        entry.remove_prefix(folder.size());
        auto child = entry.substr(0, entry.find('/') + 1);
        if (child.empty())
            child = entry;
        if (children.empty() || children.back() != child)
            children.emplace_back(child);
    }
    return children;
}

const AndroidNativeUtil::Entries& AndroidNativeUtil::GetZipEntries(const std::string& zipFile) {
    std::lock_guard lock(cacheLock);
    if (auto known = fileListCache.find(zipFile); known != fileListCache.end()) {
        logger.Debug("Cache hit: ", zipFile, " => count=", known->second.size());
        return known->second;
    }
    auto entries = ReadZipEntries(zipFile);
    std::ranges::sort(entries);
    logger.Debug("Listed files in zip archive: ", zipFile, " => count=", entries.size());
    return fileListCache.emplace(zipFile, std::move(entries)).first->second;
}

AndroidNativeUtil::Entries AndroidNativeUtil::ReadZipEntries(const std::string& zipFile) const {
    logger.Debug("Listing files in zip archive: ", zipFile);
    auto answer = ListAllFilesInZip(zipFile);
    if (answer.empty()) {
        logger.Error("Got empty response from ListAllFilesInZip");
        return {};
    }
    try {
        return DeserializeJson<FileList>(answer).files;
    } catch (const JsonException&) {
        logger.LogMessage("Failed to parse result from ListAllFilesInZip as JSON: " + answer, std::current_exception(),
                          Logger::LogLevel::ERROR);
        return {};
    }
}

std::string AndroidNativeUtil::ListAllFilesInZip(const std::string& zipFile) const {
    constexpr std::string_view method = "listAllFilesInZip";
    try {
        return util.Call<std::string>(method, zipFile);
    } catch (const std::exception&) {
        logger.LogMessage("Failed to invoke native Android method with methoName: " + std::string(method),
                          std::current_exception(), Logger::LogLevel::ERROR);
        return {};
    }
}

} // namespace Common
