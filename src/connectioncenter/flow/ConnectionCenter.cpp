/*
 * Connects the parts that lead the user from searching for a hub to a connected one. The
 * presenters report when their panels open and close, and `connectionHandler` is told of this as
 * events. `stateHandler` moves between states, which `Follow` passes back to the activated
 * presenters.
 */
#include "ConnectionCenter.h"

#include "foundation/logging/Log.h"
#include "upgrades/PackagedFirmware.h"

#include <algorithm>

namespace Connection {

static Logger::ILog& log = Logger::LogManager::GetLogger("Connection.ConnectionCenter");

// `configuration` still has its default values while the members are constructed, and is filled at
// the end of the constructor. The members must therefore not rely on its contents in their own
// constructors.
ConnectionCenter::ConnectionCenter(Voxa::IVoxaDeviceManager& newManager, IAccessHandler& accessHandler,
                                   ConnectionCenterConfiguration initialConfiguration,
                                   std::shared_ptr<IDeviceOverviewPresenter> deviceOverview)
    : manager(newManager),
      connectionHandler(manager, accessHandler, configuration),
      presenters{Engine::Make<AutoConnectPresenter>(configuration), std::move(deviceOverview),
                 Engine::Make<PermissionPrimingPresenter>(configuration),
                 Engine::Make<PreFirmwareUpgradeCheckPresenter>(configuration),
                 Engine::Make<FirmwareUpgradePresenter>(manager, configuration)},
      stateHandler(connectionHandler, accessHandler, presenters) {
    connectionHandler.OnUpdated.Add(this, [this](auto& event) { OnEvent(event); });
    accessHandler.AccessUpdated.Add(this, [this](auto& access) { OnAccessUpdated(access); });
    presenters.ForEach([this](auto& presenter) { Follow(presenter); });
    // The timeout is ignored if the panel is no longer showing, or if a hub is connected or
    // already connecting.
    presenters.AutoConnect->OnNoDeviceFoundTimeout.Add(this, [this] {
        if (presenters.AutoConnect->IsShowing() && manager.DevicesConnected(true).empty())
            connectionHandler.Tell(FailedToFindADeviceEvent{});
    });
    if (auto& overview = presenters.DeviceOverview) {
        overview->RequestConnectToDevice.Add(this, [this](auto& device) { stateHandler.Connect(device); });
        overview->RequestDisconnectFromDevice.Add(this, &ConnectionCenter::Disconnect);
    }
    // Comes last, so that the subscriptions are in place when the hubs in sight are queued.
    SetConfiguration(std::move(initialConfiguration));
}

ConnectionCenter::~ConnectionCenter() {
    // The members still exist here, so subscriptions that run during the deactivation can use
    // them.
    presenters.ForEach([](auto& presenter) { presenter.Deactivate(); });
}

void ConnectionCenter::SetConfiguration(ConnectionCenterConfiguration newConfiguration) {
    configuration = std::move(newConfiguration);
    // An empty library is replaced by the firmware that is packaged with the app.
    if (configuration.FirmwareLibrary.empty())
        configuration.FirmwareLibrary = LoadPackagedFirmware();
    connectionHandler.GetDeviceAddressLookup().SetMaxAllowedDevices(configuration.MaxDevices);
    connectionHandler.QueueAllInSight();
}

void ConnectionCenter::Follow(ConnectionCenterPresenter& presenter) {
    // A presenter misses transitions while it is inactive, so it gets the current state on
    // activation. Otherwise a panel opened during a scan would not learn of the scan until the
    // next transition.
    presenter.OnActivated.Add(this, [&] { presenter.ConnectionCenterStateUpdated(stateHandler.CurrentState()); });
    stateHandler.OnTransitioned.Add(this, [&](State state) {
        if (!presenter.IsActivated())
            return;
        log.Info("ConnectionCenter OnStateHandlerTransitioned state: ", state);
        presenter.ConnectionCenterStateUpdated(state);
    });
    presenter.OnShowing.Add(this, [&](auto&) { connectionHandler.Tell(ViewOpenedEvent{presenter.Kind()}); });
    presenter.OnHiding.Add(this, [&](auto&) { connectionHandler.Tell(ViewClosedEvent{presenter.Kind()}); });
}

void ConnectionCenter::OpenAutoConnect() {
    presenters.AutoConnect->AutoConnect(true);
    LookForHubs();
    // A hub may already be connecting, because hubs reconnect by themselves after an upgrade. `Connect` makes the panel
    // show the progress of such a hub.
    for (auto& device : manager.DevicesConnected(true))
        stateHandler.Connect(device);
}

void ConnectionCenter::OpenDeviceOverview() {
    if (presenters.DeviceOverview)
        presenters.DeviceOverview->Activate(connectionHandler);
    LookForHubs();
}

void ConnectionCenter::CloseDeviceOverview() {
    if (presenters.DeviceOverview)
        presenters.DeviceOverview->Deactivate();
}

// Starts the search for hubs again if it has ended, for example after an upgrade, or if the app has paused it. Called
// when a panel opens, because the user is then looking for hubs.
void ConnectionCenter::LookForHubs() {
    // `false` asks `Start` not to open a view. In states other than these three nothing happens,
    // so work in progress is left alone.
    if (stateHandler.CurrentState() == State::Idling || stateHandler.CurrentState() == State::PermissionPriming)
        stateHandler.Start(false);
    else if (stateHandler.CurrentState() == State::Scanning)
        connectionHandler.StartScanning();
}

void ConnectionCenter::Disconnect(const DevicePtr& device) {
    // The answer may come after this object is gone, so the callback checks `self` before it uses
    // a member. If the disconnect fails, the panel stays open and no event is told.
    connectionHandler.RequestDisconnectFromDevice(device, [self = Engine::Ref(this), device](bool didDisconnect) {
        if (!didDisconnect)
            return log.Warn("Disconnect for device ", device->DeviceName(), " failed");
        if (!self)
            return;
        self->presenters.AutoConnect->Deactivate();
        self->connectionHandler.Tell(DisconnectedEvent{device, false});
    });
}

std::vector<DevicePtr> ConnectionCenter::IsConnectedTo() const {
    auto connected = manager.Devices();
    // A hub that is still connecting does not count, because its interrogation has not finished.
    std::erase_if(connected, [](auto& device) { return device->State() != Voxa::DeviceState::InterrogationFinished; });
    return connected;
}

} // namespace Connection
