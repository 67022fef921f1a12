#pragma once

#include "devicesdk/IDeviceAddressLookup.h"
#include "devicesdk/IVoxaDeviceManager.h"

#include <set>

namespace Connection {

// Most programs speak to the first hub only. Therefore a hub that is connected alone becomes the first, whatever its
// number was, with two exceptions:
// - The first hub is being connected, too.
// - The hub was connected at the same time as others. Such partners keep their numbers when one of them goes, because a
//   program may use them all.
class HubNumbers {
public:
    HubNumbers(const Voxa::IVoxaDeviceManager& newManager, Voxa::IDeviceAddressLookup& newAddressLookup)
        : manager(newManager), addressLookup(newAddressLookup) {}

    // Must be called whenever a hub has been connected or disconnected.
    void Update();
    // Must be called when a hub was switched off on purpose or stays away. If it comes back alone, it becomes the
    // first.
    void EndPartnership(const std::string& hubID) { partners.erase(hubID); }
    // Must be called when no program uses the partners any more. If only one of them is left, it becomes the first.
    void MakeOnlyHubFirst();

private:
    bool IsFirstNumberInUse() const;

    const Voxa::IVoxaDeviceManager& manager;
    Voxa::IDeviceAddressLookup& addressLookup;
    std::set<std::string> partners;
};

} // namespace Connection
