#pragma once

#include "PacketDropping.h"
#include "blebridge/IBleDevice.h"
#include "devicesdk/IOADClient.h"
#include "devicesdk/IVoxaDeviceHost.h"
#include "devicesdk/IVoxaVirtualServiceManager.h"

#include <optional>

namespace Voxa {

// The base class of hubs, whatever protocol they use. It follows the events of the Bluetooth device and derives the
// hub's state from them.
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

    // Subscribes to the events of the Bluetooth device and reads its current values.
    void Subscribe();
    void Unsubscribe();
    void UpdateVisibility();

    void Connect();
    void Disconnect();
    // Makes the next disconnect count as `Closed`, not as `ConnectionLost`. Call this when the hub was asked to close
    // the connection.
    void MarkAsExpectingConnectionToClose() { expectingConnectionToClose = true; }
    Ble::DeviceConnectionState ConnectionState() const { return connectionState; }
    Ble::SendStrategy SendStrategyForDevice() const;
    void SetNoAckParameters(NoAckParameters parameters);
    // Asks for the size of the largest packet that can be sent. `OnWriteMTUSizeReceived` reports the answer.
    void GetWriteMTUSize();
    void RequestMTUSize(int mtuSize) { bleDevice->RequestMTUSize(mtuSize); }

    void SendPacket(Ble::ByteView data, const std::optional<PacketDroppingInfo>& packetDroppingInfo = {});
    // Sends a packet. `PacketTransmitted` is called with `seqNr` once the Bluetooth adapter has sent it.
    void SendPacketWithFeedback(Ble::ByteView data, int seqNr, bool useSoftAck);

    // Determines the hub's state again, and reports it if it has changed. Derived classes call this when the result of
    // `ComputeConnectedDeviceState` may be different.
    void UpdateDeviceState();
    void DidGetAllHubProperties() { OnDeviceInfoUpdated(*this, deviceInfo); }
    void FirmwareTransferStarted();

    // Returns the object that sends firmware to the hub by over-the-air download, or null if the hub does not support
    // this.
    const std::shared_ptr<IOADClient>& OADClient() const { return oadClient; }

    int SortingKey = 0; // the hub's place in the result of `DeviceListTracker::DevicesAsArray`

    Engine::Event<IVoxaDevice&, int> OnSpeakerOnVolumeUpdated;
    Engine::Event<IVoxaDevice&, DeviceDisconnectReason> OnDisconnected;

protected:
    // Returns the device manager, or null if it no longer exists.
    IVoxaDeviceHost* Host() const { return host.Get(); }

    // The UUIDs of the service and the characteristic for communication with the hub, in lower case.
    virtual std::string_view BTServiceUUID() const = 0;
    virtual std::string_view BTCharacteristicUUID() const = 0;
    virtual void ManufacturerDataUpdated(const std::optional<Ble::Bytes>& data) = 0;
    virtual void ReceivedPacket(Ble::ByteView data) = 0;
    virtual void PacketTransmitted(int /*sequenceNumber*/) {}
    virtual void DidConnect() = 0;
    virtual void DidDisconnect() = 0;
    virtual DeviceState ComputeConnectedDeviceState() const = 0;

    // Changes the name under which the app shows the hub. An empty name is ignored.
    void SetDeviceName(const std::string& name);
    void SetButtonPressed(bool pressed);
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
