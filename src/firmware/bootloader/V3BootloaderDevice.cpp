#include "V3BootloaderDevice.h"

#include "engine/scene/Component.h"
#include "foundation/logging/Log.h"

namespace Firmware {

using namespace Voxa::Bootloader;
using Voxa::DeviceState;

static Logger::ILog& log = Logger::LogManager::GetLogger("Firmware.V3BootloaderDevice");

void V3BootloaderDevice::Refuse() {
    throw std::logic_error("A hub in its bootloader can only take new firmware.");
}

void V3BootloaderDevice::ManufacturerDataUpdated(const std::optional<Ble::Bytes>& data) {
    if (!data) {
        log.Debug("Got ManufacturerData=null for device ", DeviceID());
        return;
    }
    if (data->size() < 4)
        return;
    try {
        deviceInfo.FirmwareRevision = Voxa::VoxaRevision::Parse(std::span(*data).first(4));
    } catch (const std::invalid_argument& error) {
        log.Warn("Unknown bootloader revision: ", error.what()); // the upgrade works anyway
    }
    if (data->size() > 4)
        SetSystemTypeID((*data)[4]);
    if (data->size() > 5)
        supportedFunctions = static_cast<Voxa::DeviceFunction>((*data)[5]);
}

void V3BootloaderDevice::SendMessage(const DownstreamMessage& message, std::optional<int> sequenceNumber,
                                     bool useSoftAck) {
    if (sequenceNumber)
        SendPacketWithFeedback(Unparse(message), *sequenceNumber, useSoftAck);
    else
        SendPacket(Unparse(message));
    if (std::holds_alternative<Voxa::Bootloader::Disconnect>(message) || std::holds_alternative<StartAppReq>(message))
        MarkAsExpectingConnectionToClose();
}

void V3BootloaderDevice::ReceivedPacket(Ble::ByteView data) {
    UpstreamMessage message;
    try {
        message = ParseUpstream(data);
    } catch (const std::exception&) {
        log.Error("Received invalid message: ", Voxa::HexDump{data});
        return;
    }
    if (auto info = std::get_if<GetInfoResp>(&message))
        HandleInfo(*info);
    try {
        OnReceivedMessage(message);
    } catch (const std::exception& error) {
        log.Error("Exception occurred when handling upstream message: ", error.what());
    }
}

void V3BootloaderDevice::HandleInfo(const GetInfoResp& info) {
    deviceInfo.FirmwareRevision = info.flashLoaderVersion;
    SetSystemTypeID(info.systemTypeID);
    if (interrogation != Interrogation::Running || !infoIsAwaited)
        return;
    infoIsAwaited = false;
    DidGetAllHubProperties();
    if (auto timer = interrogationTimer)
        timer->GotHubProperties();
}

void V3BootloaderDevice::PacketTransmitted(int sequenceNumber) {
    log.Debug("PacketTransmitted: ", sequenceNumber);
    OnPacketSent(sequenceNumber);
}

void V3BootloaderDevice::DidConnect() {
    if (!Host())
        return;
    interrogation = Interrogation::Running;
    infoIsAwaited = true;
    interrogationTimer = Engine::Make<Voxa::ConnectInterrogationTimer>(
        Host()->Runner(), [] { return true; }, [this](bool success) { HandleInterrogationEnd(success); });
    SendMessage(GetInfoReq{});
    log.Debug("BootloaderDeviceInterrogationState created for ", DeviceID());
}

// Ends the interrogation. The bootloader can be used even if `success` is false. This is normal, because the timer also
// waits for hub alerts, which bootloaders do not report.
void V3BootloaderDevice::HandleInterrogationEnd(bool success) {
    if (interrogation != Interrogation::Running)
        return;
    interrogation = Interrogation::Over;
    auto timer = std::exchange(interrogationTimer, nullptr);
    if (!success && infoIsAwaited)
        log.Debug("Missing in boot loader interrogation: GET_INFO");
    UpdateDeviceState();
}

void V3BootloaderDevice::DidDisconnect() {
    interrogation = Interrogation::None;
    if (auto timer = std::exchange(interrogationTimer, nullptr))
        timer->Cancel();
}

DeviceState V3BootloaderDevice::ComputeConnectedDeviceState() const {
    switch (interrogation) {
    case Interrogation::Running:
        return DeviceState::Interrogating;
    case Interrogation::Over:
        return DeviceState::InterrogationFinished;
    default:
        return DeviceState::Connecting;
    }
}

} // namespace Firmware
