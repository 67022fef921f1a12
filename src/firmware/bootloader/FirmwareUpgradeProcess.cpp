#include "FirmwareUpgradeProcess.h"

#include "devicesdk/device/VoxaDevice.h"
#include "foundation/logging/Log.h"

#include <cstdio>

namespace Firmware {

using namespace Voxa::Bootloader;
using Engine::Routine;
using Voxa::DeviceFlashState;
using Voxa::DeviceState;
using Voxa::FlashCompletionAction;
using Voxa::FlashErrorCode;

static Logger::ILog& log = Logger::LogManager::GetLogger("Firmware.FirmwareUpgradeProcess");

namespace {

class FlashingException : public std::runtime_error {
public:
    explicit FlashingException(const std::string& message, FlashErrorCode newErrorCode = FlashErrorCode::General)
        : std::runtime_error(message), ErrorCode(newErrorCode) {}
    const FlashErrorCode ErrorCode;
};

// Whether the hub can be used for the upgrade: it is connected, and reading its properties (the interrogation)
// has not failed.
bool IsConnected(const Voxa::IVoxaDevice& device) {
    return device.State() == DeviceState::Interrogating || device.State() == DeviceState::InterrogationFinished;
}

std::string Hex(std::uint32_t number, int digits = 8) {
    char text[9];
    std::snprintf(text, sizeof text, "%0*X", digits, number);
    return text;
}

FlashCompletionAction Sanitise(FlashCompletionAction action, const Voxa::IVoxaDevice& device) {
    if (action == FlashCompletionAction::AdvertiseAndAutoConnect && device.IsBootLoader()) {
        log.Warn("Device to flash is already in bootloader mode, so we can't autoconnect to it after restart. Will use "
                 "AdvertiseNewImage instead of AdvertiseAndAutoConnect.");
        return FlashCompletionAction::AdvertiseNewImage;
    }
    bool isKnown = action == FlashCompletionAction::TurnOff || action == FlashCompletionAction::AdvertiseAndAutoConnect;
    return isKnown ? action : FlashCompletionAction::AdvertiseNewImage;
}

} // namespace

FirmwareUpgradeProcess::FirmwareUpgradeProcess(Voxa::IVoxaDeviceManager& newManager, Engine::Component& newRunner,
                                               Voxa::IVoxaDevice& newDevice, Voxa::FirmwareImage newImage,
                                               FlashCompletionAction newCompletionAction,
                                               Voxa::OnFlashCompletion newOnCompletion)
    : UpgradeProcess(newRunner, std::move(newOnCompletion)),
      manager(newManager),
      device(newDevice.Self()),
      originalID(newDevice.DeviceID()),
      originalType(newDevice.Type()),
      image(std::move(newImage)),
      completionAction(Sanitise(newCompletionAction, newDevice)) {}

void FirmwareUpgradeProcess::StartProcess() {
    if (!HasEnded())
        Start(Run(std::static_pointer_cast<FirmwareUpgradeProcess>(shared_from_this())));
}

void FirmwareUpgradeProcess::StopProcess() {
    StopSearching();
    UpgradeProcess::StopProcess();
}

void FirmwareUpgradeProcess::Enter(DeviceFlashState state) {
    if (!HasEnded())
        Become(state);
    if (HasEnded())
        throw Ended();
}

Routine FirmwareUpgradeProcess::Run(std::shared_ptr<FirmwareUpgradeProcess> process) {
    try {
        Routine noting = process->NoteWhatToRestore();
        co_await noting;
        log.Debug("Flashing process: Got necessary device info.");
        Routine connecting = process->ConnectToBootloader();
        co_await connecting;
        log.Debug("Flashing process: Ensured that we're connected to a bootloader device.");
        Routine sending = process->SendImage();
        co_await sending;
        log.Debug("Flashing process: Image sent.");
        Routine completing = process->Complete();
        co_await completing;
        log.Debug("Flashing process: Completion action is done.");
        process->End();
    } catch (const Ended&) {
    } catch (const FlashingException& error) {
        // Stops the search for the hub before `Fail` calls the listeners. A listener may start a new search for hubs,
        // which must not be stopped.
        process->StopSearching();
        process->LeaveHubWithAnotherID();
        process->Fail(error.ErrorCode, error.what());
    } catch (const std::exception& error) {
        log.Error("Flashing process crashed: ", error.what());
        process->Fail(FlashErrorCode::General, "Error encountered while flashing");
    }
}

Routine FirmwareUpgradeProcess::Await(double patience, double checkPeriod, std::function<bool()> holds,
                                      FlashErrorCode code, std::string timeoutText) {
    double end = Now() + patience;
    while (!holds()) {
        if (Now() >= end)
            throw FlashingException(timeoutText, code);
        co_await Engine::UnscaledSeconds(checkPeriod);
    }
}

// Stores the hub's name and network ID, which `Complete` restores after the upgrade.
Routine FirmwareUpgradeProcess::NoteWhatToRestore() {
    if (device->IsBootLoader() || completionAction != FlashCompletionAction::AdvertiseAndAutoConnect)
        co_return;
    auto isReady = [this] { return device->State() == DeviceState::InterrogationFinished; };
    Routine waiting = Await(INTERROGATE_PATIENCE_SECONDS, CHECK_PERIOD_SECONDS, isReady, FlashErrorCode::General,
                            "Timeout (interrogating)");
    co_await waiting;
    originalName = device->DeviceName();
    originalNetworkID = device->LastConnectedNetworkId();
}

Routine FirmwareUpgradeProcess::ConnectToBootloader() {
    if (!IsConnected(*device))
        throw FlashingException("Must be connected to the device");
    if (auto hub = std::dynamic_pointer_cast<Voxa::VoxaDevice>(device)) {
        hub->RequestToGoIntoFlashLoaderMode();
        Enter(DeviceFlashState::WaitingToConnectToBootLoader);
        Routine finding = Find(true, FlashErrorCode::TimedOutConnectingToBootLoader,
                               "Timed out waiting to discover device in flash loader mode.");
        co_await finding;
        Enter(DeviceFlashState::ConnectingToBootLoader);
        Routine connecting = Connect(FlashErrorCode::TimedOutConnectingToBootLoader,
                                     "Timed out connecting to device in flash loader mode.");
        co_await connecting;
    }
    bootloader = std::dynamic_pointer_cast<V3BootloaderDevice>(device);
    if (!bootloader)
        throw FlashingException("Device is of a unrecognized type.");
    Enter(DeviceFlashState::ConnectedToBootLoader);
}

Routine FirmwareUpgradeProcess::Find(bool inBootloader, FlashErrorCode code, std::string timeoutText) {
    isSearching = true;
    passedOver.clear();
    double begin = Now();
    auto appears = [=, this] {
        // Starts scanning again if another part of the app has stopped it. Otherwise the hub would not be found.
        if (manager.ScanState() == Voxa::DeviceManagerState::NotScanning &&
            manager.BluetoothState() == Voxa::BluetoothState::On)
            manager.Scan();
        auto found = FindReappeared(inBootloader, Now() - begin >= OWN_ID_SECONDS);
        if (found)
            device = found;
        return found != nullptr;
    };
    Routine waiting = Await(REAPPEAR_PATIENCE_SECONDS, CHECK_PERIOD_SECONDS, appears, code, timeoutText);
    co_await waiting;
    log.Info("Refound device: ", device->DeviceName(), " id=", device->DeviceID(), " type=", device->SystemType(), "#",
             device->SystemDeviceNumber());
    StopSearching();
}

void FirmwareUpgradeProcess::StopSearching() {
    if (std::exchange(isSearching, false))
        manager.StopScanning();
}

std::shared_ptr<Voxa::IVoxaDevice> FirmwareUpgradeProcess::FindReappeared(bool inBootloader, bool anyOfItsKind) {
    std::shared_ptr<Voxa::IVoxaDevice> other;
    for (auto& found : manager.Devices()) {
        if (found->Type() != originalType)
            PassOver(*found, "has wrong system type.");
        else if (found->IsBootLoader() != inBootloader)
            PassOver(*found, "does not have the type we're interested in.");
        else if (found->DeviceID() == originalID)
            return found;
        // Some systems give a hub another ID in its bootloader. After a while, any hub of the same type is accepted.
        else if (inBootloader && anyOfItsKind && !other && found->State() == DeviceState::DisconnectedAdvertising)
            other = found;
        else
            PassOver(*found, "may be somebody else's.");
    }
    return other;
}

// Logs why a hub is not the right one. A search checks all hubs ten times a second, so it logs each reason only once
// per hub.
void FirmwareUpgradeProcess::PassOver(const Voxa::IVoxaDevice& found, std::string_view reason) {
    if (passedOver.emplace(found.DeviceID(), reason).second)
        log.Debug("The device ", found.DeviceName(), " id=", found.DeviceID(), " type=", found.SystemType(), "#",
                  found.SystemDeviceNumber(), " has appeared, but ", reason);
}

Routine FirmwareUpgradeProcess::Connect(FlashErrorCode code, std::string timeoutText) {
    auto isConnected = [this] {
        // Connects again if an attempt has failed, as can happen at any time. Otherwise the hub would be left in its
        // bootloader.
        if (device->State() == DeviceState::DisconnectedAdvertising)
            manager.ConnectToDevice(*device);
        return IsConnected(*device);
    };
    Routine waiting = Await(CONNECT_PATIENCE_SECONDS, CHECK_PERIOD_SECONDS, isConnected, code, timeoutText);
    co_await waiting;
}

// Disconnects a hub that has another ID in its bootloader. The rest of the app does not know that this is the same hub,
// so it would stay connected, and the user could not repeat the upgrade.
void FirmwareUpgradeProcess::LeaveHubWithAnotherID() {
    if (device->IsBootLoader() && device->DeviceID() != originalID && HasLink(device->State()))
        static_cast<Voxa::AbstractVoxaDevice&>(*device).Disconnect();
}

Routine FirmwareUpgradeProcess::SendImage() {
    subscriptions.push_back(bootloader->OnDeviceStateUpdated.Connect(
        this, [this](auto&, DeviceState, DeviceState state) { HandleDeviceState(state); }));
    subscriptions.push_back(bootloader->OnPacketSent.Connect(this, [this](int percent) { HandlePacketSent(percent); }));
    subscriptions.push_back(bootloader->OnReceivedMessage.Connect(
        this, [this](const UpstreamMessage& message) { answers.push_back(message); }));
    Enter(DeviceFlashState::Flashing);
    Engine::Stopwatch transfer;
    transfer.Restart();
    PadImage(image.Data);
    ReportProgress(0);
    if (HasEnded())
        throw Ended();
    Routine preparing = PrepareFlash();
    co_await preparing;
    Routine streaming = StreamImage();
    co_await streaming;
    CheckResult();
    log.Info("Firmware upgrade transfer duration: ", transfer.ElapsedMilliseconds(), "ms");
    Enter(DeviceFlashState::FlashingCompleted);
}

template <class Reply>
const Reply* FirmwareUpgradeProcess::Answer() const {
    for (auto& answer : answers)
        if (auto reply = std::get_if<Reply>(&answer))
            return reply;
    return nullptr;
}

template <class Reply>
Routine FirmwareUpgradeProcess::Ask(DownstreamMessage request, double patience, std::string timeoutText) {
    answers.clear();
    bootloader->SendMessage(request);
    auto isAnswered = [this] { return Answer<Reply>() != nullptr; };
    Routine waiting = Await(patience, RESPONSE_CHECK_PERIOD_SECONDS, isAnswered, FlashErrorCode::General, timeoutText);
    co_await waiting;
}

Routine FirmwareUpgradeProcess::PrepareFlash() {
    Routine asking = Ask<GetInfoResp>(GetInfoReq{}, GET_INFO_PATIENCE_SECONDS, "Timeout (getting system info)");
    co_await asking;
    auto info = *Answer<GetInfoResp>();
    startAddress = info.flashStartAddress;
    log.Debug("Bootloader flash address range: ", Hex(startAddress), "-", Hex(info.flashEndAddress));
    log.Debug("Bootloader system type: ", Hex(info.systemTypeID, 2));
    log.Info("Bootloader flash loader version: ", info.flashLoaderVersion);
    log.Info("Firmware starting address: 0x", Hex(startAddress));
    if (startAddress == 0)
        throw FlashingException("Bad starting address: 0x" + Hex(0));
    std::uint64_t room = std::uint64_t(info.flashEndAddress) - startAddress + 1;
    if (info.flashEndAddress < startAddress || room < image.Data.size())
        throw FlashingException("Firmware image does not fit into available address range (which has size " +
                                std::to_string(static_cast<std::uint32_t>(room)) + ")");
    if (Voxa::DeviceType::FromAdvertisedByte(info.systemTypeID) !=
        Voxa::DeviceType{image.SystemType, image.SystemNumber})
        throw FlashingException("The firmware image is not appropriate for this device.");

    Routine erasing = Ask<EraseFlashResp>(EraseFlashReq{}, ERASE_PATIENCE_SECONDS, "Timeout (clearing flash memory)");
    co_await erasing;
    if (int error = Answer<EraseFlashResp>()->errorCode)
        throw FlashingException("Could not clear memory (error code: " + std::to_string(error) + ")");

    InitiateLoaderReq request{static_cast<std::uint32_t>(image.Data.size())};
    Routine initiating = Ask<InitiateLoaderResp>(request, INITIATE_PATIENCE_SECONDS, "Timeout (initiating loader)");
    co_await initiating;
    if (int error = Answer<InitiateLoaderResp>()->errorCode)
        throw FlashingException("Could not initiate loader (error code: " + std::to_string(error) + ")");
}

// Sends the image without waiting until each packet has been transmitted. If more than two percent of the image are
// waiting to be transmitted, the function slows down and adds only one packet per frame.
Routine FirmwareUpgradeProcess::StreamImage() {
    bool mayAskForAcknowledgement = bootloader->SendStrategyForDevice() != Ble::SendStrategy::NoAck;
    bootloader->FirmwareTransferStarted();
    answers.clear();
    std::span<const std::uint8_t> data = image.Data;
    int sentPercent = 0;
    confirmedPercent = -1;
    for (std::size_t offset = 0; offset < data.size();) {
        auto chunk = data.subspan(offset, std::min(MAX_DATA_PAYLOAD_SIZE, data.size() - offset));
        auto end = offset + chunk.size();
        int percent = static_cast<int>(end * 100 / data.size());
        if (percent > confirmedPercent + 2)
            co_await Engine::NextFrame();
        bool isLast = end == data.size();
        ProgramFlashData message{.address = startAddress + static_cast<std::uint32_t>(offset), .payload = chunk};
        bootloader->SendMessage(message, percent > sentPercent ? percent : -1, !(mayAskForAcknowledgement && isLast));
        sentPercent = percent;
        offset = end;
    }
    progressDeadline = Now() + PROGRESS_PATIENCE_SECONDS;
    log.Info("Transfer initiated (", data.size(), " bytes)");
    auto isOver = [this] { return Answer<ProgramFlashDone>() || Now() > progressDeadline; };
    Routine waiting = Await(DONE_PATIENCE_SECONDS, CHECK_PERIOD_SECONDS, isOver, FlashErrorCode::General,
                            "Timeout transferring firmware");
    co_await waiting;
}

void FirmwareUpgradeProcess::CheckResult() const {
    log.Info("Transfer complete - checking result");
    auto done = Answer<ProgramFlashDone>();
    if (!done)
        throw FlashingException("Progress is too slow. Aborting.");
    if (done->byteCount != image.Data.size()) {
        log.Error("Transfer failed - wrong byte count. Actual: ", done->byteCount, "; expected: ", image.Data.size());
        throw FlashingException("Transfer failed :-( (wrong byte count)");
    }
    auto checksum = ChecksumOf(image.Data);
    if (done->checkSum != checksum) {
        log.Error("Transfer failed - wrong checksum. Actual: ", done->checkSum, "; expected: ", checksum);
        throw FlashingException("Transfer failed :-( (checksum error)");
    }
    log.Info("Transfer completed succesfully :-)");
}

Routine FirmwareUpgradeProcess::Complete() {
    if (completionAction == FlashCompletionAction::TurnOff) {
        bootloader->SendMessage(Disconnect{});
        co_return;
    }
    bootloader->SendMessage(StartAppReq{});
    if (completionAction != FlashCompletionAction::AdvertiseAndAutoConnect)
        co_return;
    Enter(DeviceFlashState::WaitingForNewlyFlashedDeviceToAdvertise);
    Routine finding =
        Find(false, FlashErrorCode::TimeOutConnectingToFlashedDevice, "Timed out waiting to discover upgraded device.");
    co_await finding;
    Enter(DeviceFlashState::ConnectingToNewlyFlashedDevice);
    Routine connecting =
        Connect(FlashErrorCode::TimeOutConnectingToFlashedDevice, "Timed out connecting to upgraded device.");
    co_await connecting;
    log.Info("Restoring device properties");
    if (!originalName.empty())
        device->UpdateDeviceName(originalName);
    if (originalNetworkID >= 0)
        device->SetConnectedNetworkID(originalNetworkID);
}

void FirmwareUpgradeProcess::HandleDeviceState(DeviceState state) {
    if (HasLink(state) || FlashState() != DeviceFlashState::Flashing || Answer<ProgramFlashDone>())
        return;
    log.Debug("Device was disconnected while flashing. Stopping process and cleaning up.");
    Fail(FlashErrorCode::DisconnectedDuringDownload, "Device was disconnected while flashing.");
}

void FirmwareUpgradeProcess::HandlePacketSent(int percent) {
    if (percent < 0)
        return;
    progressDeadline = Now() + PROGRESS_PATIENCE_SECONDS;
    if (percent < confirmedPercent)
        return;
    confirmedPercent = percent;
    ReportProgress(static_cast<float>(percent));
}

} // namespace Firmware
