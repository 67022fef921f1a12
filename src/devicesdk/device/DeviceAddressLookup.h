/*
 * Declares the table that assigns a limited number of addresses to hubs and finds hubs by address.
 */
#pragma once

#include "devicesdk/IDeviceAddressLookup.h"
#include "devicesdk/IVoxaDeviceManager.h"

namespace Voxa {

class DeviceAddressLookup final : public IDeviceAddressLookup {
public:
    // `SetMaxAllowedDevices` lowers larger requests to this number.
    static constexpr int hardMaxAddressLimit = 4;

    DeviceAddressLookup(IVoxaDeviceManager& manager, int maxAddresses);

    // May change the table and take the address of another hub, unlike `TryLookupDeviceAddress`,
    // which only searches.
    std::optional<int> TryGetAddressForVoxaDevice(IVoxaDevice& device) override;
    std::optional<int> TryLookupDeviceAddress(const IVoxaDevice& device) const override;
    std::shared_ptr<IVoxaDevice> GetVoxaDeviceForAddress(int address) const override;
    std::vector<std::string> AllKnownDeviceIds() const override;
    void SetVoxaDeviceOrder(const std::map<int, std::string>& deviceIDs) override;
    void RemoveDevices(std::span<const std::string> deviceIDs) override;
    void SetMaxAllowedDevices(int maxDevices) override;
    // The size of the table is the limit itself, free slots included.
    int GetMaxAllowedDevices() const override { return static_cast<int>(addresses.size()); }

private:
    std::shared_ptr<IVoxaDevice> Find(const std::string& deviceID) const;
    bool HasLink(const std::string& deviceID) const;

    // Becomes null when the manager is gone, so it is checked before use.
    const Engine::Ref<IVoxaDeviceManager> voxaDeviceManager;
    std::vector<std::string> addresses; // the ID of the hub at each address; empty if free
};

} // namespace Voxa
