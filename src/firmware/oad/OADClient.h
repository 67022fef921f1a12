#pragma once

#include "OADImage.h"
#include "OADTransferStats.h"
#include "blebridge/IBleDevice.h"
#include "devicesdk/IOADClient.h"
#include "devicesdk/protocol/Bytes.h"

namespace Firmware {

// Sends an image to a hub over the air. The hub requests one block at a time, and the client sends the block
// immediately, while it handles the request.
class OADClient final : public Voxa::IOADClient {
public:
    explicit OADClient(std::shared_ptr<Ble::IBleDevice> newBleDevice) : bleDevice(std::move(newBleDevice)) {}

    std::uint32_t OADDeviceID() const override { return deviceID; }
    bool IsBootLoader() const override { return isBootLoader; }
    void SetIsBootLoader(bool newIsBootLoader) override { isBootLoader = newIsBootLoader; }
    OADTransferStats& TransferStats() override { return transferStats; }

    void HandleInterrogationCompleted() override;
    void StartOAD(std::shared_ptr<OADImageReader> newImage, ImageDataType newType) override;
    void CancelOAD() override;

protected:
    void AfterConstruction() override;

private:
    enum class Command : std::uint8_t {
        GetBlockSize = 0x01,
        StartProcess = 0x03,
        EnableImage = 0x04,
        Cancel = 0x05,
        GetDeviceType = 0x10,
        BlockRequest = 0x12, // sent by the hub, never by the app
    };

    void HandleConnection();
    void HandlePacket(const Ble::PacketReceivedEventArgs& args);
    void HandleControl(Voxa::ByteReader reply);
    void HandleIdentify(std::uint8_t status);
    void HandleBlockSize(std::uint16_t length);
    void HandleBlockRequest(std::uint8_t status, std::uint32_t block);
    void HandleEnabled(std::uint8_t status);
    void SendBlock();
    void FinishImage();

    void Send(std::string_view characteristic, const Voxa::Bytes& packet);
    void Send(Command command);
    // Notify the listeners later. If a new transfer has started by then, the outdated notification is dropped.
    void Report(Voxa::OADClientState newState);
    void ReportProgress();
    void Fail(Voxa::OADClientState newState, std::uint8_t status);
    // Ends the transfer after an invalid packet from the hub.
    void Abort();

    const std::shared_ptr<Ble::IBleDevice> bleDevice;
    std::vector<Engine::Connection> subscriptions;
    Voxa::OADClientState state = Voxa::OADClientState::Initializing;
    Voxa::OADClientProgressValues progress;
    std::shared_ptr<OADImageReader> image; // null when there is no transfer
    int transfers = 0;
    std::int64_t enabledInFrame = 0;
    ImageDataType type = ImageDataType::Firmware;
    OADTransferStats transferStats;
    std::uint32_t deviceID = 0;
    bool isBootLoader = false;
};

} // namespace Firmware
