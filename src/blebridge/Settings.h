#pragma once

#include <span>
#include <string>
#include <vector>

namespace Ble {

struct GattCharacteristic {
    std::string Uuid;
    bool NotifyValue; // whether the plugin subscribes to notifications of this characteristic
};

struct GattService {
    std::string Uuid;
    std::vector<GattCharacteristic> Characteristics;

    // Returns the services of hubs, of hubs in their bootloader, and of the over-the-air download.
    static const std::vector<GattService>& AllServices();
};

struct BleSettings {
    // The services that the plugin scans for and uses.
    struct Filtering {
        std::vector<GattService> GattServices;
    };
    Filtering Filter;
    bool EnableSelfCheck = false; // checks the plugin with a `BridgeChecker`
};

// Returns the JSON that the plugin expects, in which booleans are strings.
std::string ToText(const BleSettings::Filtering& filter);

} // namespace Ble
