#pragma once

#include "connectioncenter/flow/IConnectionCenter.h"

namespace Connection {

// Checks whether the app has newer firmware for a hub, and installs it on one hub at a time.
class DeviceFirmwareManager : public Engine::Trackable {
public:
    DeviceFirmwareManager(Voxa::IVoxaDeviceManager& newManager, const std::vector<DeviceFirmware>& newFirmwareLibrary)
        : manager(newManager), firmwareLibrary(newFirmwareLibrary) {}

    bool IsNewFirmwareAvailable(const Voxa::IVoxaDevice& device) const;
    // Returns whether an upgrade can be started now. A hub in its bootloader always needs one, even if the firmware is
    // not newer.
    bool CanUpgradeFirmware(const Voxa::IVoxaDevice& device) const;
    // Installs the firmware from the library on the hub. Calls `onResult` once, when the upgrade has succeeded or
    // failed.
    void StartFirmwareUpgrade(const Voxa::IVoxaDevice& device, std::function<void(float)> onProgress,
                              std::function<void(bool)> onResult);

private:
    const DeviceFirmware* GetFirmware(const Voxa::DeviceType& type) const;
    void Finish(bool hasSucceeded);

    Voxa::IVoxaDeviceManager& manager;
    const std::vector<DeviceFirmware>& firmwareLibrary;
    std::function<void(bool)> onFinished;
    int runs = 0;
    bool isTransferred = false;
    std::vector<Engine::Connection> subscriptions;
};

} // namespace Connection
