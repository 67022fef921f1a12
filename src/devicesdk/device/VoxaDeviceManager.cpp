/*
 * Gives the application one manager for its hubs: it sends scan commands to the BLE bridge, passes
 * appearing and disappearing devices to the tracker, and runs one firmware upgrade at a time. The
 * bridge arrives through the callback that `Initialize` gives to the factory, so scanning and its
 * state need `Start` to have run. An upgrade goes from `FlashFirmware`, for some hubs through a
 * wait with their ports switched off, to `StartProcess`, and ends in `CleanUpAfter`, in the
 * failure handler or in `StopFirmwareUpgradeProcess`. These share `firmwareUpgradeProcess`,
 * `flashPreparation` and `hubWithoutPower`.
 */
#include "VoxaDeviceManager.h"

#include "MainThreadDispatcher.h"
#include "VoxaDevice.h"
#include "blebridge/BleFactory.h"
#include "devicesdk/interrogation/ServiceInfoCache.h"
#include "engine/core/Guard.h"
#include "foundation/logging/Log.h"
#include "foundation/util/PersistentHost.h"

namespace Voxa {

using Ble::AdapterScanState;

static Logger::ILog& log = Logger::LogManager::GetLogger("Voxa.VoxaDeviceManager");

namespace {

Engine::Ref<VoxaDeviceManager> instance;

constexpr NoAckParameters BootloaderTransferParameters{10, 100};

} // namespace

// Keeps what an upgrade needs during the wait in `SwitchPortsOffAndFlash`, including a share in
// the device, which might otherwise be destroyed meanwhile. `StartProcess` moves the image and the
// callback out, so an order can be used once.
struct VoxaDeviceManager::FlashOrder {
    std::shared_ptr<AbstractVoxaDevice> device;
    FlashCompletionAction completionAction;
    FirmwareImage image;
    OnFlashCompletion onCompletionFinished;
};

const Engine::Ref<VoxaDeviceManager>& VoxaDeviceManager::Instance() {
    return instance;
}

// A second call ignores its arguments and returns the existing manager.
VoxaDeviceManager& VoxaDeviceManager::Initialize(VoxaDeviceConfig config, IFirmware* firmware) {
    if (instance) {
        log.Warn("Ignoring call to Initialize for VoxaDeviceManager - already initialized");
        return *instance;
    }
    auto& manager = Common::PersistentHost(instance, "VoxaDeviceManager");
    log.Info("VoxaDeviceManager created");
    // Both are set before the factory is initialized, because its callback runs `Start`, which
    // passes on devices, and `MakeDevice` needs `firmware` for those in their bootloader.
    manager.config = config;
    manager.firmware = firmware;
    MainThreadDispatcher::Initialize();
    Ble::BleFactory::Initialize({{Ble::GattService::AllServices()}},
                                [&](auto& args) { manager.Start(args.BleBridge); });
    return manager;
}

void VoxaDeviceManager::Dispose() {
    if (!instance)
        return;
    auto& manager = *instance;
    // From here on `Instance` returns null and another call of `Dispose` does nothing, even while
    // the manager is being taken down.
    instance.Reset();
    manager.GetObject().Destroy(); // first, so that the manager does not report the disconnects that `Clear` causes
    manager.tracker.Clear();
}

void VoxaDeviceManager::Start(std::shared_ptr<Ble::IBleBridge> newBridge) {
    bleBridge = std::move(newBridge);
    bleBridge->ErrorOccurred.Add(this, [](std::string_view text) { log.Error("BLE Bridge error: ", text); });
    bleBridge->AdapterScanStateChanged.Add(this, [this](AdapterScanState) {
        // A change of the adapter's state counts as the answer to the last command. This comes
        // before the event, because `ScanState` takes the outstanding command into account, and it
        // lets `SetScanning` send the same command again.
        scanCommandSentStatus = ScanCommandSentStatus::NoOutstandingCommand;
        OnScanStateUpdated(ScanState());
    });
    bleBridge->DeviceAppeared.Add(this, [this](auto& bleDevice) { tracker.OnDeviceAppeared(bleDevice); });
    bleBridge->DeviceDisappeared.Add(this, [this](auto& bleDevice) { tracker.OnDeviceDisappeared(*bleDevice); });
    bleBridge->PacketSent.Add(this, [this] { OnPacketSent(); });
    bleBridge->PacketReceived.Add(this, [this] { OnPacketReceived(); });
    bleBridge->PacketDropped.Add(this, [this] { OnPacketDropped(); });
    // The bridge may already know devices from the time before the subscription. They are handled
    // as if they had just appeared.
    for (auto& bleDevice : bleBridge->Devices())
        tracker.OnDeviceAppeared(bleDevice);
}

// Returns null for a service that has no device class here, and for a bootloader if there is no
// firmware component to make its device.
DeviceListTracker::DevicePointer VoxaDeviceManager::MakeDevice(const std::shared_ptr<Ble::IBleDevice>& bleDevice,
                                                               std::string_view service) {
    if (service == Ble::Constants::HUBKIT::V3_SERVICE)
        return Engine::Make<VoxaDevice>(bleDevice, static_cast<IVoxaDeviceHost&>(*this));
    if (service == Ble::Constants::HUBKIT::V3_BOOTLOADER_SERVICE && firmware)
        return firmware->MakeBootloaderDevice(bleDevice, *this);
    return nullptr;
}

std::shared_ptr<IOADClient> VoxaDeviceManager::MakeOADClient(const std::shared_ptr<Ble::IBleDevice>& bleDevice) {
    return firmware ? firmware->MakeOADClient(bleDevice) : nullptr;
}

Voxa::BluetoothState VoxaDeviceManager::BluetoothState() const {
    auto state = bleBridge->AdapterScanState();
    return state == AdapterScanState::BluetoothDisabled || state == AdapterScanState::BluetoothUnavailable
               ? Voxa::BluetoothState::Off
               : Voxa::BluetoothState::On;
}

// The adapter follows a command with a delay, so its state is combined with the unanswered
// command. If it still scans after a stop command, the result is `StopScanRequested`; if it does
// not scan yet after a start command, the result is `ScanRequested`.
DeviceManagerState VoxaDeviceManager::ScanState() const {
    switch (bleBridge->AdapterScanState()) {
    case AdapterScanState::TurningOnScanning:
        return DeviceManagerState::ScanRequested;
    case AdapterScanState::Scanning:
        return scanCommandSentStatus == ScanCommandSentStatus::StopScanSent ? DeviceManagerState::StopScanRequested
                                                                            : DeviceManagerState::Scanning;
    case AdapterScanState::NotScanning:
        if (scanCommandSentStatus == ScanCommandSentStatus::StartScanSent)
            return DeviceManagerState::ScanRequested;
        [[fallthrough]];
    default:
        return DeviceManagerState::NotScanning;
    }
}

void VoxaDeviceManager::Scan() {
    SetScanning(true);
}

void VoxaDeviceManager::StopScanning() {
    SetScanning(false);
}

void VoxaDeviceManager::SetScanning(bool enabled) {
    auto command = enabled ? ScanCommandSentStatus::StartScanSent : ScanCommandSentStatus::StopScanSent;
    // A command is not repeated while it is unanswered, but the opposite command may follow it at
    // once.
    if (scanCommandSentStatus == command)
        return;
    // The subscribers get the requested state as a value, because `ScanState` does not take this
    // command into account until `scanCommandSentStatus` is set below.
    OnScanStateUpdated(enabled ? DeviceManagerState::ScanRequested : DeviceManagerState::StopScanRequested);
    bleBridge->SetScanState(enabled);
    scanCommandSentStatus = command;
    log.Info("VoxaDeviceManager::scan ", command);
}

void VoxaDeviceManager::ConnectToDevice(IVoxaDevice& device) {
    log.Warn("Connect to device");
    ConnectToDevice(device.DeviceID());
}

void VoxaDeviceManager::ConnectToDevice(std::string_view voxaDeviceID) {
    if (auto known = tracker.FindVoxaDevice(voxaDeviceID))
        known->Connect();
    else
        log.Warn("Connect requested on unknown device \"", voxaDeviceID, "\"");
}

void VoxaDeviceManager::DisconnectDevice(IVoxaDevice& device) {
    // Applies to any hub in its bootloader while an upgrade runs, not just to the one being
    // flashed. A hub with normal firmware can still be disconnected.
    if (device.IsBootLoader() && FlashState() != DeviceFlashState::Idle)
        log.Warn("Disconnect refused: \"", device.DeviceID(), "\" would be left without firmware");
    else if (auto hub = dynamic_cast<AbstractVoxaDevice*>(&device))
        hub->Disconnect();
    else
        log.Warn("Disconnect requested on device of unknown type ", Engine::NameOf(typeid(device)));
}

void VoxaDeviceManager::DisconnectDevice(std::string_view voxaDeviceID) {
    if (auto known = tracker.FindVoxaDevice(voxaDeviceID))
        DisconnectDevice(*known);
    else
        log.Warn("Disconnect requested on unknown device \"", voxaDeviceID, "\"");
}

void VoxaDeviceManager::RequestDeviceToSwitchOff(IVoxaDevice& device) {
    if (auto hub = dynamic_cast<VoxaDevice*>(&device))
        hub->RequestToSwitchOff();
    else
        log.Warn("RequestDeviceToSwitchOff requested on device of unknown type ", Engine::NameOf(typeid(device)));
}

void VoxaDeviceManager::RequestDeviceToDisconnect(IVoxaDevice& device) {
    if (auto hub = dynamic_cast<VoxaDevice*>(&device))
        hub->RequestToDisconnect();
    else
        log.Warn("RequestDeviceToDisconnect requested on device of unknown type ", Engine::NameOf(typeid(device)));
}

// A hub that reaches `Interrogating` runs its normal firmware and can take messages again, so this
// is the moment to restore ports that an earlier upgrade has left without power. The tracker
// learns that a device is ready before the subscribers do.
void VoxaDeviceManager::HandleDeviceStateUpdated(IVoxaDevice& device, DeviceState oldState, DeviceState newState) {
    if (newState == DeviceState::Interrogating)
        SwitchPortsOnAgain();
    else if (newState == DeviceState::InterrogationFinished)
        tracker.DeviceIsReady(device);
    OnDeviceStateUpdated(device, oldState, newState);
}

void VoxaDeviceManager::DeviceDidDisconnect(IVoxaDevice& device, DeviceDisconnectReason reason) {
    OnDeviceDisconnected(device, reason);
}

void VoxaDeviceManager::ClearPersistedModeInformationCache() {
    ServiceInfoCache::ClearCache();
}

void VoxaDeviceManager::FlashFirmware(const std::string& voxaDeviceID, FlashCompletionAction completionAction,
                                      FirmwareImage image, OnFlashCompletion onCompletionFinished) {
    if (image.Data.empty()) {
        log.Error("Firmware data is null or empty, ignoring call to start flashing");
        OnDeviceFlashFailed(FlashErrorCode::General, "Invalid firmware image data");
        return;
    }
    if (firmwareUpgradeProcess)
        log.Warn("FirmwareUpgradeProcess exists, currently in state: ", FlashState());
    // A call during a running upgrade does not start the new one. If `OnDeviceFlashFailed` has
    // subscribers, the running upgrade is cancelled and the caller has to call again; without
    // subscribers the running upgrade continues.
    if (FlashState() != DeviceFlashState::Idle) {
        log.Error("A firmware upgrade is already in progress.");
        if (!OnDeviceFlashFailed.HasSubscribers())
            return;
        OnDeviceFlashFailed(FlashErrorCode::TransferCancelled, "A firmware upgrade has state " + ToText(FlashState()) +
                                                                   ". Attempting to stop the existing process.");
        StopFirmwareUpgradeProcess();
        return;
    }
    auto device = tracker.FindVoxaDevice(voxaDeviceID);
    if (!device) {
        log.Error("Can't flash unknown device: ", voxaDeviceID);
        OnDeviceFlashFailed(FlashErrorCode::General, "The device \"" + voxaDeviceID + "\" cannot be found.");
        return;
    }
    if (!firmware) {
        log.Error("There is nothing that could flash ", voxaDeviceID);
        OnDeviceFlashFailed(FlashErrorCode::General, "Firmware upgrades are not available.");
        return;
    }
    // Stops an earlier upgrade that waits for information from its hub, because two upgrades must not run at the same
    // time. The check at the beginning of this function does not find such an upgrade, because its state is `Idle`.
    if (auto waiting = std::exchange(firmwareUpgradeProcess, nullptr))
        waiting->StopProcess();
    log.Debug("Starting firmware upgrade process with firmware image of size: ", image.Data.size());
    auto order = std::make_shared<FlashOrder>(
        FlashOrder{device, completionAction, std::move(image), std::move(onCompletionFinished)});
    auto hub = dynamic_cast<VoxaDevice*>(device.get());
    // Only a hub outside the OAD group that runs its normal firmware has its ports switched off
    // first. Other devices are flashed without the wait.
    if (!hub || hub->IsBootLoader() || DeviceTypeGroup::OAD.Contains(hub->Type())) {
        StartProcess(*order);
        return;
    }
    hub->SendMessage(MessageHubAction{.action = HubAction::VCC_PORT_CONTROL_OFF});
    // The ID is stored and not the device, so that `SwitchPortsOnAgain` looks up whichever device
    // object stands for the hub at that time.
    hubWithoutPower = voxaDeviceID;
    flashPreparation = StartRoutine(SwitchPortsOffAndFlash(this, order));
}

// The manager may be destroyed during the wait, so it comes as a reference that can be tested
// afterwards. The order is shared, so it outlives the call of `FlashFirmware`.
Engine::Routine VoxaDeviceManager::SwitchPortsOffAndFlash(Engine::Ref<VoxaDeviceManager> manager,
                                                          std::shared_ptr<FlashOrder> order) {
    co_await Engine::Seconds(1);
    if (!manager)
        co_return;
    // Marks the preparation as ended. Otherwise this upgrade would still count as being prepared if a listener that
    // `StartProcess` calls starts another one.
    manager->flashPreparation = {};
    manager->StartProcess(*order);
}

void VoxaDeviceManager::StartProcess(FlashOrder& order) {
    // Cleans up before the caller's callback runs, so that an upgrade begun in that callback is
    // not affected by the cleaning up. The callback is called even if the manager no longer
    // exists.
    auto onCompletion = [manager = Engine::Ref(this), device = order.device,
                         next = std::move(order.onCompletionFinished)](IFirmwareUpgradeProcess& process) {
        if (manager)
            manager->CleanUpAfter(process, *device);
        if (next)
            next(process);
    };
    auto& device = *order.device;
    // Must be read before the image is moved into the process below.
    auto size = static_cast<int>(order.image.Data.size());
    bool overTheAir = DeviceTypeGroup::OAD.Contains(device.Type());
    // These settings last for the upgrade. `CleanUpAfter` and the failure handler set the regular
    // ones again.
    if (overTheAir)
        device.SetNoAckParameters(DeviceTypeGroup::AssetTransferParameters);
    else if (device.Type() == DeviceType::Hub65)
        device.SetNoAckParameters(BootloaderTransferParameters);
    auto process = overTheAir ? firmware->MakeOADUpgradeProcess(device, device.OADClient(), std::move(order.image.Data),
                                                                std::move(onCompletion))
                              : firmware->MakeUpgradeProcess(device, std::move(order.image), order.completionAction,
                                                             *this, std::move(onCompletion));
    // Stored and followed before any listener runs and before the process starts, so that a
    // listener can already cancel it and its first events are not missed. The local pointer keeps
    // the process alive until the comparison below, even if it is cancelled.
    firmwareUpgradeProcess = process;
    FollowProcess(process, order.device);
    Engine::Guard("a listener of an upgrade's size", [&] { OnSizeOfFlashFileUpdated(*process, size); });
    if (process == firmwareUpgradeProcess) // a listener may have cancelled the upgrade
        process->StartProcess();
}

void VoxaDeviceManager::FollowProcess(const std::shared_ptr<IFirmwareUpgradeProcess>& process,
                                      const std::shared_ptr<AbstractVoxaDevice>& device) {
    // A process that was cancelled or replaced may still raise events. They are ignored, so that
    // they cannot disturb the upgrade that has taken its place.
    auto isCurrent = [this](IFirmwareUpgradeProcess& sender) { return &sender == firmwareUpgradeProcess.get(); };
    process->OnDeviceFlashStateUpdated.Add(this, [=, this](IFirmwareUpgradeProcess& sender, DeviceFlashState state) {
        if (!isCurrent(sender))
            return;
        // Keeps the sender alive while its own event is running, because the reset below may give
        // up the last other pointer to it.
        auto held = firmwareUpgradeProcess;
        if (state == DeviceFlashState::Idle)
            firmwareUpgradeProcess.reset(); // so that no listener can stop a process that has ended
        OnDeviceFlashStateUpdated(state);
    });
    process->OnDeviceFlashFailed.Add(
        this, [=, this](IFirmwareUpgradeProcess& sender, FlashErrorCode code, const std::string& message) {
            if (!isCurrent(sender))
                return;
            // The process is given up before the ports are switched on, because
            // `SwitchPortsOnAgain` leaves a hub alone while an upgrade is in progress.
            auto held = std::exchange(firmwareUpgradeProcess, nullptr);
            device->SetNoAckParameters(DeviceTypeGroup::RegularParameters);
            SwitchPortsOnAgain();
            OnDeviceFlashFailed(code, message); // comes last, because a listener may begin the next upgrade
        });
    process->OnFlashProgressPercentageUpdated.Add(this, [=, this](IFirmwareUpgradeProcess& sender, float percent) {
        if (isCurrent(sender))
            OnFlashProgressPercentageUpdated(percent);
    });
}

// Switches on the ports that `FlashFirmware` has switched off. This is needed if the upgrade ends before the hub enters
// its bootloader. If the hub is disconnected now, its ports are switched on when it reconnects.
void VoxaDeviceManager::SwitchPortsOnAgain() {
    auto device = hubWithoutPower.empty() ? nullptr : tracker.FindVoxaDevice(hubWithoutPower);
    // The stored ID is kept in this case, so that a later call can try again.
    if (!device || device->ConnectionState() != Ble::DeviceConnectionState::Connected)
        return;
    auto hub = dynamic_cast<VoxaDevice*>(device.get());
    // A hub with normal firmware stays without port power during an upgrade, and the ID is kept.
    // If the ID now belongs to a device of another class, no message is sent, but the ID is
    // forgotten.
    if (hub && IsFlashing())
        return;
    // Cleared before the message is sent, so that a call from within the sending does not send it
    // again.
    hubWithoutPower.clear();
    if (hub)
        hub->SendMessage(MessageHubAction{.action = HubAction::VCC_PORT_CONTROL_ON});
}

void VoxaDeviceManager::CleanUpAfter(IFirmwareUpgradeProcess& process, AbstractVoxaDevice& device) {
    process.OnDeviceFlashStateUpdated.RemoveAll(this);
    process.OnDeviceFlashFailed.RemoveAll(this);
    process.OnFlashProgressPercentageUpdated.RemoveAll(this);
    // A listener may already have stored another process here, which must stay.
    if (&process == firmwareUpgradeProcess.get())
        firmwareUpgradeProcess.reset();
    if (IsFlashing())
        return; // a listener has begun the next upgrade
    // Reached only if no upgrade follows, because the settings and the ports would otherwise be
    // changed under the new one.
    device.SetNoAckParameters(DeviceTypeGroup::RegularParameters);
    SwitchPortsOnAgain();
}

void VoxaDeviceManager::StopFirmwareUpgradeProcess() {
    if (!IsFlashing()) {
        log.Warn("Cannot stop non-existing firmwareUpgradeProcess");
        return;
    }
    log.Debug("StopFirmwareUpgradeProcess");
    // Covers an upgrade that is still in its wait. Without this, `StartProcess` would run after
    // the cancellation.
    StopRoutine(flashPreparation);
    // The copy keeps the process alive, because its handlers may clear the member while it stops.
    // If they have stored a different process by then, that one is not touched.
    if (auto process = firmwareUpgradeProcess) {
        process->StopProcess();
        if (process == firmwareUpgradeProcess)
            firmwareUpgradeProcess.reset();
    }
    SwitchPortsOnAgain();
    // Raised last, when nothing of the old upgrade is left to undo, so that a listener may begin
    // the next one.
    OnDeviceFlashFailed(FlashErrorCode::TransferCancelled, "Flashing process was cancelled from the application.");
}

} // namespace Voxa
