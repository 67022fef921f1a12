#pragma once

#include "engine/services/Android.h"

#include <map>
#include <mutex>

namespace Common {

// Finds files in zip archives on an Android device, such as the app's own package. The list of files in each archive is
// cached. Any thread may call this class.
class AndroidNativeUtil {
public:
    explicit AndroidNativeUtil(Engine::IAndroidRuntime& runtime)
        : util(runtime, "com.mardune.orvixandroidhelper.Util") {}

    bool FileExistsInZipFile(const std::string& zipFile, std::string_view internalPath);
    // Returns the sorted names of all files and folders directly in the given folder. Names of folders end in "/".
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
