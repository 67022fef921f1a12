#pragma once

#include "FirmwareDownloader.h"
#include "devicesdk/IVoxaDevice.h"
#include "qbe/files/Url.h"

#include <optional>

namespace Programming {

// A firmware image from the app package or from a download.
class DeviceFirmware {
public:
    DeviceFirmware(Url newFileUrl, Voxa::VoxaRevision newRevision,
                   std::optional<std::vector<std::uint8_t>> newImage = {})
        : fileUrl(std::move(newFileUrl)), revision(std::move(newRevision)), image(std::move(newImage)) {}

    const Voxa::VoxaRevision& FirmwareVersion() const { return revision; }
    // Returns the content of the image. For an image from the app package, each call reads the file again.
    std::vector<std::uint8_t> FirmwareImage() const;

private:
    Url fileUrl;
    Voxa::VoxaRevision revision;
    std::optional<std::vector<std::uint8_t>> image;
};

// The newest available firmware image, compared with the firmware on a hub. Images do not state their type of hub, so
// this one may be for another type.
struct DeviceFirmwareInfo {
    std::shared_ptr<Voxa::IVoxaDevice> Device;
    std::optional<DeviceFirmware> MostRecentFirmware{};
    bool IsFirmwareUpdateAvailable = false;

    std::string FirmwareUpdateAvailableMessage() const;
};

// All available firmware images, the oldest first. Only the developer tools use this class.
class DeviceFirmwareManager final : public Engine::Trackable, public Common::IManager {
public:
    static Engine::Ref<DeviceFirmwareManager> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override {
        return Common::DependsOn<FirmwareDownloader>();
    }

    DeviceFirmwareInfo RetrieveDeviceFirmwareInfo(Voxa::IVoxaDevice& device) const;
    // Downloads an image and passes it to the callback. If an image with this revision is already available, passes
    // that image to the callback immediately.
    void DownloadFirmwareFromUrl(const std::string& firmwareUrl, const std::string& firmwareRevision,
                                 FirmwareDownloader::OnComplete onFirmwareDownloadComplete);

    std::vector<std::string> AvailableFirmwareRevisions() const;
    // Finds an image by its revision, for example "1.1.00.0001".
    std::optional<std::vector<std::uint8_t>> GetFirmwareFromRevision(std::string_view revision) const;

private:
    void Add(DeviceFirmware firmware);

    std::vector<DeviceFirmware> availableFirmwares;
    Engine::Ref<FirmwareDownloader> downloader;
};

} // namespace Programming
