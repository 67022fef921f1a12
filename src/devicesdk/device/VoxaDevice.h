/*
 * Declares the device class for hubs in normal operation. Its public functions serve the
 * application and the rest of the SDK, the protected overrides are the points where the base class
 * reports connection, packets and advertised data, and the private handlers each take one kind of
 * parsed message. Services and interrogation belong to a single connection and are given up when
 * it ends.
 */
#pragma once

#include "AbstractVoxaDevice.h"
#include "devicesdk/protocol/Messages.h"

#include <map>

namespace Voxa {

// These two classes are used here only through shared pointers, so a declaration is enough and
// their headers are included in the source file.
class DeviceInterrogationState;
class VoxaService;

// A hub that runs its normal firmware and speaks the hub protocol.
class VoxaDevice final : public AbstractVoxaDevice {
public:
    // Counted in bytes of UTF-8. `IsValidDeviceNameLength` refuses longer names, while
    // `UpdateDeviceName` shortens them.
    static constexpr std::size_t maxDeviceNameBytes = 14;

    VoxaDevice(std::shared_ptr<Ble::IBleDevice> newBleDevice, Engine::Ref<IVoxaDeviceHost> newHost);
    ~VoxaDevice() override;

    // False as long as there is no OAD client.
    bool IsBootLoader() const override { return OADClient() && OADClient()->IsBootLoader(); }
    DeviceCompatibleProtocolSpecificationVersionType CompatibleProtocolSpecification() const override {
        return DeviceCompatibleProtocolSpecificationVersionType::VQDeviceCompatibleProtocolVersionV3x;
    }
    bool IsAlertHigh(HubAlertType type) const override;

    bool IsValidDeviceNameLength(std::string_view name) const override;
    void UpdateDeviceName(std::string_view name) override;
    // Throws `std::invalid_argument` if the ID does not fit into one byte.
    void SetConnectedNetworkID(int networkID) override;
    void EnableBusyIndication(bool enable) override;
    void EnableValueUpdates(bool enable, ValueEnableUpdateType type) override;
    void UpdateValueForType(ValueUpdateType type) override;
    void ResetValueForType(ValueResetType type) override;
    void SetupVirtualMotorPair(int portID1, int portID2) override;
    void DisconnectVirtualMotorPair(int portID) override;
    void SetSpeakerVolume(int volume); // percent
    void RequestSpeakerVolume();
    // Each of the following four requests makes the hub end the connection.
    void RequestToSwitchOff();
    void RequestToDisconnect();
    void RequestReboot();
    void RequestToGoIntoFlashLoaderMode();

    ServiceList Services() const override;
    ServiceList InterternalServices() const override;
    ServiceList ExternalServices() const override;
    std::shared_ptr<IVoxaService> FindService(IOType type, bool virtualConnection) const override;
    std::shared_ptr<IVoxaService> FindService(int portID) const override;
    // The two ports may be given in either order.
    std::shared_ptr<IVoxaService> FindVirtualService(int portID1, int portID2) const override;

    // Other classes of the device SDK, such as the interrogation and the services, call the following functions.

    bool IsServiceSupported(IOType type) const;
    // Does nothing while there is no interrogation, so that a service that is ready too late does
    // not join a closed connection.
    void AddService(const std::shared_ptr<VoxaService>& service);
    // Does nothing if no service has this port.
    void RemoveService(int portID);
    void SendMessage(const VoxaMessage& message, const std::optional<PacketDroppingInfo>& packetDroppingInfo = {});

protected:
    void AfterConstruction() override;

    std::string_view BTServiceUUID() const override { return Ble::Constants::HUBKIT::V3_SERVICE; }
    std::string_view BTCharacteristicUUID() const override { return Ble::Constants::HUBKIT::V3_CHARACTERISTIC; }
    void ManufacturerDataUpdated(const std::optional<Ble::Bytes>& data) override;
    void ReceivedPacket(Ble::ByteView data) override;
    void DidConnect() override;
    void DidDisconnect() override;
    DeviceState ComputeConnectedDeviceState() const override;

private:
    void HandleOwnState(IVoxaDevice& device, DeviceState oldState, DeviceState newState);

    void HandleMessage(const VoxaMessage& message);
    void HandleHubProperty(const MessageHubProperty& message);
    void StoreHubProperty(HubProperty property, const Bytes& payload);
    void HandleHubAlert(const MessageHubAlert& message);
    void HandleHubAction(HubAction action);
    void HandleError(const MessageError& message);
    void HandlePortValue(const MessagePortValueSingle& message);
    void HandleFeedback(const MessagePortOutputCommandFeedback& message);

    void Ask(HubProperty property, HubPropertyOperation operation, Bytes payload = {});
    void Ask(HubAlert alert, HubAlertOperation operation);
    void AskToLeave(const VoxaMessage& message);
    // Returns null if no service has this port.
    std::shared_ptr<VoxaService> FindOwnService(int portID) const;
    ServiceList ServicesWhere(const std::function<bool(const IVoxaService&)>& fits) const;

    // The last state that the hub has reported for each alert. A missing entry counts as low.
    std::map<HubAlert, bool> alerts;
    std::shared_ptr<DeviceInterrogationState> interrogationState; // null while disconnected
    // Filled by `AddService`. `DidDisconnect` empties the list before it resets the services.
    std::vector<std::shared_ptr<VoxaService>> services;
};

} // namespace Voxa
