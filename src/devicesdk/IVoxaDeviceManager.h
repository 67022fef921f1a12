#pragma once

#include "FlashStates.h"
#include "IVoxaDevice.h"

namespace Voxa {

enum class DeviceManagerState { ScanRequested, Scanning, NotScanning, StopScanRequested };

// Tells whether Bluetooth is switched on. `MissingLocationPermission` is never reported, because permissions are
// requested elsewhere (`blebridge/permissions/`).
enum class BluetoothState { Unknown, On, Off, MissingLocationPermission };

// Finds hubs, connects to them and upgrades their firmware. All requests return immediately. Their results are reported
// by the events, on the main thread.
class IVoxaDeviceManager {
public:
    using DeviceList = std::vector<std::shared_ptr<IVoxaDevice>>;

    virtual void Scan() = 0;
    virtual void StopScanning() = 0;
    virtual Voxa::BluetoothState BluetoothState() const = 0;
    virtual DeviceManagerState ScanState() const = 0;

    // Returns the hubs that are visible or connected, in the order in which they were found. `RefreshDeviceList`
    // changes this order.
    virtual DeviceList Devices() const = 0;
    // These two functions return the hubs sorted by signal strength, the strongest signal first.
    virtual DeviceList DevicesInState(DeviceState deviceState, bool includeBootLoaderDevices) const = 0;
    virtual DeviceList DevicesConnected(bool connected) const = 0;
    // Returns the hubs that programs can use (see `IVoxaDevice::IsReady`), in the order in which they became ready.
    virtual DeviceList ReadyDevices() const = 0;
    // Returns the hub with this ID. If the hub is unknown, returns null and logs a warning.
    virtual std::shared_ptr<IVoxaDevice> FindVoxaDevice(std::string_view deviceID) const = 0;
    // Sorts the hubs that `Devices` returns by signal strength. Hubs that are found later come last.
    virtual void RefreshDeviceList() = 0;

    virtual void ConnectToDevice(IVoxaDevice& device) = 0;
    virtual void DisconnectDevice(IVoxaDevice& device) = 0;
    // These two functions ask the hub to switch off or disconnect by itself. The hub must not be in its bootloader.
    virtual void RequestDeviceToSwitchOff(IVoxaDevice& device) = 0;
    virtual void RequestDeviceToDisconnect(IVoxaDevice& device) = 0;

    // Starts a firmware upgrade. Call this only while `FlashState` is `Idle`: a call during an upgrade does not start
    // another one, and may cancel the one that is running.
    virtual void FlashFirmware(const std::string& voxaDeviceID, FlashCompletionAction completionAction,
                               FirmwareImage image, OnFlashCompletion onCompletionFinished = {}) = 0;
    virtual void StopFirmwareUpgradeProcess() = 0;
    virtual DeviceFlashState FlashState() const = 0;
    virtual std::shared_ptr<IFirmwareUpgradeProcess> GetFlashProcess() const = 0;

    VoxaDeviceSDKVersionInfo SDKVersionInfo() const { return {}; }
    virtual void ClearPersistedModeInformationCache() = 0;

    Engine::Event<DeviceManagerState> OnScanStateUpdated;
    Engine::Event<IVoxaDevice&, DeviceState, DeviceState> OnDeviceStateUpdated; // the old and the new state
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
