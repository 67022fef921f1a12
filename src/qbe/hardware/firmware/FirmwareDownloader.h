#pragma once

#include "engine/scene/Component.h"
#include "foundation/managers/IManager.h"

#include <cstdint>
#include <functional>
#include <vector>

namespace Programming {

// Downloads firmware images for developers, one at a time.
class FirmwareDownloader final : public Engine::Component, public Common::IManager {
public:
    using OnComplete = std::function<void(std::vector<std::uint8_t>)>;

    static Engine::Ref<FirmwareDownloader> Instance;

    void Initialize(const Common::ManagerBundle*) override { Instance = this; }

    // Downloads an image and passes it to the callback. If the download fails, sends a `GenericError` message to the
    // app instead. Does nothing if another download is running.
    void DownloadFirmware(const std::string& url, OnComplete onFirmwareDownloadComplete);

private:
    bool isDownloading = false;
};

} // namespace Programming
