#include "StateHandler.h"

#include "connectioncenter/flow/upgrades/PreFirmwareUpdateCheck.h"
#include "engine/core/Guard.h"
#include "engine/services/System.h"
#include "foundation/logging/Log.h"
#include "foundation/util/RoutineRunner.h"

#include <algorithm>

namespace Connection {

using Voxa::DeviceState;

static Logger::ILog& log = Logger::LogManager::GetLogger("Connection.StateHandler");

namespace {

// Returns whether the system itself asks the user for permissions when the app scans for hubs. Only iOS does this.
bool AsksWhileScanning() {
    return Engine::System::Current().Kind() == Engine::SystemKind::IOS;
}

} // namespace

void Presenters::Close() const {
    AutoConnect->Deactivate();
    if (DeviceOverview)
        DeviceOverview->Deactivate();
}

struct StateHandler::Transition {
    State from;
    Command command;
    State to;
    bool (StateHandler::*isAllowed)() const = nullptr;
};

const StateHandler::Transition StateHandler::transitions[]{
    {State::Idling, Command::Scan, State::Scanning},
    {State::Idling, Command::Prime, State::PermissionPriming, &StateHandler::LacksAccess},
    {State::Scanning, Command::Connect, State::Connecting},
    {State::Scanning, Command::Timeout, State::Idling},
    {State::Scanning, Command::Prime, State::PermissionPriming},
    {State::Scanning, Command::Scan, State::Scanning},
    {State::PermissionPriming, Command::Scan, State::Scanning, &StateHandler::HasAccess},
    {State::PermissionPriming, Command::Idle, State::Idling},
    {State::PermissionPriming, Command::Prime, State::PermissionPriming, &StateHandler::IsPrimingUnseen},
    {State::Connecting, Command::Connect, State::Connecting},
    {State::Connecting, Command::Scan, State::Scanning, &StateHandler::HasAccess},
    {State::Connecting, Command::Idle, State::Idling},
    {State::Connecting, Command::Prime, State::PermissionPriming},
    {State::Connecting, Command::FirmwareUpgrade, State::FirmwareUpgrading},
    // While an upgrade is running, the flow stays in this state, because the hub has no complete firmware.
    {State::FirmwareUpgrading, Command::Connect, State::Connecting, &StateHandler::IsFirmwareDone},
    {State::FirmwareUpgrading, Command::Scan, State::Scanning, &StateHandler::MayScanAfterUpgrade},
    {State::FirmwareUpgrading, Command::Idle, State::Idling, &StateHandler::IsFirmwareDone},
};

bool StateHandler::MayScanAfterUpgrade() const {
    return IsFirmwareDone() && (presenters.IsDeviceOverviewOpen() || connectionHandler.GetShouldAutoConnect());
}

const StateHandler::Transition* StateHandler::FindTransition(Command command) const {
    auto found = std::ranges::find_if(transitions, [&](auto& transition) {
        return transition.from == state && transition.command == command &&
               (!transition.isAllowed || (this->*transition.isAllowed)());
    });
    return found == std::end(transitions) ? nullptr : found;
}

bool StateHandler::Start(bool shouldOpenViewOnNextScanning) {
    openViewOnNextScanning = shouldOpenViewOnNextScanning;
    startsAnew = true;
    if (!AsksWhileScanning() && LacksAccess()) {
        Fire(Command::Prime);
        return true;
    }
    if (!FindTransition(Command::Scan))
        return false;
    Fire(Command::Scan);
    return true;
}

// Connects a hub. During a firmware upgrade, only remembers the hub, to connect it afterwards.
void StateHandler::Connect(DevicePtr device) {
    if (firmwareUpgradeInProgress)
        connectAfterUpgrade = std::move(device);
    else
        Fire(Command::Connect, std::move(device));
}

void StateHandler::Fire(Command command, DevicePtr device) {
    waiting.push_back({command, std::move(device)});
    if (std::exchange(isCarryingOut, true))
        return;
    while (!waiting.empty()) {
        auto order = std::move(waiting.front());
        waiting.pop_front();
        CarryOut(order);
    }
    isCarryingOut = false;
}

// Executes a command, which changes the state of the flow. Exceptions are logged, so that they do not keep the flow
// from reaching its next state.
void StateHandler::CarryOut(const Order& order) {
    auto transition = FindTransition(order.command);
    if (!transition) {
        log.Warn(order.command, " is not possible while ", state);
        return;
    }
    Engine::Guard("the end of a connection state", [&] { Leave(); });
    auto from = std::exchange(state, transition->to);
    Engine::Guard("a new connection state", [&] { OnTransitioned(state); });
    log.Info(order.command, " | ", from, " => ", state);
    Engine::Guard("the beginning of a connection state", [&] { Enter(from, order.device); });
}

void StateHandler::Leave() {
    subscriptions.clear();
    if (state == State::Scanning) {
        connectionHandler.StopScanning();
    } else if (state == State::FirmwareUpgrading) {
        presenters.PreFirmwareUpgradeCheck->Deactivate();
        if (auto next = std::exchange(connectAfterUpgrade, {}))
            Fire(Command::Connect, next);
    }
}

void StateHandler::Enter(State from, const DevicePtr& device) {
    switch (state) {
    case State::Idling:
        if (from == State::PermissionPriming)
            presenters.Close();
        else if (presenters.IsDeviceOverviewOpen() || presenters.AutoConnect->IsShowing())
            Fire(Command::Scan);
        else if (from == State::FirmwareUpgrading)
            WatchLostHubs();
        return;
    case State::Scanning:
        return EnterScanning();
    case State::PermissionPriming:
        return presenters.PermissionPriming->Prime(accessHandler, [this](bool hasAccess) {
            if (!hasAccess)
                connectionHandler.Tell(FailedToAllowAllPermissions{});
            Fire(hasAccess ? Command::Scan : Command::Idle);
        });
    case State::Connecting:
        return EnterConnecting(device);
    case State::FirmwareUpgrading:
        return EnterFirmwareUpgrading(device);
    }
}

void StateHandler::WatchAccess() {
    subscriptions.push_back(accessHandler.AccessUpdated.Connect([this](auto&) {
        if (LacksAccess())
            Fire(Command::Prime);
    }));
}

// Starts the search again when a hub is lost, if auto-connect is switched on. This is needed after an upgrade, when the
// flow is idle because the upgraded hub is connected.
void StateHandler::WatchLostHubs() {
    auto isConnected = [](DeviceState each) { return HasLink(each) && each != DeviceState::InterrogationFailed; };
    subscriptions.push_back(connectionHandler.VoxaSDK().OnDeviceStateUpdated.Connect(
        [=, this](auto& device, DeviceState oldState, DeviceState newState) {
            if (isConnected(oldState) && !isConnected(newState) && !device.IsBootLoader() &&
                connectionHandler.GetShouldAutoConnect())
                Fire(Command::Scan);
        }));
}

void StateHandler::EnterScanning() {
    // The app may have lost a permission or Bluetooth while the flow was idle or was upgrading a hub. The flow does not
    // watch the access in these two states, so it checks the access now.
    if (!AsksWhileScanning() && LacksAccess())
        return Fire(Command::Prime);
    subscriptions.push_back(connectionHandler.OnNoDeviceFound.Connect([this] {
        presenters.AutoConnect->Deactivate();
        Fire(Command::Timeout);
    }));
    subscriptions.push_back(
        connectionHandler.OnDeviceFound.Connect([this](auto& device) { HandleDeviceFound(device); }));
    WatchAccess();
    if (std::exchange(startsAnew, false))
        connectionHandler.StartScanning();
    else
        connectionHandler.ContinueScanning();
    if (AsksWhileScanning())
        Common::RoutineRunner::GetDefault().StartRoutine(WaitForScanning(this));
    if (!std::exchange(openViewOnNextScanning, false))
        return;
    if (connectionHandler.GetShouldAutoConnect())
        presenters.AutoConnect->AutoConnect(true);
    else if (presenters.DeviceOverview)
        presenters.DeviceOverview->Activate(connectionHandler);
}

Engine::Routine StateHandler::WaitForScanning(Engine::Ref<StateHandler> flow) {
    co_await Engine::Seconds(0.2);
    if (flow && flow->state == State::Scanning && !flow->connectionHandler.GetIsScanning() && flow->LacksAccess())
        flow->Fire(Command::Prime);
}

void StateHandler::HandleDeviceFound(const DevicePtr& device) {
    if (device->State() == DeviceState::DisconnectedAdvertising && connectionHandler.GetShouldAutoConnect() &&
        connectionHandler.IsNext(*device, presenters.AutoConnect->IsShowing()) &&
        connectionHandler.GetDeviceAddressLookup().TryGetAddressForVoxaDevice(*device))
        Fire(Command::Connect, device);
}

void StateHandler::EnterConnecting(const DevicePtr& device) {
    WatchAccess();
    connectionHandler.RequestConnectToDevice(
        device, [this, device](bool didConnect) { OnConnectCompleted(didConnect, device); });
}

void StateHandler::OnConnectCompleted(bool didConnect, const DevicePtr& device) {
    log.Info("OnConnectCompleted didConnect: ", didConnect ? "True" : "False");
    auto& autoConnect = *presenters.AutoConnect;
    if (!didConnect) {
        if (autoConnect.IsAutoConnectRunning())
            autoConnect.ConnectionFailed();
        log.Warn("Connection failed!");
        ScanAfterConnecting();
    } else if (autoConnect.IsAutoConnectRunning()) {
        log.Info("AutoConnect is running, trigger animation before calling OnConnectSuccess");
        autoConnect.ConnectionSucceeded([this, device] { OnConnectSuccess(device); });
    } else {
        log.Info("Call OnConnectSuccess");
        OnConnectSuccess(device);
    }
}

void StateHandler::OnConnectSuccess(const DevicePtr& device) {
    log.Info("Connection succeeded");
    if (state == State::Connecting && device->State() == DeviceState::InterrogationFinished &&
        presenters.FirmwareUpgrade->ShouldUpgradeFirmware(*device)) {
        log.Info("Upgrading firmware");
        Fire(Command::FirmwareUpgrade, device);
        presenters.AutoConnect->Deactivate();
        return;
    }
    log.Info("Start scanning");
    if (state == State::Connecting)
        ScanAfterConnecting();
    else
        Common::RoutineRunner::GetDefault().StartRoutine(UpgradeNext(this, device));
}

// Upgrades a hub that was connected together with others, and became ready after the flow had left the state
// `Connecting`. Waits until the flow has finished with the other hubs. Does nothing if the hub needs no upgrade.
Engine::Routine StateHandler::UpgradeNext(Engine::Ref<StateHandler> flow, DevicePtr device) {
    while (flow && flow->state != State::Scanning && flow->state != State::Idling)
        co_await Engine::NextFrame();
    if (!flow || device->State() != DeviceState::InterrogationFinished ||
        !flow->presenters.FirmwareUpgrade->ShouldUpgradeFirmware(*device))
        co_return;
    if (flow->state == State::Idling)
        flow->Fire(Command::Scan); // because `Command::Connect` is not possible while the flow is idle
    flow->Fire(Command::Connect, device);
}

// Starts the next search at the end of a connection attempt. If several hubs are being connected, the first attempt
// that ends starts the search. When the other attempts end, the flow is usually in another state, and this function
// does nothing.
void StateHandler::ScanAfterConnecting() {
    if (state == State::Connecting)
        Fire(HasAccess() ? Command::Scan : Command::Prime);
}

void StateHandler::EnterFirmwareUpgrading(const DevicePtr& device) {
    log.Info("FirmwareUpgradeState OnEntry(), is device ready?: ",
             PreFirmwareUpdateCheck(device.get()) == FirmwareUpdateReadiness::OK ? "True" : "False");
    presenters.PreFirmwareUpgradeCheck->Check(device, [this, device](bool isReady) {
        log.Info("CC: Device ", device->DeviceName(),
                 isReady ? " is ready, start firmware upgrade" : " readiness check did not succeed!");
        if (isReady)
            UpgradeFirmware(device);
        else if (connectionHandler.GetShouldAutoConnect())
            Fire(Command::Scan); // the hub has gone, but another one may be found
        else
            ExitFirmwareUpgrading();
    });
}

void StateHandler::UpgradeFirmware(const DevicePtr& device) {
    firmwareUpgradeInProgress = true;
    bool wasInBootloader = device->IsBootLoader();
    connectionHandler.Tell(FirmwareUpgradeStartedEvent{device->Type()});
    presenters.FirmwareUpgrade->StartFirmwareUpgrade(*device, [=, this](bool hasSucceeded) {
        connectionHandler.Tell(FirmwareUpgradeCompletedEvent{hasSucceeded});
        if (hasSucceeded)
            log.Info("CC: Firmware upgrade success reported to ConnectionCenter for device:", device->DeviceName(),
                     ", if auto-connect is chosen as FlashCompletionAction, the HUBKIT will handle the re-connect "
                     "behaviour");
        if (!hasSucceeded)
            GiveUpUpgrade(device->DeviceID());
        if (!hasSucceeded || !wasInBootloader)
            return ExitFirmwareUpgrading();
        log.Info("Fire delayed Connect command, as device device:", device->DeviceName(), " hash:", device->DeviceID(),
                 " was already in bootloader mode when it was connected.");
        Common::RoutineRunner::GetDefault().StartRoutine(Reconnect(this, device));
    });
}

// Lets the other hubs move up after a failed upgrade, because programs cannot use a hub that has not come back or is
// still in its bootloader. Disconnects the latter. Otherwise the user could not repeat the upgrade, which starts when
// the hub is connected. Does nothing if the hub is ready, or if its upgrade came over the air. Such a hub still has its
// old firmware, so it keeps its number like any other hub that was lost.
void StateHandler::GiveUpUpgrade(const std::string& hubID) {
    auto hub = connectionHandler.VoxaSDK().FindVoxaDevice(hubID);
    if (hub && (hub->IsReady() || Voxa::DeviceTypeGroup::OAD.Contains(hub->Type())))
        return;
    connectionHandler.MoveHubsUp();
    if (hub && hub->IsBootLoader() && HasLink(hub->State()))
        connectionHandler.RequestDisconnectFromDevice(hub, [](bool) {});
}

// Connects a hub again after an upgrade if it was already in its bootloader before. Other hubs reconnect by themselves.
// Scans until the hub reappears as a new object, or until `secondsOfPatience` have passed.
Engine::Routine StateHandler::Reconnect(Engine::Ref<StateHandler> flow, DevicePtr device) {
    constexpr float secondsBefore = 0.2f, secondsAfter = 1.5f, secondsOfPatience = 20;
    co_await Engine::Seconds(secondsBefore);
    if (!flow)
        co_return;
    auto& handler = flow->connectionHandler;
    log.Info("Request disconnect from device");
    handler.RequestDisconnectFromDevice(device, [](bool) {});
    handler.ContinueScanning();
    co_await Engine::Seconds(secondsAfter);
    for (float waited = 0; flow && waited < secondsOfPatience; waited += 0.1f) {
        for (auto& returned : handler.VoxaSDK().Devices()) {
            if (returned->DeviceID() != device->DeviceID() || returned->IsBootLoader() ||
                returned->State() != DeviceState::DisconnectedAdvertising)
                continue;
            handler.StopScanning();
            flow->firmwareUpgradeInProgress = false;
            log.Info("Fire new Connect command");
            flow->Fire(Command::Connect, returned);
            co_return;
        }
        co_await Engine::Seconds(0.1);
    }
    if (!flow)
        co_return;
    handler.StopScanning();
    flow->ExitFirmwareUpgrading();
}

void StateHandler::ExitFirmwareUpgrading() {
    firmwareUpgradeInProgress = false;
    if (state == State::FirmwareUpgrading)
        Fire(presenters.IsDeviceOverviewOpen() ? Command::Scan : Command::Idle);
}

} // namespace Connection
