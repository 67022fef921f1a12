/*
 * Remembers hubs that were ready together, and renumbers the connected hubs from the first address
 * when no usable hub holds it.
 */
#include "HubNumbers.h"

namespace Connection {

void HubNumbers::Update() {
    auto ready = manager.ReadyDevices();
    if (ready.size() > 1)
        for (auto& hub : ready)
            partners.insert(hub->DeviceID());
    else if (ready.size() == 1 && !partners.contains(ready[0]->DeviceID()))
        FillFirstNumber();
}

void HubNumbers::MoveHubsUp() {
    partners.clear();
    FillFirstNumber();
    // Registers the hubs that are still ready together as partners again, because the steps above
    // emptied the set.
    Update();
}

void HubNumbers::FillFirstNumber() {
    if (IsFirstNumberInUse() || manager.FlashState() != Voxa::DeviceFlashState::Idle)
        return;
    // Maps new addresses to hub IDs without gaps: hubs found at 2 and 5 get 0 and 1.
    std::map<int, std::string> order;
    // Includes hubs that are just being connected, so that the hubs keep their order whichever of them is ready first.
    for (int address = 1; address < addressLookup.GetMaxAllowedDevices(); ++address)
        if (auto hub = addressLookup.GetVoxaDeviceForAddress(address);
            hub && !hub->IsBootLoader() && (hub->IsReady() || Voxa::IsGettingReady(hub->State())))
            order.emplace(static_cast<int>(order.size()), hub->DeviceID());
    if (order.empty())
        return;
    partners.clear();
    addressLookup.SetVoxaDeviceOrder(order);
    addressLookup.OnNewAddress();
}

// A hub in its bootloader does not count as using the number.
bool HubNumbers::IsFirstNumberInUse() const {
    auto first = addressLookup.GetVoxaDeviceForAddress(0);
    return first && HasLink(first->State()) && !first->IsBootLoader();
}

} // namespace Connection
