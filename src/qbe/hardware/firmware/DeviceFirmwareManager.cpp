#include "DeviceFirmwareManager.h"

#include "foundation/logging/Log.h"
#include "qbe/files/UrlUtil.h"
#include "qbe/hardware/DeviceConnection.h"

#include <regex>

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.Internal.DeviceFirmwareManager");

Engine::Ref<DeviceFirmwareManager> DeviceFirmwareManager::Instance;

std::vector<std::uint8_t> DeviceFirmware::FirmwareImage() const {
    if (image)
        return *image;
    auto content = UrlUtil::ReadFile(fileUrl);
    return {content.begin(), content.end()};
}

std::string DeviceFirmwareInfo::FirmwareUpdateAvailableMessage() const {
    return MostRecentFirmware ? "There is a new firmware " + ToText(MostRecentFirmware->FirmwareVersion()) +
                                    "available, do you want to update?"
                              : "";
}

void DeviceFirmwareManager::Initialize(const Common::ManagerBundle* managers) {
    static const std::regex firmwareFileNamePattern(R"(\d{1,4}_\d{1,4}_\d{1,4}_\d{1,4}$)");
    downloader = managers->GetManager<FirmwareDownloader>();
    auto folder = UrlUtil::PlatformDependentPackagedAssetsPath().Combine("QBE/Firmware/");
    for (auto& file : UrlUtil::ListFiles(folder)) {
        auto name = file.FileName();
        std::smatch match;
        if (!std::regex_search(name, match, firmwareFileNamePattern)) {
            log.Warn("Not a firmware file: ", name);
            continue;
        }
        log.Debug("Firmware file: ", name);
        auto revision = match.str();
        std::ranges::replace(revision, '_', '.');
        Add({file, Voxa::VoxaRevision(revision)});
    }
    Instance = this;
}

void DeviceFirmwareManager::Add(DeviceFirmware firmware) {
    auto isOlder = [](const Voxa::VoxaRevision& revision, const DeviceFirmware& other) {
        return revision.CompareTo(other.FirmwareVersion()) < 0;
    };
    auto place =
        std::upper_bound(availableFirmwares.begin(), availableFirmwares.end(), firmware.FirmwareVersion(), isOlder);
    availableFirmwares.insert(place, std::move(firmware));
}

DeviceFirmwareInfo DeviceFirmwareManager::RetrieveDeviceFirmwareInfo(Voxa::IVoxaDevice& device) const {
    DeviceFirmwareInfo info{.Device = device.Self()};
    if (availableFirmwares.empty())
        return info;
    if (!DeviceConnection::Current().IsDeviceAllowed(Voxa::DeviceType::Hub64)) {
        log.Debug("DeviceFirmwareManager only supports Zundra hubs");
        return info;
    }
    info.MostRecentFirmware = availableFirmwares.back();
    auto &newest = info.MostRecentFirmware->FirmwareVersion(), &present = device.DeviceInfo().FirmwareRevision;
    log.Debug("RetrieveDeviceFirmwareInfo: ", newest);
    info.IsFirmwareUpdateAvailable =
        !present.IsEmptyRevision() && newest.Compare(Voxa::VoxaRevisionLevel::BuildNumber, present) > 0;
    log.Debug("IsFirmwareUpdateAvailable: ", info.IsFirmwareUpdateAvailable ? "True" : "False",
              " Bootloader: ", device.IsBootLoader() ? "True" : "False");
    if (info.IsFirmwareUpdateAvailable)
        log.Info("Current device has firmware version: ", present, ", new firmware available with version", newest);
    return info;
}

void DeviceFirmwareManager::DownloadFirmwareFromUrl(const std::string& firmwareUrl, const std::string& firmwareRevision,
                                                    FirmwareDownloader::OnComplete onFirmwareDownloadComplete) {
    if (auto known = GetFirmwareFromRevision(firmwareRevision)) {
        log.Debug("Found existing firmware with revision ", firmwareRevision);
        onFirmwareDownloadComplete(std::move(*known));
        return;
    }
    downloader->DownloadFirmware(firmwareUrl, [=, self = Engine::Ref(this)](std::vector<std::uint8_t> image) {
        if (self)
            self->Add({Url(firmwareUrl), Voxa::VoxaRevision(firmwareRevision), image});
        onFirmwareDownloadComplete(std::move(image));
    });
}

std::vector<std::string> DeviceFirmwareManager::AvailableFirmwareRevisions() const {
    std::vector<std::string> revisions;
    for (auto& firmware : availableFirmwares)
        revisions.push_back(ToText(firmware.FirmwareVersion()));
    return revisions;
}

std::optional<std::vector<std::uint8_t>>
DeviceFirmwareManager::GetFirmwareFromRevision(std::string_view revision) const {
    for (auto& firmware : availableFirmwares)
        if (ToText(firmware.FirmwareVersion()) == revision)
            return firmware.FirmwareImage();
    return std::nullopt;
}

} // namespace Programming
