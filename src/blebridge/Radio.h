#pragma once

#include "Settings.h"
#include "Types.h"

// A Bluetooth Low Energy adapter as `RadioPlugin` drives it: the device's own, or one that simulated hubs answer.
// It only does what it is told; queues, order, time limits and the line protocol are the plugin's. Everything happens
// on the main thread, and a report may come inside a call.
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
    std::optional<Bytes> ManufacturerData; // without the company identifier
};

enum class RadioState { Unavailable, Off, On };

class IRadioListener {
public:
    virtual void OnStateChanged(RadioState state) = 0;
    // Scanning has begun, or has ended for whatever reason.
    virtual void OnScanningChanged(bool scanning) = 0;
    virtual void OnAdvertisement(const Advertisement& advertisement) = 0;
    // The link is up, its services are known and the notifications of the filter are on.
    virtual void OnConnected(const std::string& deviceID, int mtu) = 0;
    // The link is down, or a connection attempt has failed.
    virtual void OnDisconnected(const std::string& deviceID, const std::string& error) = 0;
    virtual void OnMtuChanged(const std::string& deviceID, int mtu) = 0;
    virtual void OnNotification(const std::string& deviceID, const Characteristic& characteristic, ByteView data) = 0;
    // The one write under way has ended.
    virtual void OnWritten(const std::string& deviceID, bool success) = 0;

protected:
    ~IRadioListener() = default;
};

class IRadio {
public:
    virtual ~IRadio() = default;

    // Comes once, before anything else, and reports the state.
    virtual void Start(IRadioListener& listener, const BleSettings::Filtering& filter) = 0;
    // Reports `OnScanningChanged` with what came of it, changed or not.
    virtual void SetScanning(bool enabled) = 0;
    virtual void Connect(const std::string& deviceID) = 0;
    // Reports `OnDisconnected` when the link is down.
    virtual void Disconnect(const std::string& deviceID) = 0;
    // Reports `OnWritten`: for an acknowledged write when the device has answered. The next write waits for it.
    virtual void Write(const std::string& deviceID, const Characteristic& characteristic, ByteView data,
                       bool acknowledged) = 0;
    // Reports `OnMtuChanged` with what the link uses from now on, changed or not.
    virtual void RequestMtu(const std::string& deviceID, int mtu) = 0;
};

} // namespace Ble
