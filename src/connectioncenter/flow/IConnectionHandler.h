#pragma once

#include "ConnectionCenterEvent.h"
#include "devicesdk/IDeviceAddressLookup.h"
#include "devicesdk/IVoxaDeviceManager.h"
#include "engine/core/Guard.h"

namespace Connection {

// Points to a hub. A hub that reappears may be a new object, so compare hubs by `DeviceID`.
using DevicePtr = std::shared_ptr<Voxa::IVoxaDevice>;

// Finds, connects and disconnects hubs, as `StateHandler` and the panels request.
class IConnectionHandler {
public:
    virtual ~IConnectionHandler() = default;

    // Starts a search because the user is looking for hubs. Auto-connect may now connect hubs that it ignored
    // before, because they may belong to somebody else (see `AutoConnectOrder`). Visible hubs are reported again, even
    // if the radio is already scanning.
    virtual void StartScanning() = 0;
    // Resumes a search that was interrupted, for example by a connection attempt. Auto-connect continues to ignore the
    // hubs that it ignored before.
    virtual void ContinueScanning() = 0;
    virtual void StopScanning() = 0;
    virtual bool GetIsScanning() const = 0;

    // Starts to connect the hub. `onComplete` receives whether the hub was connected. It is never called if the app
    // loses a permission or Bluetooth during the attempt, or if another attempt to connect the same hub is already
    // under way.
    virtual void RequestConnectToDevice(DevicePtr device, std::function<void(bool)> onComplete) = 0;
    // Switches the hub off. A hub in its bootloader is only disconnected.
    virtual void RequestDisconnectFromDevice(DevicePtr device, std::function<void(bool)> onComplete) = 0;

    // Returns the hubs that are visible or connected, followed by absent hubs that still have an address (see
    // `IDeviceAddressLookup`).
    virtual std::vector<DevicePtr> GetAllKnownVoxaDevices() const = 0;
    // Returns whether auto-connect is switched on and no hub is connected.
    virtual bool GetShouldAutoConnect() const = 0;
    // Returns whether this hub may be connected automatically now. `AutoConnectOrder` has the rules.
    virtual bool IsNext(const Voxa::IVoxaDevice& device, bool isLookedFor) const = 0;
    virtual Voxa::IDeviceAddressLookup& GetDeviceAddressLookup() = 0;
    // If no connected hub has the first address, gives this address to the next hub, and the following addresses to the
    // others. Most programs only use the hub with the first address.
    virtual void MoveHubsUp() = 0;
    virtual Voxa::IVoxaDeviceManager& VoxaSDK() = 0;

    Engine::Event<const ConnectionCenterEvent&> OnUpdated;
    // Raises `OnUpdated`. Exceptions of listeners are logged and do not interrupt a search or a connection attempt.
    void Tell(const ConnectionCenterEvent& event) const {
        Engine::Guard("a connection center event", [&] { OnUpdated(event); });
    }
    // Reports each hub that advertises and has an allowed type. This continues after `StopScanning`. Hubs that failed
    // to connect are usually reported last.
    Engine::Event<const DevicePtr&> OnDeviceFound;
    Engine::Event<> OnNoDeviceFound;
};

} // namespace Connection
