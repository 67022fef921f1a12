#pragma once

#include "engine/scene/Component.h"
#include "foundation/managers/IManager.h"

#include <cstdint>
#include <functional>
#include <vector>

namespace Programming {

// Brings one firmware image at a time from the network, for developers.
class FirmwareDownloader final : public Engine::Component, public Common::IManager {
public:
    using OnComplete = std::function<void(std::vector<std::uint8_t>)>;

    static Engine::Ref<FirmwareDownloader> Instance;

    void Initialize(const Common::ManagerBundle*) override { Instance = this; }

    // Nothing comes of a request while another one is under way, or of one that fails; the app is told why.
    void DownloadFirmware(const std::string& url, OnComplete onFirmwareDownloadComplete);

private:
    bool isDownloading = false;
};

} // namespace Programming
