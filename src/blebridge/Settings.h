#pragma once

#include <span>
#include <string>
#include <vector>

namespace Ble {

struct GattCharacteristic {
    std::string Uuid;
    bool NotifyValue; // the plugin subscribes to its notifications
};

struct GattService {
    std::string Uuid;
    std::vector<GattCharacteristic> Characteristics;

    // Hubs, hubs in their bootloader, and the over-the-air download.
    static const std::vector<GattService>& AllServices();
};

struct BleSettings {
    // What the plugin looks for and discovers.
    struct Filtering {
        std::vector<GattService> GattServices;
    };
    Filtering Filter;
    bool EnableSelfCheck = false; // reports whatever the plugin does wrong
};

// As the plugin reads it: JSON in which flags are texts.
std::string ToText(const BleSettings::Filtering& filter);

} // namespace Ble
