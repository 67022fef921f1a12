#pragma once

#include "AbstractVoxaDevice.h"
#include "devicesdk/IVoxaDeviceManager.h"

#include <map>

namespace Voxa {

// Creates a hub for each supported Bluetooth device that appears, and keeps the list of hubs.
class DeviceListTracker {
public:
    using DeviceList = IVoxaDeviceManager::DeviceList;
    using DevicePointer = std::shared_ptr<AbstractVoxaDevice>;

    // Creates the hub for a Bluetooth device that advertises the given service. Returns null if it is not a supported
    // hub.
    using MakeDevice = std::function<DevicePointer(const std::shared_ptr<Ble::IBleDevice>&, std::string_view service)>;

    explicit DeviceListTracker(MakeDevice newMakeDevice) : makeDevice(std::move(newMakeDevice)) {}
    DeviceListTracker(const DeviceListTracker&) = delete;
    DeviceListTracker& operator=(const DeviceListTracker&) = delete;
    ~DeviceListTracker() { Clear(); }

    void OnDeviceAppeared(const std::shared_ptr<Ble::IBleDevice>& bleDevice);
    void OnDeviceDisappeared(const Ble::IBleDevice& bleDevice);
    void Clear();

    // Returns the hubs that are visible or connected. New hubs are added at the end. Only `OrderDevicesByRSSI` changes
    // the order: it puts the hubs with the strongest signals first.
    DeviceList DevicesAsArray() const;
    // `DevicesInState` and `DevicesConnected` return the hub with the strongest signal first.
    DeviceList DevicesInState(DeviceState deviceState, bool includeBootLoaderDevices) const;
    DeviceList DevicesConnected(bool connected) const;
    // Returns the hubs that are ready, in the order in which `DeviceIsReady` was called for them.
    DeviceList ReadyDevices() const;
    void DeviceIsReady(const IVoxaDevice& device);
    DevicePointer FindVoxaDevice(std::string_view deviceID) const;

    void OrderDevicesByRSSI();

private:
    void InstantiateIfKnown(std::shared_ptr<Ble::IBleDevice> bleDevice);
    std::vector<DevicePointer> StrongestFirst() const;

    const MakeDevice makeDevice;
    // `DeviceIsReady` moves a hub to the end, so that `ReadyDevices` returns the hubs in the order in which they became
    // ready.
    std::vector<DevicePointer> devices;
    // Bluetooth devices that were not recognised as supported hubs yet, by ID. The tracker subscribes to their changes,
    // and checks a device again when it has changed.
    std::map<std::string, std::vector<Engine::Connection>> pendingDevices;
    int sortingKeyCounter = 0;
};

} // namespace Voxa
