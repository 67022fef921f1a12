/*
 * Compares a hub's firmware with the library and runs the upgrade through the device manager.
 * `StartFirmwareUpgrade` stores the result callback, listens to the flash events and starts the
 * transfer; a failure event or the transfer's completion then leads to `Finish`. A stored
 * `onFinished` marks an upgrade in progress, which makes `CanUpgradeFirmware` refuse another.
 */
#include "DeviceFirmwareManager.h"

#include "foundation/logging/Log.h"

#include <algorithm>

namespace Connection {

using Voxa::DeviceFlashState;

static Logger::ILog& log = Logger::LogManager::GetLogger("Connection.DeviceFirmwareManager");

// Returns a pointer into the library, or null if it has no entry for the type. The pointer must
// not be kept across changes to the library.
const DeviceFirmware* DeviceFirmwareManager::GetFirmware(const Voxa::DeviceType& type) const {
    auto found = std::ranges::find(firmwareLibrary, type, &DeviceFirmware::DeviceType);
    return found == firmwareLibrary.end() ? nullptr : &*found;
}

bool DeviceFirmwareManager::IsNewFirmwareAvailable(const Voxa::IVoxaDevice& device) const {
    auto& revision = device.DeviceInfo().FirmwareRevision;
    if (revision.IsEmptyRevision()) {
        log.Warn("FirmwareRevision is Empty for device ", device.DeviceName());
        return false;
    }
    auto firmware = GetFirmware(device.Type());
    if (!firmware) {
        log.Debug("No firmware exists for device ", device.DeviceName());
        return false;
    }
    // An equal revision compares as 0 and does not count as newer.
    bool isNewer = firmware->Revision.Compare(Voxa::VoxaRevisionLevel::BuildNumber, revision) > 0;
    log.Debug(isNewer ? "New firmware is available" : "No new firmware is available");
    return isNewer;
}

bool DeviceFirmwareManager::CanUpgradeFirmware(const Voxa::IVoxaDevice& device) const {
    // Only one hub can be upgraded at a time, because a second upgrade would abort the first one.
    return manager.FlashState() == DeviceFlashState::Idle && !onFinished &&
           (device.IsBootLoader() || IsNewFirmwareAvailable(device));
}

void DeviceFirmwareManager::StartFirmwareUpgrade(const Voxa::IVoxaDevice& device, std::function<void(float)> onProgress,
                                                 std::function<void(bool)> onResult) {
    log.Debug("CC: Attempting firmware upgrade for device: ", device.DeviceName(), ". Id: ", device.DeviceID(),
              ". State: ", device.State());
    // Fails if another upgrade has started while the user was preparing this hub.
    if (manager.FlashState() != DeviceFlashState::Idle)
        return onResult(false);
    onFinished = std::move(onResult);
    isTransferred = false;
    // Numbers the upgrades so that a late completion can be told apart. If upgrade 1 fails and
    // upgrade 2 starts, the completion of the first still carries 1 while `runs` is 2, and is
    // ignored.
    int run = ++runs;
    subscriptions.clear();
    // The subscriptions are made before `FlashFirmware`, so that events raised during that call
    // are not missed.
    subscriptions.push_back(manager.OnDeviceFlashFailed.Connect([this](auto, auto&) { Finish(false); }));
    subscriptions.push_back(manager.OnDeviceFlashStateUpdated.Connect(
        [this](auto state) { isTransferred |= state == DeviceFlashState::FlashingCompleted; }));
    subscriptions.push_back(manager.OnFlashProgressPercentageUpdated.Connect(std::move(onProgress)));

    auto firmware = GetFirmware(device.Type());
    manager.FlashFirmware(device.DeviceID(), Voxa::FlashCompletionAction::AdvertiseAndAutoConnect,
                          {firmware ? firmware->FirmwareBytes : std::vector<std::uint8_t>(), device.SystemType(),
                           device.SystemDeviceNumber()},
                          [self = Engine::Ref(this), run](auto&) {
                              log.Info("DeviceFirmwareManager HandleFlashTransferCompleted");
                              if (self && self->runs == run)
                                  self->Finish(self->isTransferred);
                          });
}

void DeviceFirmwareManager::Finish(bool hasSucceeded) {
    // Taken out before the call, so a failure followed by the completion reports once, and the
    // callback finds no upgrade pending here.
    subscriptions.clear();
    if (auto finished = std::exchange(onFinished, {}))
        finished(hasSucceeded);
}

} // namespace Connection
