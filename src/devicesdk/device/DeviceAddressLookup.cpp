/*
 * Gives hubs small numbers as addresses, counted from 0. An address is an index into `addresses`,
 * which holds hub IDs, with an empty string for a free slot. `TryGetAddressForVoxaDevice` hands
 * out addresses and may take one from a hub without a link, while the lookups only read the table.
 * The hubs themselves are not kept here: `Find` asks the device manager for them by ID, and
 * returns null once the manager is gone.
 */
#include "DeviceAddressLookup.h"

#include "foundation/logging/Log.h"

#include <algorithm>
#include <stdexcept>

namespace Voxa {

static Logger::ILog& log = Logger::LogManager::GetLogger("Voxa.DeviceAddressLookup");

DeviceAddressLookup::DeviceAddressLookup(IVoxaDeviceManager& manager, int maxAddresses) : voxaDeviceManager(manager) {
    SetMaxAllowedDevices(maxAddresses);
}

void DeviceAddressLookup::SetMaxAllowedDevices(int maxDevices) {
    // The limit stays between 1 and 4: a request for 0 gives 1, and a request for 7 gives 4.
    int limit = std::clamp(maxDevices, 1, hardMaxAddressLimit);
    if (limit != maxDevices)
        log.Warn("DeviceAddressLookup constructed with ", maxDevices, ". Clamped to ", limit);
    // Growing adds free slots at the end. Shrinking drops the hubs at the highest addresses, and
    // the others keep theirs.
    addresses.resize(static_cast<std::size_t>(limit));
}

std::shared_ptr<IVoxaDevice> DeviceAddressLookup::Find(const std::string& deviceID) const {
    return voxaDeviceManager ? voxaDeviceManager->FindVoxaDevice(deviceID) : nullptr;
}

bool DeviceAddressLookup::HasLink(const std::string& deviceID) const {
    auto device = Find(deviceID);
    // A hub that the manager does not know counts as having no link, so its address can be given
    // away.
    return device && Voxa::HasLink(device->State());
}

std::optional<int> DeviceAddressLookup::TryLookupDeviceAddress(const IVoxaDevice& device) const {
    auto found = std::ranges::find(addresses, device.DeviceID());
    if (found == addresses.end())
        return std::nullopt;
    return static_cast<int>(found - addresses.begin());
}

std::optional<int> DeviceAddressLookup::TryGetAddressForVoxaDevice(IVoxaDevice& device) {
    auto known = Find(device.DeviceID());
    if (!known)
        return std::nullopt;
    auto& name = known->DeviceName();
    // Comes before the search for an existing address, so a hub that is gone gets none here even
    // if it still has a slot. `TryLookupDeviceAddress` would still find it.
    if (known->State() == DeviceState::DisconnectedNotAdvertising) {
        log.Debug("CC: ", name, " hash:", device.DeviceID(),
                  ": Will not assign an address to a device which is disconnectedNotAdvertising");
        return std::nullopt;
    }
    if (auto address = TryLookupDeviceAddress(device)) {
        log.Debug("CC: ", name, " hash:", device.DeviceID(), " : Already has address: ", *address);
        return address;
    }
    auto take = [&](auto slot) {
        *slot = device.DeviceID();
        // Worked out before `OnNewAddress`, because a listener that resizes the table would make
        // `slot` invalid.
        auto address = static_cast<int>(slot - addresses.begin());
        OnNewAddress();
        return address;
    };
    if (auto free = std::ranges::find(addresses, ""); free != addresses.end()) {
        log.Debug("CC: ", name, " hash:", device.DeviceID(),
                  " Got address from an empty slot: ", free - addresses.begin());
        return take(free);
    }
    log.Debug("CC: All address slots are occupied, will see if one can be released");
    // Searches from the end, so the highest address without a link is given away. If the hubs at 1
    // and 3 have no link, 3 is taken.
    auto away = std::find_if(addresses.rbegin(), addresses.rend(), [&](auto& deviceID) { return !HasLink(deviceID); });
    if (away != addresses.rend()) {
        // The base of a reverse iterator points one past its element: for the hub at address 2 it
        // points to 3, hence the step back.
        auto slot = std::prev(away.base());
        log.Debug("CC: ", name, " hash:", device.DeviceID(), " is taking the place from Device with ID ", *slot,
                  "  hash:", *slot, " at address ", slot - addresses.begin());
        return take(slot);
    }
    log.Debug("CC: All slots are occupied and connected, cannot supply an address for ", name,
              " hash:", device.DeviceID());
    return std::nullopt;
}

std::shared_ptr<IVoxaDevice> DeviceAddressLookup::GetVoxaDeviceForAddress(int address) const {
    // A negative address becomes a huge unsigned number, so the one comparison below rejects it as
    // well.
    auto slot = static_cast<std::size_t>(address);
    return slot < addresses.size() && !addresses[slot].empty() ? Find(addresses[slot]) : nullptr;
}

std::vector<std::string> DeviceAddressLookup::AllKnownDeviceIds() const {
    // The result is in address order but has no gaps, so an index in it is not an address: with
    // slots "A", "" and "B", "B" is at index 1 but has address 2.
    auto known = addresses;
    std::erase(known, "");
    return known;
}

void DeviceAddressLookup::SetVoxaDeviceOrder(const std::map<int, std::string>& deviceIDs) {
    int highest = GetMaxAllowedDevices() - 1;
    // The map is sorted by address, so its last key is the highest. The check comes before the
    // table is cleared, so a failed call changes nothing.
    if (!deviceIDs.empty() && deviceIDs.rbegin()->first > highest)
        throw std::invalid_argument("Address " + std::to_string(deviceIDs.rbegin()->first) +
                                    " beyond max assignable address: " + std::to_string(highest) + ".");
    std::ranges::fill(addresses, "");
    for (auto& [slot, deviceID] : deviceIDs)
        if (slot >= 0)
            addresses[static_cast<std::size_t>(slot)] = deviceID;
    log.Debug("CC: Setting new order for voxa device addresses");
}

void DeviceAddressLookup::RemoveDevices(std::span<const std::string> deviceIDs) {
    log.Debug("CC: Removing devices from lookup:");
    for (auto& deviceID : deviceIDs) {
        auto found = std::ranges::find(addresses, deviceID);
        // An empty ID would match a free slot, so it is skipped.
        if (found == addresses.end() || deviceID.empty())
            continue;
        log.Debug("CC: removing device with id. :", deviceID);
        // The slot is emptied, not erased, so that the hubs behind it keep their addresses.
        found->clear();
    }
}

} // namespace Voxa
