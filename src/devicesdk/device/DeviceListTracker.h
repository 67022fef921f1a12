#pragma once

#include "AbstractVoxaDevice.h"
#include "devicesdk/IVoxaDeviceManager.h"

#include <map>

namespace Voxa {

// Turns the Bluetooth devices that appear into hubs and keeps the list of them.
class DeviceListTracker {
public:
    using DeviceList = IVoxaDeviceManager::DeviceList;
    using DevicePointer = std::shared_ptr<AbstractVoxaDevice>;

    // Makes the hub for an advertised service; none for what is no hub.
    using MakeDevice = std::function<DevicePointer(const std::shared_ptr<Ble::IBleDevice>&, std::string_view service)>;

    explicit DeviceListTracker(MakeDevice newMakeDevice) : makeDevice(std::move(newMakeDevice)) {}
    DeviceListTracker(const DeviceListTracker&) = delete;
    DeviceListTracker& operator=(const DeviceListTracker&) = delete;
    ~DeviceListTracker() { Clear(); }

    void OnDeviceAppeared(const std::shared_ptr<Ble::IBleDevice>& bleDevice);
    void OnDeviceDisappeared(const Ble::IBleDevice& bleDevice);
    void Clear();

    // All that can be seen or are connected, in their order on screen.
    DeviceList DevicesAsArray() const;
    // These with the strongest signal first.
    DeviceList DevicesInState(DeviceState deviceState, bool includeBootLoaderDevices) const;
    DeviceList DevicesConnected(bool connected) const;
    // In the order in which they were told to be ready.
    DeviceList ReadyDevices() const;
    void DeviceIsReady(const IVoxaDevice& device);
    DevicePointer FindVoxaDevice(std::string_view deviceID) const;

    void OrderDevicesByRSSI();

private:
    void InstantiateIfKnown(std::shared_ptr<Ble::IBleDevice> bleDevice);
    std::vector<DevicePointer> StrongestFirst() const;

    const MakeDevice makeDevice;
    std::vector<DevicePointer> devices; // one that becomes ready moves to the end
    // Those of which too little is known yet.
    std::map<std::string, std::vector<Engine::Connection>> pendingDevices;
    int sortingKeyCounter = 0;
};

} // namespace Voxa
