#pragma once

#include "Settings.h"
#include "Types.h"

// The interface between `RadioPlugin` and a Bluetooth Low Energy adapter: the device's own, or a simulated one. A radio
// only executes calls. `RadioPlugin` takes care of queues, order, timeouts and the line protocol. Everything happens on
// the main thread, and a radio may call its listener inside a call from the plugin.
namespace Ble {

struct Characteristic {
    Guid Service;
    Guid Id;
    friend auto operator<=>(const Characteristic&, const Characteristic&) = default;
};

struct Advertisement {
    std::string DeviceID;
    std::optional<std::string> Name;
    std::vector<Guid> Services;
    int Rssi = 0;
    std::optional<Bytes> ManufacturerData; // the bytes after the company identifier
};

enum class RadioState { Unavailable, Off, On };

class IRadioListener {
public:
    virtual void OnStateChanged(RadioState state) = 0;
    // Scanning has begun or ended, whether this was requested or not.
    virtual void OnScanningChanged(bool scanning) = 0;
    virtual void OnAdvertisement(const Advertisement& advertisement) = 0;
    // The device is connected, its services are known, and its notifications are enabled (see
    // `GattCharacteristic::NotifyValue`).
    virtual void OnConnected(const std::string& deviceID, int mtu) = 0;
    // The device is disconnected, or an attempt to connect it has failed.
    virtual void OnDisconnected(const std::string& deviceID, const std::string& error) = 0;
    virtual void OnMtuChanged(const std::string& deviceID, int mtu) = 0;
    virtual void OnNotification(const std::string& deviceID, const Characteristic& characteristic, ByteView data) = 0;
    // The current write has ended. There is only one at a time for each device.
    virtual void OnWritten(const std::string& deviceID, bool success) = 0;

protected:
    ~IRadioListener() = default;
};

class IRadio {
public:
    virtual ~IRadio() = default;

    // Starts the radio. Must be called once, before any other function. `OnStateChanged` then reports the state of the
    // adapter.
    virtual void Start(IRadioListener& listener, const BleSettings::Filtering& filter) = 0;
    // Starts or stops scanning. After a start, `OnScanningChanged` reports whether the radio is scanning, even if it
    // already was.
    virtual void SetScanning(bool enabled) = 0;
    virtual void Connect(const std::string& deviceID) = 0;
    // Starts to disconnect the device. `OnDisconnected` reports when the connection has ended.
    virtual void Disconnect(const std::string& deviceID) = 0;
    // Sends a packet to the device, and calls `OnWritten` when the write has ended. An acknowledged write ends when the
    // device has responded. The next write to this device waits for `OnWritten`.
    virtual void Write(const std::string& deviceID, const Characteristic& characteristic, ByteView data,
                       bool acknowledged) = 0;
    // Asks for another MTU, the largest size of a packet. `OnMtuChanged` reports the MTU that the connection uses from
    // now on, even if it has not changed.
    virtual void RequestMtu(const std::string& deviceID, int mtu) = 0;
};

} // namespace Ble
