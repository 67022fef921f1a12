#pragma once

#include "FlashStates.h"
#include "IVoxaDevice.h"

namespace Voxa {

enum class DeviceManagerState { ScanRequested, Scanning, NotScanning, StopScanRequested };

// The last is never reported: permissions are asked for elsewhere.
enum class BluetoothState { Unknown, On, Off, MissingLocationPermission };

// All hubs around, and what can be done with one. Nothing here waits: what comes of a request is told by the events,
// on the main thread.
class IVoxaDeviceManager {
public:
    using DeviceList = std::vector<std::shared_ptr<IVoxaDevice>>;

    virtual void Scan() = 0;
    virtual void StopScanning() = 0;
    virtual Voxa::BluetoothState BluetoothState() const = 0;
    virtual DeviceManagerState ScanState() const = 0;

    // Those that can be seen or are connected, in the order of the list on screen.
    virtual DeviceList Devices() const = 0;
    // Both with the strongest signal first.
    virtual DeviceList DevicesInState(DeviceState deviceState, bool includeBootLoaderDevices) const = 0;
    virtual DeviceList DevicesConnected(bool connected) const = 0;
    // Those with their normal firmware that can be used, in the order in which they became ready.
    virtual DeviceList ReadyDevices() const = 0;
    // None, and a warning, for one that is not known.
    virtual std::shared_ptr<IVoxaDevice> FindVoxaDevice(std::string_view deviceID) const = 0;
    // Sorts the list by signal strength.
    virtual void RefreshDeviceList() = 0;

    virtual void ConnectToDevice(IVoxaDevice& device) = 0;
    virtual void DisconnectDevice(IVoxaDevice& device) = 0;
    // Asks the hub itself, which must run its normal firmware.
    virtual void RequestDeviceToSwitchOff(IVoxaDevice& device) = 0;
    virtual void RequestDeviceToDisconnect(IVoxaDevice& device) = 0;

    // One at a time. While one runs, a further request ends it, if anybody listens for failures, and starts none.
    virtual void FlashFirmware(const std::string& voxaDeviceID, FlashCompletionAction completionAction,
                               FirmwareImage image, OnFlashCompletion onCompletionFinished = {}) = 0;
    virtual void StopFirmwareUpgradeProcess() = 0;
    virtual DeviceFlashState FlashState() const = 0;
    virtual std::shared_ptr<IFirmwareUpgradeProcess> GetFlashProcess() const = 0;

    VoxaDeviceSDKVersionInfo SDKVersionInfo() const { return {}; }
    virtual void ClearPersistedModeInformationCache() = 0;

    Engine::Event<DeviceManagerState> OnScanStateUpdated;
    Engine::Event<IVoxaDevice&, DeviceState, DeviceState> OnDeviceStateUpdated; // old, new
    Engine::Event<IVoxaDevice&, DeviceDisconnectReason> OnDeviceDisconnected;
    Engine::Event<> OnPacketSent;
    Engine::Event<> OnPacketReceived;
    Engine::Event<> OnPacketDropped;
    Engine::Event<DeviceFlashState> OnDeviceFlashStateUpdated;
    Engine::Event<FlashErrorCode, const std::string&> OnDeviceFlashFailed;
    Engine::Event<float> OnFlashProgressPercentageUpdated;
    Engine::Event<IFirmwareUpgradeProcess&, int> OnSizeOfFlashFileUpdated; // bytes

protected:
    virtual ~IVoxaDeviceManager() = default;
};

} // namespace Voxa
