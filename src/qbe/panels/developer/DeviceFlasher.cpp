#include "DeviceFlasher.h"

#include "engine/core/Clock.h"
#include "engine/services/Preferences.h"
#include "foundation/logging/Log.h"
#include "qbe/hardware/DeviceConnection.h"
#include "qbe/hardware/firmware/DeviceFirmwareManager.h"
#include "qbe/persistence/ProjectLinks.h"

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.DeviceFlasher");

using DevicePtr = std::shared_ptr<Voxa::IVoxaDevice>;

namespace {

Voxa::IVoxaDeviceManager& Manager() {
    return *DeviceConnection::Current().DeviceManager;
}

void Warn(const std::string& message) {
    ProjectLinks::Current().SendMessageToClient(MessageType::Warning, message);
    log.Warn(message);
}

// Returns the first hub that is ready. Returns null while a hub is being flashed, because a second request would cancel
// the first one and leave an erased hub.
DevicePtr FindDevice() {
    if (Manager().FlashState() != Voxa::DeviceFlashState::Idle)
        return nullptr;
    auto ready = Manager().DevicesInState(Voxa::DeviceState::InterrogationFinished, false);
    if (!ready.empty())
        return ready.front();
    Warn("Cannot flash firmware - no device connected");
    return nullptr;
}

void Flash(const Voxa::IVoxaDevice& device, std::vector<std::uint8_t> image) {
    if (Manager().FlashState() != Voxa::DeviceFlashState::Idle)
        return;
    // Only flashes a `Hub64`, because the image is made for this type. Any other hub would restart into its bootloader,
    // refuse the image there, and not leave the bootloader again.
    constexpr auto kind = Voxa::DeviceType::Hub64;
    if (device.Type() != kind)
        return Warn("Cannot flash firmware - it is for another kind of hub");
    Manager().FlashFirmware(device.DeviceID(), Voxa::FlashCompletionAction::AdvertiseAndAutoConnect,
                            {std::move(image), kind.SystemType, kind.SystemDeviceNumber});
}

// Returns the current time in steps of 100 ns since the year 1.
std::int64_t UtcTicks() {
    using Ticks = std::chrono::duration<std::int64_t, std::ratio<1, 10'000'000>>;
    constexpr auto begin = std::chrono::sys_days(std::chrono::year(1) / 1 / 1);
    return std::chrono::duration_cast<Ticks>(Engine::Clock::Current().Utc() - begin).count();
}

void DownloadAndUpdateFirmware(const std::string& name, DevicePtr device) {
    auto endpoint = Engine::Preferences::Current().GetText(DeviceFlasher::EndpointKey);
    if (endpoint.empty())
        return Warn("There is no address for developer firmware: set the preference " +
                    std::string(DeviceFlasher::EndpointKey));
    if (!device)
        device = FindDevice();
    if (!device)
        return;
    // The time makes each URL unique, so that no cache can return an old image.
    FirmwareDownloader::Instance->DownloadFirmware(
        endpoint + name + "?p=" + std::to_string(UtcTicks()),
        [device](std::vector<std::uint8_t> image) { Flash(*device, std::move(image)); });
}

} // namespace

void DeviceFlasher::UpdateFirmware(const std::string& firmwareRevision) {
    auto device = FindDevice();
    if (!device)
        return;
    if (auto image = DeviceFirmwareManager::Instance->GetFirmwareFromRevision(firmwareRevision))
        Flash(*device, std::move(*image));
}

void DeviceFlasher::UpdateFirmwareLastest(DevicePtr device) {
    DownloadAndUpdateFirmware("tarvo_0_0_00_latest", std::move(device));
}

void DeviceFlasher::UpdateFirmwareStable(DevicePtr device) {
    DownloadAndUpdateFirmware("tarvo_0_0_00_VPCstable", std::move(device));
}

void DeviceFlasher::ShowProgress(Engine::Text& text) {
    auto manager = DeviceConnection::Current().DeviceManager.Get();
    if (!manager)
        return;
    auto say = [&text](std::string news) { text.SetText(std::move(news)); };
    manager->OnFlashProgressPercentageUpdated.Add(&text,
                                                  [=](float percent) { say(Engine::ShortestText(percent) + "%"); });
    manager->OnDeviceFlashStateUpdated.Add(&text, [&text, say](Voxa::DeviceFlashState state) {
        // Keeps an error message visible. After a failure, the state changes to `Idle` at once, and the text for `Idle`
        // would replace the message.
        if (state != Voxa::DeviceFlashState::Idle || !text.GetText().starts_with("Failed"))
            say(ToText(state));
    });
    manager->OnDeviceFlashFailed.Add(&text, [=](auto, auto& message) { say("Failed: " + message); });
}

} // namespace Programming
