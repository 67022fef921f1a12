#pragma once

#include "FirmwareDownloader.h"
#include "devicesdk/IVoxaDevice.h"
#include "qbe/files/Url.h"

#include <optional>

namespace Programming {

// One image, packaged or downloaded.
class DeviceFirmware {
public:
    DeviceFirmware(Url newFileUrl, Voxa::VoxaRevision newRevision,
                   std::optional<std::vector<std::uint8_t>> newImage = {})
        : fileUrl(std::move(newFileUrl)), revision(std::move(newRevision)), image(std::move(newImage)) {}

    const Voxa::VoxaRevision& FirmwareVersion() const { return revision; }
    // A packaged one is read each time.
    std::vector<std::uint8_t> FirmwareImage() const;

private:
    Url fileUrl;
    Voxa::VoxaRevision revision;
    std::optional<std::vector<std::uint8_t>> image;
};

// What there is for a hub.
struct DeviceFirmwareInfo {
    std::shared_ptr<Voxa::IVoxaDevice> Device;
    std::optional<DeviceFirmware> MostRecentFirmware{};
    bool IsFirmwareUpdateAvailable = false;

    std::string FirmwareUpdateAvailableMessage() const;
};

// The firmware that the block programs know of, the oldest first.
class DeviceFirmwareManager final : public Engine::Trackable, public Common::IManager {
public:
    static Engine::Ref<DeviceFirmwareManager> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override {
        return Common::DependsOn<FirmwareDownloader>();
    }

    DeviceFirmwareInfo RetrieveDeviceFirmwareInfo(Voxa::IVoxaDevice& device) const;
    // Of the catalogue, if it has that revision, at once.
    void DownloadFirmwareFromUrl(const std::string& firmwareUrl, const std::string& firmwareRevision,
                                 FirmwareDownloader::OnComplete onFirmwareDownloadComplete);

    std::vector<std::string> AvailableFirmwareRevisions() const;
    // By the revision's text. None for one that is not there.
    std::optional<std::vector<std::uint8_t>> GetFirmwareFromRevision(std::string_view revision) const;

private:
    void Add(DeviceFirmware firmware);

    std::vector<DeviceFirmware> availableFirmwares;
    Engine::Ref<FirmwareDownloader> downloader;
};

} // namespace Programming
