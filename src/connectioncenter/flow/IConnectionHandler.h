#pragma once

#include "ConnectionCenterEvent.h"
#include "devicesdk/IDeviceAddressLookup.h"
#include "devicesdk/IVoxaDeviceManager.h"
#include "engine/core/Guard.h"

namespace Connection {

// The same hub can come back as another object: compare them by `DeviceID`.
using DevicePtr = std::shared_ptr<Voxa::IVoxaDevice>;

// Finds, connects and disconnects hubs for the flow and the panels.
class IConnectionHandler {
public:
    virtual ~IConnectionHandler() = default;

    // Somebody looks for hubs. Those in sight count as found once more, also when it scans already.
    virtual void StartScanning() = 0;
    // Scans on, after something else had to be done.
    virtual void ContinueScanning() = 0;
    virtual void StopScanning() = 0;
    virtual bool GetIsScanning() const = 0;

    // The completion tells whether it came about; it never comes when the access to Bluetooth is lost meanwhile.
    virtual void RequestConnectToDevice(DevicePtr device, std::function<void(bool)> onComplete) = 0;
    // Switches the hub off, unless it runs its bootloader.
    virtual void RequestDisconnectFromDevice(DevicePtr device, std::function<void(bool)> onComplete) = 0;

    // Those around, then those that are away and keep their address.
    virtual std::vector<DevicePtr> GetAllKnownVoxaDevices() const = 0;
    // Whether the next hub found shall be connected without being asked for.
    virtual bool GetShouldAutoConnect() const = 0;
    // Whether that may be this one, now. `AutoConnectOrder` has the rules.
    virtual bool IsNext(const Voxa::IVoxaDevice& device, bool isLookedFor) const = 0;
    virtual Voxa::IDeviceAddressLookup& GetDeviceAddressLookup() = 0;
    // If exactly one hub is ready, it gets the first number, even if it was the second beside another one. Most
    // programs speak to the first hub only.
    virtual void MakeOnlyHubFirst() = 0;
    virtual Voxa::IVoxaDeviceManager& VoxaSDK() = 0;

    Engine::Event<const ConnectionCenterEvent&> OnUpdated;
    // A listener's error ends neither a search nor an attempt.
    void Tell(const ConnectionCenterEvent& event) const {
        Engine::Guard("a connection center event", [&] { OnUpdated(event); });
    }
    // While scanning: each hub of an allowed kind that can be connected, in the order in which they appeared.
    Engine::Event<const DevicePtr&> OnDeviceFound;
    Engine::Event<> OnNoDeviceFound;
};

} // namespace Connection
