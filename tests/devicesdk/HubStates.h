#pragma once

#include "devicesdk/device/VoxaDeviceManager.h"

namespace Voxa {

// Lists the hubs that the app knows, with their states: "hub 1 Interrogating, hub 2 DisconnectedAdvertising".
inline std::string HubStates() {
    std::string states;
    if (auto& manager = VoxaDeviceManager::Instance())
        for (auto& device : manager->Devices())
            states += (states.empty() ? "" : ", ") + device->DeviceID() + " " + ToText(device->State());
    return states.empty() ? "no hubs" : states;
}

} // namespace Voxa
