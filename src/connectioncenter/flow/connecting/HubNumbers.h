#pragma once

#include "devicesdk/IDeviceAddressLookup.h"
#include "devicesdk/IVoxaDeviceManager.h"

#include <set>

namespace Connection {

// Gives the first address to a hub that is connected alone, because most programs use only the first hub. The number of
// a hub is its address in `IDeviceAddressLookup`. The hub keeps its address in three cases:
// - Another hub has the first address and is just being connected.
// - A hub gets new firmware. It disconnects during the upgrade, but needs its address again afterwards.
// - The hub was connected at the same time as others. Such partners keep their addresses when one of them disconnects,
//   because a program may use them all.
class HubNumbers {
public:
    HubNumbers(const Voxa::IVoxaDeviceManager& newManager, Voxa::IDeviceAddressLookup& newAddressLookup)
        : manager(newManager), addressLookup(newAddressLookup) {}

    // Applies the rules above. Must be called whenever a hub has been connected or disconnected, or its upgrade has
    // failed.
    void Update();
    // Lets the hub become the first hub if it comes back alone. Must be called when the hub was switched off on purpose
    // or stays away.
    void EndPartnership(const std::string& hubID) { partners.erase(hubID); }
    // Ends all partnerships. If no connected hub has the first address, the hubs move up: the next one becomes the
    // first hub, and the others follow it.
    void MoveHubsUp();

private:
    void FillFirstNumber();
    bool IsFirstNumberInUse() const;

    const Voxa::IVoxaDeviceManager& manager;
    Voxa::IDeviceAddressLookup& addressLookup;
    std::set<std::string> partners;
};

} // namespace Connection
