#pragma once

#include "devicesdk/IDeviceAddressLookup.h"
#include "devicesdk/IVoxaDeviceManager.h"

namespace Programming {

class DeviceFirmwareManager;

// The hubs, the addresses by which programs name them, and the firmware for them. Set by `QBEBridge`.
struct DeviceConnection {
    static DeviceConnection& Current() {
        static DeviceConnection connection;
        return connection;
    }

    Engine::Ref<Voxa::IVoxaDeviceManager> DeviceManager{};
    Engine::Ref<Voxa::IDeviceAddressLookup> DeviceAddressLookup{};
    Engine::Ref<Programming::DeviceFirmwareManager> DeviceFirmwareManager{};

    // The types of hubs that are allowed. The app never sets this list, so
    // `DeviceFirmwareManager::RetrieveDeviceFirmwareInfo` finds no firmware for any hub.
    std::optional<std::vector<Voxa::DeviceType>> AllowedDeviceTypes{};
    bool IsDeviceAllowed(const Voxa::DeviceType& type) const;
    bool IsDeviceAllowed(const Voxa::IVoxaDevice& device) const { return IsDeviceAllowed(device.Type()); }
};

} // namespace Programming
