#pragma once

#include "IAccessHandler.h"
#include "Panels.h"

#include <limits>

namespace Connection {

// A firmware image for one type of hub.
struct DeviceFirmware {
    Voxa::DeviceType DeviceType;
    Voxa::VoxaRevision Revision;
    std::vector<std::uint8_t> FirmwareBytes;
};

struct ConnectionCenterConfiguration {
    bool ShouldAutoConnect = false; // connects a hub that is found while none is connected
    bool HideAutoConnectViewWhenSucceeded = false;
    bool ShouldAutoUpgradeFw = false;
    std::vector<Voxa::DeviceType> AllowedDevices{}; // types of hubs that a search finds; empty: all types
    int MaxDevices = 4;                             // clamped to 1 to 4

    // These timeouts are in seconds. A negative `AutoConnectNoDeviceFoundTimeout` disables this timeout.
    float AutoConnectNoDeviceFoundTimeout = -1;
    float InterrogationTimeout = 20;
    float ScanTimeout = std::numeric_limits<float>::max();

    // The firmware that the app can install on hubs. Only the first entry for each type of hub is used. If the library
    // is empty, the packaged firmware is loaded.
    std::vector<DeviceFirmware> FirmwareLibrary{};
    Connection::ViewFactories ViewFactories{};
    std::shared_ptr<const IDeviceSpriteProvider> DeviceSpriteProvider{};
};

// The app's interface to the connection center, which finds and connects hubs and upgrades their firmware.
class IConnectionCenter {
public:
    virtual ~IConnectionCenter() = default;

    virtual const ConnectionCenterConfiguration& Configuration() const = 0;
    // Replaces the settings. Panels that are open and connection attempts that are under way may keep the old settings.
    virtual void SetConfiguration(ConnectionCenterConfiguration configuration) = 0;

    // Starts to search for hubs. Returns false if the search cannot start now, for example during a firmware upgrade.
    // If permissions are missing, asks for them first and returns true.
    virtual bool Start(bool shouldOpenViewOnNextScanning) = 0;
    virtual void OpenAutoConnect() = 0;
    virtual void OpenDeviceOverview() = 0;
    virtual void Close() = 0;
    virtual void OpenConnectionCenterDebugger() = 0;

    virtual std::vector<DevicePtr> IsConnectedTo() const = 0;
    virtual IConnectionHandler& ConnectionHandler() = 0;
    // Returns whether this hub is due for an automatic firmware upgrade. The hub must be connected, because it reports
    // its firmware version only after connecting.
    virtual bool GetShouldUpgradeFirmware(Voxa::IVoxaDevice& device) const = 0;

    Engine::Event<const AccessState&> OnAccessUpdated;
    Engine::Event<const ConnectionCenterEvent&> OnEvent;
};

} // namespace Connection
