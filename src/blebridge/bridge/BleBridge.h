/*
 * Declares the bridge between the native plugin and the code that works with devices. Commands go
 * out through the IOrvixToNative that the bridge shares with its devices, and reports come back
 * through the private handlers, which the constructor attaches to the events of NativeToOrvix.
 */
#pragma once

#include "BleDevice.h"
#include "blebridge/IBleBridge.h"
#include "blebridge/protocol/NativeToOrvix.h"

namespace Ble {

class BleBridge final : public IBleBridge, public Engine::Trackable {
public:
    BleBridge(NativeToOrvix& nativeToOrvix, std::shared_ptr<IOrvixToNative> newOrvixToNative);

    Ble::AdapterScanState AdapterScanState() const override { return adapterScanState; }
    // Builds a new list of interface pointers, so callers can iterate over it while devices appear
    // or disappear.
    std::vector<std::shared_ptr<IBleDevice>> Devices() const override { return {devices.begin(), devices.end()}; }
    void SetScanState(bool enabled) override { orvixToNative->SetScanState(enabled); }

private:
    void OnAdapterScanStateChanged(const AdapterScanStateChangedEventArgs& args);
    void OnDeviceStateChanged(const DeviceStateChangedEventArgs& args);
    void OnDeviceConnectionStateChanged(const DeviceConnectionStateChangedEventArgs& args);
    void OnDeviceDisappeared(const DeviceDisappearedEventArgs& args);
    void OnError(const ErrorEventArgs& args);
    void OnLog(std::string_view message, Logger::LogLevel level);
    void OnPacketReceived(const PacketReceivedEventArgs& args);
    void OnPacketSent(const PacketTransmittedEventArgs& args);
    void OnPacketTransmitted(const PacketTransmittedEventArgs& args);
    void OnPacketDropped(const PacketDroppedEventArgs& args);
    void OnWriteMTUSize(const WriteMTUSizeEventArgs& args);
    void OnMtuSizeChanged(const MtuSizeChangedEventArgs& args);

    // Returns a shared pointer, because the device may disappear while its listeners are being notified.
    std::shared_ptr<BleDevice> Find(std::string_view id) const;

    // Also handed to each new device, which therefore can still send commands after it has left
    // the list.
    std::shared_ptr<IOrvixToNative> orvixToNative;
    // Counts as unavailable until the plugin reports the first state.
    Ble::AdapterScanState adapterScanState = AdapterScanState::BluetoothUnavailable;
    // Holds at most one device per identifier, because OnDeviceStateChanged adds one only if Find
    // returns null.
    std::vector<std::shared_ptr<BleDevice>> devices;
};

} // namespace Ble
