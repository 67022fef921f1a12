#pragma once

#include "devicesdk/IDeviceAddressLookup.h"
#include "devicesdk/IVoxaDeviceManager.h"

namespace Programming {

// The hubs, and the addresses by which programs name them. Whoever starts the block programs sets both.
struct DeviceConnection {
    static DeviceConnection& Current() {
        static DeviceConnection connection;
        return connection;
    }

    Engine::Ref<Voxa::IVoxaDeviceManager> DeviceManager;
    Engine::Ref<Voxa::IDeviceAddressLookup> DeviceAddressLookup;
};

} // namespace Programming
