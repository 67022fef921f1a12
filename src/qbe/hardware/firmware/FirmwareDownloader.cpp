#include "FirmwareDownloader.h"

#include "engine/services/Web.h"
#include "foundation/logging/Log.h"
#include "qbe/files/UrlUtil.h"
#include "qbe/persistence/ProjectLinks.h"

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.FirmwareDownloader");

Engine::Ref<FirmwareDownloader> FirmwareDownloader::Instance;

void FirmwareDownloader::DownloadFirmware(const std::string& url, OnComplete onFirmwareDownloadComplete) {
    if (isDownloading) {
        log.Debug("Already downloading firmware.");
        return;
    }
    isDownloading = true;
    log.Info("Starting to download firmware from ", url);
    UrlUtil::BumpWWWCount();
    Engine::Web::Current().Get(url, [=, self = Engine::Ref(this)](Engine::Web::Answer answer) {
        if (!self)
            return;
        self->isDownloading = false;
        if (!answer.error.empty()) {
            auto message = "Failed to download firmware: " + answer.error;
            log.Error(message);
            ProjectLinks::Current().SendMessageToClient(MessageType::GenericError, message);
            return;
        }
        log.Info("Firmware download completed from ", url);
        if (onFirmwareDownloadComplete)
            onFirmwareDownloadComplete(std::move(answer.content));
    });
}

} // namespace Programming
