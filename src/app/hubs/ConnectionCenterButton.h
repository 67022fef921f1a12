#pragma once

#include "AutoConnectTimeOut.h"
#include "app/activities/UserSettings.h"
#include "connectioncenter/flow/IConnectionCenter.h"
#include "foundation/timers/CountdownTimer.h"
#include "foundation/ui/kit/Shapes.h"

#include <set>

namespace Kinetra {

// A round button with a phone and a hub on it. More waves above them show that a search is running, and a badge shows
// whether a hub is connected.
class ConnectionCenterButtonPresentation final : public Presentation {
public:
    enum class Indicator { None, Connecting, Connected, Error };

    Engine::Ref<Engine::Button> button;
    Engine::Ref<Engine::Object> hub;
    std::array<Engine::Ref<Common::Kit::Arc>, 2> waves;
    std::array<Engine::Ref<Engine::Object>, 3> badges; // for each `Indicator` except `None`

    void Show(Indicator newIndicator);
    using Presentation::Show;
    void ShowScanning(bool scanning);

    void Created() override;

private:
    void Wave(std::size_t step);

    Indicator indicator = Indicator::None;
    bool isScanning = false;
    std::array<Tweening::FloatTweener, 3> badgeTweeners;
    Tweening::FloatTweener scanningTweener;
};
Engine::Node ConnectionCenterButtonTemplate(ConnectionCenterButtonPresentation& view);

// The button for hubs, on each screen that uses them. It shows whether a hub is connected. The search starts by itself
// if the user has enabled auto-connect, otherwise when the button is tapped.
class ConnectionCenterButtonControl final : public Control<ConnectionCenterButtonPresentation> {
public:
    static constexpr float SecondsOfSearching = 30;

    ConnectionCenterButtonControl(Connection::IConnectionCenter& newConnectionCenter,
                                  const SettingsProvider& newSettings)
        : connectionCenter(newConnectionCenter), settings(newSettings) {}

    // `Opened` is raised when a panel of the connection center covers the screen, such as the list of hubs or the
    // progress of a firmware upgrade. `Closed` is raised when the last of these panels closes.
    Engine::Event<> Opened, Closed;

    void Start() override;

private:
    using PresenterKind = Connection::PresenterKind;
    static bool IsFullscreen(PresenterKind panel) {
        return panel == PresenterKind::AutoConnectPresenter || panel == PresenterKind::DeviceOverviewPresenter;
    }

    Climb OnNotify(const EventPtr& event) override;
    void Disposing() override;

    void HandleClick();
    void StartOrResumeScanning();
    void PauseScanning();
    void WatchSearch();
    void GiveUp();

    // These functions handle events of the connection center. After every event, the indicators are updated.
    void Handle(const Connection::ConnectingEvent&) { EndWaiting(); }
    void Handle(const Connection::ConnectedEvent&) { EndWaiting(); }
    void Handle(const Connection::DisconnectedEvent& event);
    void Handle(const Connection::FailedToConnectEvent&);
    void Handle(const Connection::FailedToAllowAllPermissions&) { wantsList = false; }
    void Handle(const Connection::ScanningStartedEvent&);
    void Handle(const Connection::ScanningStoppedEvent&);
    void Handle(const Connection::ViewOpenedEvent& event);
    void Handle(const Connection::ViewClosedEvent& event);
    template <class Other>
    void Handle(const Other&) {}

    void EndWaiting();
    void ShowIndicators();

    // Returns whether a hub is ready for use. A hub in its bootloader, for example, is connected but not ready.
    bool HasAnyConnectedDevices() const {
        return !connectionCenter.ConnectionHandler().VoxaSDK().ReadyDevices().empty();
    }
    bool IsAnyLinked() const { return !connectionCenter.ConnectionHandler().VoxaSDK().DevicesConnected(true).empty(); }

    Connection::IConnectionCenter& connectionCenter;
    const SettingsProvider& settings;

    bool scanningInitiated = false, scanningPaused = false;
    bool isScanning = false, hasFailed = false;
    bool wantsList = false; // whether the list of hubs opens when the search starts
    std::set<PresenterKind> openPanels;
    Common::CountdownTimer timer{SecondsOfSearching, [this] { GiveUp(); }};
    Engine::Ref<AutoConnectTimeOutControl> timeOutControl;
};

void AddConnectionCenterButton(AgentTable& agents, Connection::IConnectionCenter& connectionCenter,
                               const SettingsProvider& settings);

} // namespace Kinetra
