#pragma once

#include "PacketDropping.h"
#include "blebridge/IBleDevice.h"
#include "devicesdk/IOADClient.h"
#include "devicesdk/IVoxaDeviceHost.h"
#include "devicesdk/IVoxaVirtualServiceManager.h"

#include <optional>

namespace Voxa {

// A hub over its Bluetooth device, whatever it speaks: follows what the bridge reports and derives the hub's state.
class AbstractVoxaDevice : public IVoxaDevice {
public:
    AbstractVoxaDevice(std::shared_ptr<Ble::IBleDevice> newBleDevice, Engine::Ref<IVoxaDeviceHost> newHost)
        : bleDevice(std::move(newBleDevice)), host(std::move(newHost)) {}

    const std::string& DeviceID() const override { return bleDevice->ID(); }
    const std::string& DeviceName() const override { return deviceName; }
    DeviceSystemType SystemType() const override { return type.SystemType; }
    int SystemDeviceNumber() const override { return type.SystemDeviceNumber; }
    DeviceFunction SupportedFunctions() const override { return supportedFunctions; }
    DeviceState State() const override { return deviceState; }
    bool WillShutdown() const override { return willShutDown; }
    void SetWillShutdown(bool newWillShutDown) override;
    const VoxaDeviceInfo& DeviceInfo() const override { return deviceInfo; }
    const VoxaManufacturerData& ManufactureData() const override { return manufactureData; }
    bool ButtonPressed() const override { return buttonPressed; }
    int BatteryLevel() const override { return batteryLevel; }
    int RSSIValue() const override { return rssiValue; }
    int HubCalculatedRSSIValue() const override { return hubCalculatedRssiValue; }
    int SpeakerVolumeValue() const { return speakerVolumeValue; }
    int WriteMTUSize() const override { return writeMTUSize; }
    int LastConnectedNetworkId() const override { return lastConnectedNetworkId; }
    IVoxaVirtualServiceManager* VirtualServiceManger() const override { return virtualServiceManger.get(); }
    const std::vector<BehaviourType>& DeviceBehaviours() const override { return deviceBehaviours; }
    void SetDeviceBehaviours(std::vector<BehaviourType> types) override { deviceBehaviours = std::move(types); }

    // Follows the Bluetooth device from now on, beginning with what is known of it.
    void Subscribe();
    void Unsubscribe();
    // Looks anew whether the hub can be seen.
    void UpdateVisibility();

    void Connect();
    void Disconnect();
    // The hub is about to close the connection on request: that is no loss.
    void MarkAsExpectingConnectionToClose() { expectingConnectionToClose = true; }
    Ble::DeviceConnectionState ConnectionState() const { return connectionState; }
    Ble::SendStrategy SendStrategyForDevice() const;
    void SetNoAckParameters(NoAckParameters parameters);
    // The answer comes as `OnWriteMTUSizeReceived`.
    void GetWriteMTUSize();
    void RequestMTUSize(int mtuSize) { bleDevice->RequestMTUSize(mtuSize); }

    void SendPacket(Ble::ByteView data, const std::optional<PacketDroppingInfo>& packetDroppingInfo = {});
    // `PacketTransmitted` gets the number once the packet is out.
    void SendPacketWithFeedback(Ble::ByteView data, int seqNr, bool useSoftAck);

    // Computes the state anew, for a derived class whose connected state changed.
    void UpdateDeviceState();
    void DidGetAllHubProperties() { OnDeviceInfoUpdated(*this, deviceInfo); }
    void FirmwareTransferStarted();

    // For hubs that take firmware over the air; none for others.
    const std::shared_ptr<IOADClient>& OADClient() const { return oadClient; }

    int SortingKey = 0; // the place in the list of hubs

    Engine::Event<IVoxaDevice&, int> OnSpeakerOnVolumeUpdated;
    Engine::Event<IVoxaDevice&, DeviceDisconnectReason> OnDisconnected;

protected:
    // None when the device manager is gone.
    IVoxaDeviceHost* Host() const { return host.Get(); }

    // The service and the characteristic that the hub talks through, in lower case.
    virtual std::string_view BTServiceUUID() const = 0;
    virtual std::string_view BTCharacteristicUUID() const = 0;
    virtual void ManufacturerDataUpdated(const std::optional<Ble::Bytes>& data) = 0;
    virtual void ReceivedPacket(Ble::ByteView data) = 0;
    virtual void PacketTransmitted(int /*sequenceNumber*/) {}
    virtual void DidConnect() = 0;
    virtual void DidDisconnect() = 0;
    virtual DeviceState ComputeConnectedDeviceState() const = 0;

    // An empty name changes nothing.
    void SetDeviceName(const std::string& name);
    void SetButtonPressed(bool pressed);
    // These are told on every report, changed or not.
    void SetBatteryLevel(int level);
    void SetHubCalculatedRSSIValue(int rssi);
    void SetSpeakerVolumeValue(int volume);
    void SetSystemTypeID(std::uint8_t advertisedType) { type = DeviceType::FromAdvertisedByte(advertisedType); }

    VoxaDeviceInfo deviceInfo;
    VoxaManufacturerData manufactureData;
    DeviceFunction supportedFunctions = DeviceFunction::Unknown;
    int lastConnectedNetworkId = -1;
    std::unique_ptr<IVoxaVirtualServiceManager> virtualServiceManger;

private:
    void UpdateName();
    void UpdateRSSI();
    void UpdateManufacturerData();
    void UpdateOADClient();
    void UpdateConnectionState();
    void HandleConnected();
    void HandleDisconnected();
    void HandlePacketReceived(const Ble::PacketReceivedEventArgs& args);
    void HandlePacketTransmitted(const Ble::PacketTransmittedEventArgs& args);
    void HandlePacketDropped(const Ble::PacketDroppedEventArgs& args);
    void HandleWriteMTUSize(const Ble::WriteMTUSizeEventArgs& args);
    DeviceState ComputeDeviceState() const;
    bool IsOwn(const Ble::PacketEventArgs& args) const;
    bool Behaves(BehaviourType behaviour) const;

    const std::shared_ptr<Ble::IBleDevice> bleDevice;
    const Engine::Ref<IVoxaDeviceHost> host;
    std::vector<Engine::Connection> subscriptions;
    std::shared_ptr<IOADClient> oadClient;

    std::string deviceName;
    DeviceType type;
    bool buttonPressed = false;
    int batteryLevel = 0, rssiValue = 0, hubCalculatedRssiValue = 0, speakerVolumeValue = 0, writeMTUSize = -1;

    Ble::DeviceVisibilityState visibilityState = Ble::DeviceVisibilityState::Invisible;
    Ble::DeviceConnectionState connectionState = Ble::DeviceConnectionState::Disconnected;
    DeviceState deviceState = DeviceState::DisconnectedNotAdvertising;
    bool expectingConnectionToClose = false, willShutDown = false;

    PacketDroppedMap packetDroppedMap;
    std::vector<BehaviourType> deviceBehaviours;
};

} // namespace Voxa
