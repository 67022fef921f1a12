#include "HubNumbers.h"

namespace Connection {

void HubNumbers::Update() {
    auto ready = manager.ReadyDevices();
    if (ready.size() > 1)
        for (auto& hub : ready)
            partners.insert(hub->DeviceID());
    if (ready.size() != 1 || partners.contains(ready[0]->DeviceID()) || IsFirstNumberInUse())
        return;
    partners.clear();
    addressLookup.SetVoxaDeviceOrder({{0, ready[0]->DeviceID()}});
    addressLookup.OnNewAddress();
}

void HubNumbers::MakeOnlyHubFirst() {
    partners.clear();
    Update();
}

bool HubNumbers::IsFirstNumberInUse() const {
    auto first = addressLookup.GetVoxaDeviceForAddress(0);
    return first && HasLink(first->State()) && !first->IsBootLoader();
}

} // namespace Connection
