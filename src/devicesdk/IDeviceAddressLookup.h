#pragma once

#include "IVoxaDevice.h"

#include <map>
#include <optional>
#include <span>

namespace Voxa {

// Gives each hub an address, a number from 0 to 3 by which programs refer to the hub. Users see address 0 as hub 1. A
// disconnected hub keeps its address, but another hub can take it over if no other address is free.
class IDeviceAddressLookup : public Engine::Trackable {
public:
    virtual ~IDeviceAddressLookup() = default;

    // Returns the hub's address, and assigns one if it has none. Returns an empty value if the hub is switched off or
    // out of range, or if all addresses belong to connected hubs.
    virtual std::optional<int> TryGetAddressForVoxaDevice(IVoxaDevice& device) = 0;
    virtual std::optional<int> TryLookupDeviceAddress(const IVoxaDevice& device) const = 0;
    bool DeviceHasAnAddress(const IVoxaDevice* device) const { return device && TryLookupDeviceAddress(*device); }
    virtual std::shared_ptr<IVoxaDevice> GetVoxaDeviceForAddress(int address) const = 0;
    virtual std::vector<std::string> AllKnownDeviceIds() const = 0;

    // Replaces all addresses. Throws `std::invalid_argument` if an address is not below the maximum.
    virtual void SetVoxaDeviceOrder(const std::map<int, std::string>& deviceIDs) = 0;
    virtual void RemoveDevices(std::span<const std::string> deviceIDs) = 0;
    // Sets how many hubs can have an address, clamped to 1 to 4. Hubs whose address is still valid keep this address.
    virtual void SetMaxAllowedDevices(int maxDevices) = 0;
    virtual int GetMaxAllowedDevices() const = 0;

    // Raised when `TryGetAddressForVoxaDevice` has assigned an address.
    Engine::Event<> OnNewAddress;
};

} // namespace Voxa
