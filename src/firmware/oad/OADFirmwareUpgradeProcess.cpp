#include "OADFirmwareUpgradeProcess.h"

#include "devicesdk/IOADClient.h"

namespace Firmware {

using Voxa::DeviceFlashState;
using Voxa::FlashErrorCode;
using Voxa::OADClientState;

namespace {

FlashErrorCode CodeOf(OADClientState state) {
    switch (state) {
    case OADClientState::HeaderFailed:
    case OADClientState::ImageTransferFailed:
    case OADClientState::CompleteFeedbackFailed:
        return FlashErrorCode::TransferFailed;
    case OADClientState::DisconnectedDuringDownload:
        return FlashErrorCode::DisconnectedDuringDownload;
    default:
        return FlashErrorCode::General;
    }
}

} // namespace

OADFirmwareUpgradeProcess::OADFirmwareUpgradeProcess(Engine::Component& newRunner, Voxa::IVoxaDevice& newDevice,
                                                     std::shared_ptr<Voxa::IOADClient> newClient,
                                                     std::vector<std::uint8_t> newImage,
                                                     Voxa::OnFlashCompletion newOnCompletion)
    : UpgradeProcess(newRunner, std::move(newOnCompletion)),
      device(std::dynamic_pointer_cast<Voxa::AbstractVoxaDevice>(newDevice.Self())),
      client(std::move(newClient)),
      image(std::move(newImage)) {}

void OADFirmwareUpgradeProcess::StartProcess() {
    if (HasEnded())
        return;
    auto self = std::static_pointer_cast<OADFirmwareUpgradeProcess>(shared_from_this());
    for (auto state : {DeviceFlashState::ConnectingToBootLoader, DeviceFlashState::ConnectedToBootLoader,
                       DeviceFlashState::Flashing}) {
        Become(state);
        if (HasEnded())
            return;
    }
    if (!client || device->ConnectionState() != Ble::DeviceConnectionState::Connected)
        return FailWith(OADClientState::PeripheralNotConnected);
    subscriptions.push_back(
        client->OnProcessStateChanged.Connect(this, [this](auto&, OADClientState state) { HandleClientState(state); }));
    subscriptions.push_back(client->OnProgressUpdated.Connect(this, [this](auto&, auto& progress) {
        // Repeated blocks do not extend the deadline, so that a hub that keeps requesting the same block runs into the
        // timeout.
        if (progress.PercentProgress > percent) {
            percent = progress.PercentProgress;
            deadline = Now() + PatienceSeconds;
        }
        ReportProgress(progress.PercentProgress);
    }));
    subscriptions.push_back(
        client->RequestMTUSizeForTransfer.Connect(this, [this] { device->RequestMTUSize(TransferMTUSize); }));
    deadline = Now() + PatienceSeconds;
    client->StatsMode = StatsMode;
    auto type = ImageDataTypeCheck(image);
    client->StartOAD(std::make_shared<OADImageReader>(std::move(image)), type);
    Start(WatchForSilence(self));
}

Engine::Routine OADFirmwareUpgradeProcess::WatchForSilence(std::shared_ptr<OADFirmwareUpgradeProcess> process) {
    while (Now() < process->deadline)
        co_await Engine::UnscaledSeconds(0.5);
    if (process->FlashState() == DeviceFlashState::FlashingCompleted) {
        // The hub has accepted the image, but has not restarted. This is normal after an asset pack, so the upgrade
        // ends successfully.
        process->Leave();
        co_return;
    }
    process->client->CancelOAD();
    process->FailWith(OADClientState::ImageTransferFailed);
}

void OADFirmwareUpgradeProcess::HandleClientState(OADClientState state) {
    auto self = HoldSelf();
    deadline = Now() + PatienceSeconds;
    switch (state) {
    case OADClientState::PeripheralNotConnected:
    case OADClientState::OADServiceMissingOnPeripheral:
    case OADClientState::HeaderFailed:
    case OADClientState::ImageTransferFailed:
    case OADClientState::CompleteFeedbackFailed:
    case OADClientState::DisconnectedDuringDownload:
        return FailWith(state);
    case OADClientState::ImageTransferOK:
        return ReportProgress(100);
    case OADClientState::OADCompleteIncludingDisconnect:
        Become(DeviceFlashState::FlashingCompleted);
        return Leave();
    case OADClientState::CompleteFeedbackOK:
        break;
    default:
        return;
    }
    // The hub has accepted the image. From here on, the upgrade is a success, whatever happens to the connection.
    deadline = Now() + RestartSeconds;
    client->HandleInterrogationCompleted();
    subscriptions.clear();
    subscriptions.push_back(device->OnDisconnected.Connect(this, [this](auto&, auto) { Leave(); }));
    Become(DeviceFlashState::FlashingCompleted);
    if (!HasEnded() && device->ConnectionState() != Ble::DeviceConnectionState::Connected)
        Leave();
}

void OADFirmwareUpgradeProcess::FailWith(OADClientState state) {
    device->RequestMTUSize(UsualMTUSize);
    Fail(CodeOf(state), "Flashing of OAD device failed with: " + Engine::ToText(state));
}

void OADFirmwareUpgradeProcess::Leave() {
    device->RequestMTUSize(UsualMTUSize);
    End();
}

void OADFirmwareUpgradeProcess::StopProcess() {
    if (HasEnded())
        return;
    if (client && FlashState() == DeviceFlashState::Flashing)
        client->CancelOAD();
    device->RequestMTUSize(UsualMTUSize);
    UpgradeProcess::StopProcess();
}

} // namespace Firmware
