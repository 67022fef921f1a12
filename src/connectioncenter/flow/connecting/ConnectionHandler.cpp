#include "ConnectionHandler.h"

#include "engine/core/Guard.h"
#include "foundation/logging/Log.h"
#include "foundation/util/RoutineRunner.h"

#include <algorithm>

namespace Connection {

using Voxa::BluetoothState;
using Voxa::DeviceManagerState;
using Voxa::DeviceState;

static Logger::ILog& log = Logger::LogManager::GetLogger("Connection.ConnectionHandler");

namespace {

constexpr float pollSeconds = 0.1f;

Common::RoutineRunner& Runner() {
    return Common::RoutineRunner::GetDefault();
}

} // namespace

ConnectionHandler::ConnectionHandler(Voxa::IVoxaDeviceManager& newManager, IAccessHandler& newAccessHandler,
                                     const ConnectionCenterConfiguration& newConfiguration)
    : manager(newManager), accessHandler(newAccessHandler), configuration(newConfiguration) {
    accessHandler.AccessUpdated.Add(this, [this](auto&) {
        if (!accessHandler.HasAccessToAll())
            Abandon();
    });
    manager.OnDeviceStateUpdated.Add(this, &ConnectionHandler::HandleDeviceStateUpdated);
    manager.OnDeviceFlashFailed.Add(this, [this](auto, auto&) { hubNumbers.Update(); });
    // Resumes scanning if it stops during a search, but only while Bluetooth is on. While Bluetooth is off, every
    // request to scan is answered with `NotScanning`, so this would be repeated forever.
    manager.OnScanStateUpdated.Add(this, [this](DeviceManagerState state) {
        if (isSearching &&
            (state == DeviceManagerState::NotScanning || state == DeviceManagerState::StopScanRequested) &&
            manager.BluetoothState() == BluetoothState::On)
            manager.Scan();
    });
}

void ConnectionHandler::Abandon() {
    Runner().StopRoutine(scanRoutine);
    foundDevices.clear();
    for (auto& connector : std::exchange(activeConnectors, {}))
        abandonedAttempts.insert(connector->DeviceID());
}

bool ConnectionHandler::IsAllowed(const Voxa::IVoxaDevice& device) const {
    auto& allowed = configuration.AllowedDevices;
    return allowed.empty() || std::ranges::count(allowed, device.Type()) > 0;
}

void ConnectionHandler::HandleDeviceStateUpdated(Voxa::IVoxaDevice& device, DeviceState oldState,
                                                 DeviceState newState) {
    log.Info("CC: state updated for device:", device.DeviceName(), " hash:", device.DeviceID(),
             " states old:", oldState, " new:", newState);
    bool hasGone = HasLink(oldState) && !HasLink(newState);
    bool isReady = newState == DeviceState::InterrogationFinished;
    if (oldState == DeviceState::InterrogationFinished)
        autoConnectOrder.HubDisconnected(device.DeviceID());
    // When a hub has disconnected, auto-connect may connect another one, even if it was found long ago. All visible
    // hubs are therefore reported again.
    if (hasGone)
        QueueAllInSight();
    if (isReady) {
        autoConnectOrder.HubConnected(device.DeviceID());
        device.OnDeviceWillSwitchOff.Remove(this, &ConnectionHandler::SendAway);
        device.OnDeviceWillSwitchOff.Add(this, &ConnectionHandler::SendAway);
        if (abandonedAttempts.erase(device.DeviceID()) > 0)
            Tell(ConnectedEvent{device.Type()});
    }
    if (newState == DeviceState::Connecting)
        Tell(ConnectingEvent{device.Type()});
    // A hub reconnects by itself after an upgrade. If another hub has taken its address and no other address is free,
    // the upgraded hub is disconnected.
    if (isReady && !device.IsBootLoader() && !addressLookup.TryGetAddressForVoxaDevice(device))
        manager.DisconnectDevice(device);
    if (hasGone || isReady)
        hubNumbers.Update();
    if (newState != DeviceState::DisconnectedAdvertising || !IsAllowed(device))
        return;
    QueueFound(device.Self());
    Tell(DeviceFoundEvent{device.Type()});
}

// Remembers that a hub leaves on purpose, for example because its own button switches it off. Auto-connect then does
// not wait for this hub to return.
void ConnectionHandler::SendAway(Voxa::IVoxaDevice& device) {
    autoConnectOrder.HubSentAway(device);
    hubNumbers.EndPartnership(device.DeviceID());
    // Some types of hubs raise `OnDeviceWillSwitchOff` only after they have disconnected. Until now, such a hub counted
    // as lost, and the other hubs had to wait for it. They are now reported again, so that they can be connected.
    if (autoConnectOrder.StopWaitingFor(device.DeviceID()))
        QueueAllInSight();
}

bool ConnectionHandler::GetIsScanning() const {
    auto state = manager.ScanState();
    log.Info("CC:CH:GetIsScanning VDM:ScanState:", state,
             ": scanRoutine:", scanRoutine.IsRunning() ? "NotNull" : "null");
    return scanRoutine.IsRunning() &&
           (state == DeviceManagerState::ScanRequested || state == DeviceManagerState::Scanning);
}

void ConnectionHandler::StartScanning() {
    autoConnectOrder.SearchStarted();
    ContinueScanning();
}

void ConnectionHandler::ContinueScanning() {
    bool waitsForBluetooth = scanRoutine.IsRunning() && manager.BluetoothState() == BluetoothState::Off;
    // If a search is already running, this only reports the visible hubs again. `isSearching` is checked too, because
    // the radio may also be scanning for a firmware upgrade.
    if (isSearching && (waitsForBluetooth || GetIsScanning()))
        return QueueAllInSight();
    Runner().StopRoutine(scanRoutine);
    manager.Scan();
    isSearching = true;
    secondsWithoutDevice = 0;
    scanRoutine = Runner().StartRoutine(ScanRoutine(this));
    QueueAllInSight();
    Tell(ScanningStartedEvent{});
}

void ConnectionHandler::StopScanning() {
    Tell(ScanningStoppedEvent{});
    // Without a search, the radio may be scanning for a firmware upgrade, which must not be interrupted.
    if (!std::exchange(isSearching, false))
        return;
    log.Info("CC:CH:StopScanning About to call VDM.StopScanning");
    manager.StopScanning();
}

void ConnectionHandler::QueueFound(DevicePtr device) {
    if (scanRoutine.IsRunning() && !std::ranges::count(foundDevices, device))
        foundDevices.push_back(std::move(device));
}

void ConnectionHandler::QueueAllInSight() {
    for (auto& device : manager.Devices())
        if (device->State() == DeviceState::DisconnectedAdvertising && IsAllowed(*device))
            QueueFound(device);
    std::ranges::stable_sort(foundDevices, {},
                             [&](auto& device) { return autoConnectOrder.FailedAttempts(device->DeviceID()); });
}

// Regularly reports the hubs that were found. Keeps running after `StopScanning`, so that hubs that are found later are
// still reported.
Engine::Routine ConnectionHandler::ScanRoutine(Engine::Ref<ConnectionHandler> handler) {
    while (handler) {
        co_await Engine::Seconds(pollSeconds);
        if (handler && handler->manager.BluetoothState() == BluetoothState::On)
            handler->ReportFoundDevices();
    }
}

void ConnectionHandler::ReportFoundDevices() {
    if (auto hubsThatStayAway = autoConnectOrder.PassTime(pollSeconds); !hubsThatStayAway.empty()) {
        for (auto& id : hubsThatStayAway)
            hubNumbers.EndPartnership(id);
        QueueAllInSight();
    }
    secondsWithoutDevice = foundDevices.empty() ? secondsWithoutDevice + pollSeconds : 0;
    for (auto& device : std::exchange(foundDevices, {})) {
        log.Verbose("DeviceFound");
        Engine::Guard("a hub that was found", [&] { OnDeviceFound(device); });
    }
    if (secondsWithoutDevice <= configuration.ScanTimeout)
        return;
    secondsWithoutDevice = 0;
    log.Info("NoDeviceFound");
    Engine::Guard("a search without result", [&] { OnNoDeviceFound(); });
}

void ConnectionHandler::RequestConnectToDevice(DevicePtr device, std::function<void(bool)> onComplete) {
    if (auto current = manager.FindVoxaDevice(device->DeviceID()))
        device = current;
    auto& id = device->DeviceID();
    // Does not start a second attempt to connect the same hub. The attempt that is already under way reports its own
    // result.
    if (std::ranges::count(activeConnectors, id, [](auto& connector) { return connector->DeviceID(); }) > 0)
        return;
    abandonedAttempts.erase(id);
    auto complete = [=, this](bool didConnect) {
        std::erase_if(activeConnectors, [&](auto& connector) { return connector->DeviceID() == device->DeviceID(); });
        autoConnectOrder.AttemptEnded(device->DeviceID(), didConnect);
        hubNumbers.Update(); // now, because `onComplete` may start an upgrade, during which the numbers do not change
        if (didConnect)
            Tell(ConnectedEvent{device->Type()});
        else
            Tell(FailedToConnectEvent{device->Type()});
        onComplete(didConnect);
    };
    auto connector = Engine::Make<VoxaDeviceConnector>(device, manager, addressLookup,
                                                       configuration.InterrogationTimeout, std::move(complete));
    activeConnectors.push_back(connector);
    connector->Connect();
}

void ConnectionHandler::RequestDisconnectFromDevice(DevicePtr device, std::function<void(bool)> onComplete) {
    Runner().StartRoutine(Disconnect(this, std::move(device), std::move(onComplete)));
}

Engine::Routine ConnectionHandler::Disconnect(Engine::Ref<ConnectionHandler> handler, DevicePtr device,
                                              std::function<void(bool)> onComplete) {
    log.Info("CC: requesting disconnect of device:", device->DeviceName(), " hash:", device->DeviceID());
    bool isInterrogated =
        device->State() == DeviceState::InterrogationFinished || device->State() == DeviceState::InterrogationFailed;
    // A hub that is being flashed must stay connected and keep its address.
    bool isFlashed = device->IsBootLoader() && handler->manager.FlashState() != Voxa::DeviceFlashState::Idle;
    if (isFlashed || !(isInterrogated || device->IsBootLoader())) {
        log.Info("CC: failed disconnect of device:", device->DeviceName(), " hash:", device->DeviceID());
        onComplete(false);
        co_return;
    }
    handler->SendAway(*device);
    // The user continues with the remaining hubs, so one of them becomes the first hub. This happens as soon as the hub
    // disconnects, because the program of the control pad then starts again.
    auto moveHubsUp = device->OnDeviceStateUpdated.Connect([handler](auto&, auto, DeviceState state) {
        if (handler && !HasLink(state))
            handler->hubNumbers.MoveHubsUp();
    });
    if (device->IsBootLoader()) {
        handler->manager.DisconnectDevice(*device);
        handler->addressLookup.RemoveDevices(std::vector{device->DeviceID()});
    } else {
        handler->manager.RequestDeviceToSwitchOff(*device);
    }
    auto isConnected = [&] {
        return std::ranges::count(handler->manager.DevicesConnected(true), device->DeviceID(),
                                  [](auto& one) { return one->DeviceID(); }) > 0;
    };
    float waited = 0;
    while (handler && isConnected() && waited <= handler->configuration.ScanTimeout) {
        co_await Engine::Seconds(pollSeconds);
        waited += pollSeconds;
    }
    if (!handler)
        co_return;
    if (!isConnected())
        handler->hubNumbers.MoveHubsUp(); // in case the hub was already disconnected when this function was called
    onComplete(!isConnected());
}

std::vector<DevicePtr> ConnectionHandler::GetAllKnownVoxaDevices() const {
    auto known = manager.Devices();
    for (auto& id : addressLookup.AllKnownDeviceIds())
        if (!std::ranges::count(known, id, [](auto& device) { return device->DeviceID(); }))
            if (auto away = manager.FindVoxaDevice(id))
                known.push_back(away);
    return known;
}

bool ConnectionHandler::GetShouldAutoConnect() const {
    return configuration.ShouldAutoConnect && std::ranges::none_of(manager.Devices(), [](auto& device) {
               return device->State() == DeviceState::InterrogationFinished;
           });
}

} // namespace Connection
