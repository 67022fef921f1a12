#pragma once

#include "engine/services/Android.h"

#include <map>
#include <mutex>

namespace Common {

// Finds files inside archives on an Android device, above all those that the app's own package brings along. Each
// archive is listed once. Any thread may ask.
class AndroidNativeUtil {
public:
    explicit AndroidNativeUtil(Engine::IAndroidRuntime& runtime)
        : util(runtime, "com.mardune.orvixandroidhelper.Util") {}

    bool FileExistsInZipFile(const std::string& zipFile, std::string_view internalPath);
    // The names of what lies directly in the folder, sorted; those of folders end in "/".
    std::vector<std::string> ListFilesInZipFile(const std::string& zipFile, std::string_view internalPath);

private:
    using Entries = std::vector<std::string>; // sorted paths

    const Entries& GetZipEntries(const std::string& zipFile);
    Entries ReadZipEntries(const std::string& zipFile) const;
    std::string ListAllFilesInZip(const std::string& zipFile) const;

    Engine::AndroidSingleton util;
    std::mutex cacheLock;
    std::map<std::string, Entries> fileListCache;
};

} // namespace Common
