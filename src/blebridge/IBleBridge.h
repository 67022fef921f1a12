#pragma once

#include "IBleDevice.h"

#include <memory>

namespace Ble {

// The Bluetooth adapter and the devices that it sees.
class IBleBridge {
public:
    virtual ~IBleBridge() = default;

    Engine::Event<Ble::AdapterScanState> AdapterScanStateChanged;
    Engine::Event<const std::shared_ptr<IBleDevice>&> DeviceAppeared;
    Engine::Event<const std::shared_ptr<IBleDevice>&> DeviceDisappeared;
    Engine::Event<std::string_view> ErrorOccurred;
    Engine::Event<> PacketSent;
    Engine::Event<> PacketReceived;
    Engine::Event<> PacketDropped;

    virtual Ble::AdapterScanState AdapterScanState() const = 0;
    // Returns the devices in the order in which they were found.
    virtual std::vector<std::shared_ptr<IBleDevice>> Devices() const = 0;
    // Starts or stops scanning. `AdapterScanStateChanged` reports the new state.
    virtual void SetScanState(bool enabled) = 0;
};

} // namespace Ble
