/*
 * Follows Bluetooth devices from their appearance to their disappearance and keeps a hub for those
 * that are supported. A new device waits in `pendingDevices` until it has manufacturer data and a
 * service for which `makeDevice` returns a hub, which then moves to `devices`. That vector is
 * ordered by readiness, so the queries that need another order sort a copy, by `SortingKey` or by
 * signal strength.
 */
#include "DeviceListTracker.h"

#include "engine/core/Guard.h"
#include "foundation/logging/Log.h"

#include <algorithm>

namespace Voxa {

static Logger::ILog& log = Logger::LogManager::GetLogger("Voxa.DeviceListTracker");

namespace {

bool IsConnected(DeviceState state) {
    // A hub whose interrogation failed does not count as connected, even if it has a link.
    return HasLink(state) && state != DeviceState::InterrogationFailed;
}

IVoxaDeviceManager::DeviceList Select(const auto& devices, const auto& fits) {
    IVoxaDeviceManager::DeviceList selected;
    std::ranges::copy_if(devices, std::back_inserter(selected), fits);
    return selected;
}

} // namespace

void DeviceListTracker::OnDeviceAppeared(const std::shared_ptr<Ble::IBleDevice>& bleDevice) {
    auto& subscriptions = pendingDevices[bleDevice->ID()];
    // The handler holds the device weakly, because it is stored in the device's own events and a
    // strong pointer would keep the device alive.
    auto check = [this, weak = std::weak_ptr(bleDevice)] {
        if (auto device = weak.lock())
            InstantiateIfKnown(std::move(device));
    };
    // If the device appears again while it is pending, the old subscriptions go, so that a change
    // is not checked twice.
    subscriptions.clear();
    subscriptions.push_back(bleDevice->VisibilityStateChanged.Connect(check));
    subscriptions.push_back(bleDevice->ServiceGuidChanged.Connect(check));
    subscriptions.push_back(bleDevice->ManufacturerDataChanged.Connect(check));
    InstantiateIfKnown(bleDevice);
}

// Takes its own pointer, so that the device stays alive until the end of the call.
void DeviceListTracker::InstantiateIfKnown(std::shared_ptr<Ble::IBleDevice> bleDevice) {
    if (!bleDevice->ManufacturerData() || !bleDevice->ServiceGuid())
        return;
    auto name = bleDevice->Name().value_or("");
    log.Debug("Device appeared: '", name, "'");
    auto service = ToText(*bleDevice->ServiceGuid());
    auto device = makeDevice(bleDevice, service);
    if (!device) {
        // The device stays in `pendingDevices`, because it may advertise another service later.
        log.Info("Ignoring unsupported Voxa device type: name='", name, "' id=", bleDevice->ID(),
                 " serviceID=", service);
        return;
    }
    pendingDevices.erase(bleDevice->ID());
    device->SortingKey = ++sortingKeyCounter;
    devices.push_back(device);
    // Comes after the hub was added to the list, because `Subscribe` already reports values and
    // states, and listeners may look the hub up.
    device->Subscribe();
}

void DeviceListTracker::OnDeviceDisappeared(const Ble::IBleDevice& bleDevice) {
    pendingDevices.erase(bleDevice.ID());
    auto found = std::ranges::find(devices, bleDevice.ID(), [](auto& device) { return device->DeviceID(); });
    if (found == devices.end())
        return;
    // A copy of the pointer, which keeps the hub alive after it has left the list. `found` is not
    // used again, because listeners of the calls below may change the list.
    auto device = *found;
    log.Debug("Device disappeared: '", device->DeviceName(), "'");
    // Reports the last visibility while the hub can still be found in the list.
    device->UpdateVisibility();
    std::erase(devices, device);
    device->Unsubscribe();
}

void DeviceListTracker::Clear() {
    pendingDevices.clear();
    // All hubs are disconnected, because a later device manager could not use their connections: a hub reports what is
    // attached to it only once, right after it has connected.
    for (auto& device : std::exchange(devices, {}))
        Engine::Guard("a hub that is let go", [&] {
            // Asking for the disconnect first marks it as expected, so `Unsubscribe` reports
            // `Closed` and not `ConnectionLost`.
            if (device->ConnectionState() != Ble::DeviceConnectionState::Disconnected)
                device->Disconnect();
            device->Unsubscribe();
        });
}

DeviceListTracker::DeviceList DeviceListTracker::DevicesAsArray() const {
    auto sorted = devices;
    std::ranges::sort(sorted, {}, [](auto& device) { return device->SortingKey; });
    return Select(sorted, [](auto& device) { return device->State() != DeviceState::DisconnectedNotAdvertising; });
}

std::vector<DeviceListTracker::DevicePointer> DeviceListTracker::StrongestFirst() const {
    auto sorted = devices;
    // RSSI values are negative as a rule, so -50 comes before -80. Hubs with equal values keep
    // their order in `devices`.
    std::ranges::stable_sort(sorted, std::greater(), [](auto& device) { return device->RSSIValue(); });
    return sorted;
}

DeviceListTracker::DeviceList DeviceListTracker::DevicesInState(DeviceState deviceState,
                                                                bool includeBootLoaderDevices) const {
    return Select(StrongestFirst(), [&](auto& device) {
        return device->State() == deviceState && (includeBootLoaderDevices || !device->IsBootLoader());
    });
}

DeviceListTracker::DeviceList DeviceListTracker::DevicesConnected(bool connected) const {
    return Select(StrongestFirst(), [&](auto& device) {
        // Hubs that are neither visible nor connected are left out in both cases, so `connected` =
        // false does not return everything that `true` leaves out.
        return device->State() != DeviceState::DisconnectedNotAdvertising && IsConnected(device->State()) == connected;
    });
}

DeviceListTracker::DeviceList DeviceListTracker::ReadyDevices() const {
    return Select(devices, [](auto& device) { return device->IsReady(); });
}

void DeviceListTracker::DeviceIsReady(const IVoxaDevice& ready) {
    // Moves the hub to the end and keeps the order of the others: A, B, C becomes B, C, A when A
    // is ready.
    std::ranges::stable_partition(devices, [&](auto& device) { return device.get() != &ready; });
}

DeviceListTracker::DevicePointer DeviceListTracker::FindVoxaDevice(std::string_view deviceID) const {
    for (auto& device : devices)
        if (device->DeviceID() == deviceID)
            return device;
    log.Warn("device not found in device list deviceId:", deviceID);
    return nullptr;
}

void DeviceListTracker::OrderDevicesByRSSI() {
    // Numbers the hubs again from 1. The counter goes on from there: after three hubs with the
    // keys 1 to 3, the next new hub gets 4 and comes last.
    sortingKeyCounter = 0;
    for (auto& device : StrongestFirst())
        device->SortingKey = ++sortingKeyCounter;
}

} // namespace Voxa
