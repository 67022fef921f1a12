#pragma once

#include "AutoConnectOrder.h"
#include "HubNumbers.h"
#include "VoxaDeviceConnector.h"
#include "connectioncenter/flow/IConnectionCenter.h"
#include "devicesdk/device/DeviceAddressLookup.h"

#include <set>

namespace Connection {

class ConnectionHandler final : public IConnectionHandler, public Engine::Trackable {
public:
    ConnectionHandler(Voxa::IVoxaDeviceManager& newManager, IAccessHandler& newAccessHandler,
                      const ConnectionCenterConfiguration& newConfiguration);

    void StartScanning() override;
    void ContinueScanning() override;
    void StopScanning() override;
    bool GetIsScanning() const override;
    void RequestConnectToDevice(DevicePtr device, std::function<void(bool)> onComplete) override;
    void RequestDisconnectFromDevice(DevicePtr device, std::function<void(bool)> onComplete) override;
    std::vector<DevicePtr> GetAllKnownVoxaDevices() const override;
    bool GetShouldAutoConnect() const override;
    bool IsNext(const Voxa::IVoxaDevice& device, bool isLookedFor) const override {
        return autoConnectOrder.IsNext(device, isLookedFor);
    }
    Voxa::IDeviceAddressLookup& GetDeviceAddressLookup() override { return addressLookup; }
    void MoveHubsUp() override { hubNumbers.MoveHubsUp(); }
    Voxa::IVoxaDeviceManager& VoxaSDK() override { return manager; }

    // Queues the visible hubs of allowed types to be reported as found again. Hubs that failed to connect come last.
    void QueueAllInSight();

private:
    void HandleDeviceStateUpdated(Voxa::IVoxaDevice& device, Voxa::DeviceState oldState, Voxa::DeviceState newState);
    void SendAway(Voxa::IVoxaDevice& device);
    void Abandon();
    void QueueFound(DevicePtr device);
    bool IsAllowed(const Voxa::IVoxaDevice& device) const;
    void ReportFoundDevices();
    static Engine::Routine ScanRoutine(Engine::Ref<ConnectionHandler> handler);
    static Engine::Routine Disconnect(Engine::Ref<ConnectionHandler> handler, DevicePtr device,
                                      std::function<void(bool)> onComplete);

    Voxa::IVoxaDeviceManager& manager;
    IAccessHandler& accessHandler;
    const ConnectionCenterConfiguration& configuration;
    Voxa::DeviceAddressLookup addressLookup{manager, Voxa::DeviceAddressLookup::hardMaxAddressLimit};
    HubNumbers hubNumbers{manager, addressLookup};
    AutoConnectOrder autoConnectOrder{manager, configuration};

    std::vector<DevicePtr> foundDevices; // not reported yet
    float secondsWithoutDevice = 0;
    Engine::RoutineHandle scanRoutine;
    bool isSearching = false; // stays true until `StopScanning`, even if the radio pauses

    std::vector<std::shared_ptr<VoxaDeviceConnector>> activeConnectors;
    // IDs of hubs that were being connected when the app lost a permission or Bluetooth. If one of these hubs becomes
    // ready later, a `ConnectedEvent` reports it.
    std::set<std::string> abandonedAttempts;
};

} // namespace Connection
