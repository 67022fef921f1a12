/*
 * Makes sure that the main expansion file is present and readable. Download starts a routine on a
 * persistent object, which fetches a missing file and polls until it has a path. The outcome is
 * left in the static members IsLoaded and Error, which callers have to check.
 */
#include "OBBDownloadManager.h"

#include "foundation/logging/Log.h"
#include "foundation/util/PersistentHost.h"

#include <fstream>

namespace Ble {

static Logger::ILog& log = Logger::LogManager::GetLogger("Ble.OBBDownloadManager");

Engine::Ref<OBBDownloadManager> OBBDownloadManager::instance;

void OBBDownloadManager::Download() {
    auto& host = Common::PersistentHost(instance, "OBB Downloader");
    // An attempt that is running or has succeeded blocks a new one. A failed attempt has set Error
    // and does not.
    if (wasStarted && Error.empty()) {
        log.Warn("An OBB Downloader already exists. Please dispose of this first.");
        return;
    }
    wasStarted = true;
    IsLoaded = false;
    Error.clear();
    host.StopAllRoutines();
    host.StartRoutine(Fetch());
}

void OBBDownloadManager::Dispose() {
    wasStarted = IsLoaded; // if the download is incomplete, `Download` may start it again
    if (instance)
        instance->GetObject().Destroy();
}

Engine::Routine OBBDownloadManager::Fetch() {
    // This copy keeps the object alive while the routine waits, even if Current is replaced.
    auto files = IExpansionFiles::Current;
    if (!files) {
        Error = "No native OBB downloader object available. Cancelling OBB download.";
        log.Error(Error);
        co_return;
    }
    auto folder = files->ExpansionFolder();
    log.Info("Expansion path: ", folder.value_or(""));
    if (!folder) {
        Error = "Missing external storage";
        co_return;
    }
    auto path = files->MainFile();
    log.Info("Main path: ", path.value_or(""));
    if (!path) {
        log.Info("Fetching OBB from Google Play Store");
        files->Fetch();
        while (!(path = files->MainFile()))
            co_await Engine::Seconds(0.5);
        log.Info("OBB has been downloaded");
    }
    // The file may have several gigabytes, so this only checks that it can be read.
    log.Info("OBB is located at path: file://", *path);
    // Peeking reads one byte at most. A file that cannot be opened and an empty file both give the
    // end-of-file value.
    if (std::ifstream(*path, std::ios::binary).peek() == std::ifstream::traits_type::eof()) {
        Error = "The file \"" + *path + "\" cannot be read";
        log.Error("Error: ", Error);
        co_return;
    }
    // Must be set before Dispose, which copies it to wasStarted. In the other order, a later
    // Download would start again.
    IsLoaded = true;
    Dispose();
}

} // namespace Ble
