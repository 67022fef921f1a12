#pragma once

#include "devicesdk/device/AbstractVoxaDevice.h"
#include "devicesdk/interrogation/ConnectInterrogationTimer.h"
#include "devicesdk/protocol/BootloaderMessages.h"

namespace Firmware {

// A hub that runs its bootloader: it takes new firmware and can do nothing else.
class V3BootloaderDevice final : public Voxa::AbstractVoxaDevice {
public:
    using AbstractVoxaDevice::AbstractVoxaDevice;

    bool IsBootLoader() const override { return true; }
    Voxa::DeviceCompatibleProtocolSpecificationVersionType CompatibleProtocolSpecification() const override {
        return Voxa::DeviceCompatibleProtocolSpecificationVersionType::VQDeviceCompatibleProtocolVersionBootLoaderV3x;
    }
    bool IsAlertHigh(Voxa::HubAlertType) const override { return false; }

    // These functions throw, because a bootloader does not support them.
    bool IsValidDeviceNameLength(std::string_view) const override { Refuse(); }
    void UpdateDeviceName(std::string_view) override { Refuse(); }
    void SetConnectedNetworkID(int) override { Refuse(); }
    void EnableBusyIndication(bool) override { Refuse(); }
    void EnableValueUpdates(bool, Voxa::ValueEnableUpdateType) override { Refuse(); }
    void UpdateValueForType(Voxa::ValueUpdateType) override { Refuse(); }
    void ResetValueForType(Voxa::ValueResetType) override { Refuse(); }
    void SetupVirtualMotorPair(int, int) override { Refuse(); }
    void DisconnectVirtualMotorPair(int) override { Refuse(); }

    ServiceList Services() const override { return {}; }
    ServiceList InterternalServices() const override { return {}; }
    ServiceList ExternalServices() const override { return {}; }
    std::shared_ptr<Voxa::IVoxaService> FindService(Voxa::IOType, bool) const override { return nullptr; }
    std::shared_ptr<Voxa::IVoxaService> FindService(int) const override { return nullptr; }
    std::shared_ptr<Voxa::IVoxaService> FindVirtualService(int, int) const override { return nullptr; }

    // If there is a `sequenceNumber`, `OnPacketSent` reports it when the packet has been transmitted.
    void SendMessage(const Voxa::Bootloader::DownstreamMessage& message, std::optional<int> sequenceNumber = {},
                     bool useSoftAck = false);

    Engine::Event<const Voxa::Bootloader::UpstreamMessage&> OnReceivedMessage;
    Engine::Event<int> OnPacketSent;

protected:
    std::string_view BTServiceUUID() const override { return Ble::Constants::HUBKIT::V3_BOOTLOADER_SERVICE; }
    std::string_view BTCharacteristicUUID() const override {
        return Ble::Constants::HUBKIT::V3_BOOTLOADER_CHARACTERISTIC;
    }
    void ManufacturerDataUpdated(const std::optional<Ble::Bytes>& data) override;
    void ReceivedPacket(Ble::ByteView data) override;
    void PacketTransmitted(int sequenceNumber) override;
    void DidConnect() override;
    void DidDisconnect() override;
    Voxa::DeviceState ComputeConnectedDeviceState() const override;

private:
    enum class Interrogation { None, Running, Over };

    [[noreturn]] static void Refuse();
    void HandleInfo(const Voxa::Bootloader::GetInfoResp& info);
    void HandleInterrogationEnd(bool success);

    Interrogation interrogation = Interrogation::None;
    std::shared_ptr<Voxa::ConnectInterrogationTimer> interrogationTimer;
    bool infoIsAwaited = false;
};

} // namespace Firmware
