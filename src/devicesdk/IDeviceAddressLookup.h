#pragma once

#include "IVoxaDevice.h"

#include <map>
#include <optional>
#include <span>

namespace Voxa {

// Programs name a hub by a small number, its address: slot 0 is what people see as hub 1. A hub keeps its slot while it
// is away, until another one needs it.
class IDeviceAddressLookup : public Engine::Trackable {
public:
    virtual ~IDeviceAddressLookup() = default;

    // Finds the hub's address or gives it one; none when every slot belongs to a hub that is there.
    virtual std::optional<int> TryGetAddressForVoxaDevice(IVoxaDevice& device) = 0;
    virtual std::optional<int> TryLookupDeviceAddress(const IVoxaDevice& device) const = 0;
    bool DeviceHasAnAddress(const IVoxaDevice* device) const { return device && TryLookupDeviceAddress(*device); }
    virtual std::shared_ptr<IVoxaDevice> GetVoxaDeviceForAddress(int address) const = 0;
    virtual std::vector<std::string> AllKnownDeviceIds() const = 0;

    // Replaces the whole table. Fails for a slot that does not exist.
    virtual void SetVoxaDeviceOrder(const std::map<int, std::string>& deviceIDs) = 0;
    virtual void RemoveDevices(std::span<const std::string> deviceIDs) = 0;
    // 1 to 4; the slots that remain keep their hubs.
    virtual void SetMaxAllowedDevices(int maxDevices) = 0;
    virtual int GetMaxAllowedDevices() const = 0;

    // A hub received a slot that it did not have.
    Engine::Event<> OnNewAddress;
};

} // namespace Voxa
