#pragma once

#include "IAccessHandler.h"
#include "Panels.h"

#include <limits>

namespace Connection {

// An image that ships with the app.
struct DeviceFirmware {
    Voxa::DeviceType DeviceType;
    Voxa::VoxaRevision Revision;
    std::vector<std::uint8_t> FirmwareBytes;
};

struct ConnectionCenterConfiguration {
    bool ShouldAutoConnect = false; // the first hub that is found while none is connected
    bool HideAutoConnectViewWhenSucceeded = false;
    bool ShouldAutoUpgradeFw = false;
    std::vector<Voxa::DeviceType> AllowedDevices{}; // none: every kind
    int MaxDevices = 4;                             // 1 to 4 are used

    // In seconds. Below 0 the first never comes.
    float AutoConnectNoDeviceFoundTimeout = -1;
    float InterrogationTimeout = 20;
    float ScanTimeout = std::numeric_limits<float>::max();

    std::vector<DeviceFirmware> FirmwareLibrary{}; // the first entry for a kind of hub counts; empty: as packaged
    Connection::ViewFactories ViewFactories{};
    std::shared_ptr<const IDeviceSpriteProvider> DeviceSpriteProvider{};
};

// What the rest of the app knows of hubs that come and go.
class IConnectionCenter {
public:
    virtual ~IConnectionCenter() = default;

    virtual const ConnectionCenterConfiguration& Configuration() const = 0;
    // Applies at once, but for open panels and attempts under way.
    virtual void SetConfiguration(ConnectionCenterConfiguration configuration) = 0;

    // Looks for hubs, once the app may. False when it is busy with new firmware.
    virtual bool Start(bool shouldOpenViewOnNextScanning) = 0;
    virtual void OpenAutoConnect() = 0;
    virtual void OpenDeviceOverview() = 0;
    virtual void Close() = 0;
    virtual void OpenConnectionCenterDebugger() = 0;

    virtual std::vector<DevicePtr> IsConnectedTo() const = 0;
    virtual IConnectionHandler& ConnectionHandler() = 0;
    // Whether the hub would get new firmware as soon as it is connected.
    virtual bool GetShouldUpgradeFirmware(Voxa::IVoxaDevice& device) const = 0;

    Engine::Event<const AccessState&> OnAccessUpdated;
    Engine::Event<const ConnectionCenterEvent&> OnEvent;
};

} // namespace Connection
