#pragma once

#include "DeviceListTracker.h"
#include "blebridge/IBleBridge.h"
#include "devicesdk/IFirmware.h"
#include "devicesdk/IVoxaDeviceManager.h"
#include "engine/scene/Component.h"

namespace Voxa {

// The only device manager of the app. It owns the hubs and runs their coroutines (`Engine::Routine`).
class VoxaDeviceManager final : public Engine::Component, public IVoxaDeviceManager, public IVoxaDeviceHost {
public:
    // Creates the manager, or returns the existing one. Without `firmware`, hubs that run their bootloader are ignored,
    // and firmware cannot be upgraded.
    static VoxaDeviceManager& Initialize(VoxaDeviceConfig config = {}, IFirmware* firmware = nullptr);
    static const Engine::Ref<VoxaDeviceManager>& Instance();
    static void Dispose();

    void Scan() override;
    void StopScanning() override;
    Voxa::BluetoothState BluetoothState() const override;
    DeviceManagerState ScanState() const override;

    DeviceList Devices() const override { return tracker.DevicesAsArray(); }
    DeviceList DevicesInState(DeviceState deviceState, bool includeBootLoaderDevices) const override {
        return tracker.DevicesInState(deviceState, includeBootLoaderDevices);
    }
    DeviceList DevicesConnected(bool connected) const override { return tracker.DevicesConnected(connected); }
    DeviceList ReadyDevices() const override { return tracker.ReadyDevices(); }
    std::shared_ptr<IVoxaDevice> FindVoxaDevice(std::string_view deviceID) const override {
        return tracker.FindVoxaDevice(deviceID);
    }
    void RefreshDeviceList() override { tracker.OrderDevicesByRSSI(); }

    void ConnectToDevice(IVoxaDevice& device) override;
    void ConnectToDevice(std::string_view voxaDeviceID);
    void DisconnectDevice(IVoxaDevice& device) override;
    void DisconnectDevice(std::string_view voxaDeviceID);
    void RequestDeviceToSwitchOff(IVoxaDevice& device) override;
    void RequestDeviceToDisconnect(IVoxaDevice& device) override;

    void FlashFirmware(const std::string& voxaDeviceID, FlashCompletionAction completionAction, FirmwareImage image,
                       OnFlashCompletion onCompletionFinished = {}) override;
    void StopFirmwareUpgradeProcess() override;
    DeviceFlashState FlashState() const override {
        // An upgrade counts as running from the moment when the hub is being prepared for it.
        if (flashPreparation.IsRunning())
            return DeviceFlashState::WaitingToConnectToBootLoader;
        return firmwareUpgradeProcess ? firmwareUpgradeProcess->FlashState() : DeviceFlashState::Idle;
    }
    std::shared_ptr<IFirmwareUpgradeProcess> GetFlashProcess() const override { return firmwareUpgradeProcess; }

    void ClearPersistedModeInformationCache() override;

    const VoxaDeviceConfig& Config() const override { return config; }
    Engine::Component& Runner() override { return *this; }
    void HandleDeviceStateUpdated(IVoxaDevice& device, DeviceState oldState, DeviceState newState) override;
    void DeviceDidDisconnect(IVoxaDevice& device, DeviceDisconnectReason reason) override;
    std::shared_ptr<IOADClient> MakeOADClient(const std::shared_ptr<Ble::IBleDevice>& bleDevice) override;

private:
    enum class ScanCommandSentStatus { StartScanSent, StopScanSent, NoOutstandingCommand };
    struct FlashOrder;

    void Start(std::shared_ptr<Ble::IBleBridge> newBridge);
    void SetScanning(bool enabled);
    DeviceListTracker::DevicePointer MakeDevice(const std::shared_ptr<Ble::IBleDevice>& bleDevice,
                                                std::string_view service);

    static Engine::Routine SwitchPortsOffAndFlash(Engine::Ref<VoxaDeviceManager> manager,
                                                  std::shared_ptr<FlashOrder> order);
    void StartProcess(FlashOrder& order);
    void FollowProcess(const std::shared_ptr<IFirmwareUpgradeProcess>& process,
                       const std::shared_ptr<AbstractVoxaDevice>& device);
    void CleanUpAfter(IFirmwareUpgradeProcess& process, AbstractVoxaDevice& device);
    void SwitchPortsOnAgain();
    bool IsFlashing() const { return firmwareUpgradeProcess || flashPreparation.IsRunning(); }

    VoxaDeviceConfig config;
    IFirmware* firmware = nullptr;
    std::shared_ptr<Ble::IBleBridge> bleBridge;
    DeviceListTracker tracker{[this](auto& bleDevice, auto service) { return MakeDevice(bleDevice, service); }};
    ScanCommandSentStatus scanCommandSentStatus = ScanCommandSentStatus::NoOutstandingCommand;
    std::shared_ptr<IFirmwareUpgradeProcess> firmwareUpgradeProcess;
    Engine::RoutineHandle flashPreparation; // waits until the ports are off, then starts the upgrade
    std::string hubWithoutPower;            // ID of the hub whose ports are switched off for an upgrade
};

} // namespace Voxa
