#pragma once

#include "connectioncenter/flow/IConnectionCenter.h"

namespace Connection {

// Knows which hubs the app has newer firmware for, and writes it to one at a time.
class DeviceFirmwareManager : public Engine::Trackable {
public:
    DeviceFirmwareManager(Voxa::IVoxaDeviceManager& newManager, const std::vector<DeviceFirmware>& newFirmwareLibrary)
        : manager(newManager), firmwareLibrary(newFirmwareLibrary) {}

    bool IsNewFirmwareAvailable(const Voxa::IVoxaDevice& device) const;
    // A hub that is stuck in its bootloader needs it anyway.
    bool CanUpgradeFirmware(const Voxa::IVoxaDevice& device) const;
    // One result comes, whatever happens.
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
