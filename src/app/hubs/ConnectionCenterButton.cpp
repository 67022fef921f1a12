#include "ConnectionCenterButton.h"

#include "HardwareRequiredDialog.h"
#include "foundation/timers/TimerProvider.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;
using namespace Connection;
using Tweening::Easings;

static constexpr float hubShift = 5; // how far the hub moves down while more waves are shown above it

Node ConnectionCenterButtonTemplate(ConnectionCenterButtonPresentation& view) {
    auto badge = [](Ref<Object>& place, auto&&... parts) {
        return Node{"Badge", Anchored(Place::TopRight, 30, 30, -5, -5), Hidden, Piece(15, Paper),
                    std::forward<decltype(parts)>(parts)...} >>
               place;
    };
    auto mark = [&](Ref<Object>& place, Color color, const char* icon) {
        return badge(place, Node{"Color", Sized(24, 24), Piece(12, color)}, Icon(icon, 16, Paper));
    };
    auto wave = [](float size, Ref<Arc>& arc) {
        return Node{"Wave", Anchored(Place::Center, size, size, 0, -3), Arc(2.7f, Ink, -38, 38) >> arc};
    };
    auto disc = Pressable<SinkingButton>(
        "Hubs", Sized(64, 64), 32, 5, OnMat,
        Node{"Hub", Sized(32, 32),
             Image({.sprite = "ui/icons/connect.svg", .color = Ink, .keepsAspect = true, .receivesPointer = false})} >>
            view.hub,
        wave(39, view.waves[0]), wave(52, view.waves[1]));
    // The badges are part of the button, so that a tap on them presses it.
    disc.Add(
        badge(view.badges[0], Build(SpinnerTemplate, [](Object& spinner) { spinner.Rect().SetLocalScale(0.6f); })));
    disc.Add(mark(view.badges[1], Good, "ui/icons/check.svg"));
    disc.Add(mark(view.badges[2], Wrong, "ui/icons/close.svg"));
    return {"Hub button", Sized(64, 64), std::move(disc) >> view.button};
}

void ConnectionCenterButtonPresentation::Created() {
    for (auto& wave : waves)
        wave->SetAlpha(0);
}

void ConnectionCenterButtonPresentation::Show(Indicator newIndicator) {
    auto old = std::exchange(indicator, newIndicator);
    if (old == indicator)
        return;
    auto resize = [this](Indicator which, float size, const Tweening::EasingEquation& easing, bool stays) {
        if (which == Indicator::None)
            return;
        auto place = static_cast<std::size_t>(which) - 1;
        auto& badge = badges[place];
        float from = badge->IsActive() ? badge->Rect().LocalScale().x : 0;
        badge->SetActive(true);
        badgeTweeners[place].OverSeconds(0.2f).EvaluatedBy(easing).Start(
            this, from, size, [badge](float scale) { badge->Rect().SetLocalScale(scale); },
            [badge, stays] { badge->SetActive(stays); });
    };
    resize(old, 0, Easings::Linear(), false);
    resize(indicator, 1, Easings::BackOut(), true);
}

void ConnectionCenterButtonPresentation::ShowScanning(bool scanning) {
    if (std::exchange(isScanning, scanning) == scanning)
        return;
    for (auto& wave : waves)
        wave->SetAlpha(0);
    scanningTweener.OverSeconds(0.4f)
        .EvaluatedBy(Easings::SineInOut())
        .Start(
            this, hub->Rect().AnchoredPosition().y, scanning ? -hubShift : 0,
            [this](float y) {
                hub->Rect().SetAnchoredPosition({0, y});
            },
            [this] {
                if (isScanning)
                    Wave(0);
            });
}

// Fades in one wave after the other, then fades them out in the same order.
void ConnectionCenterButtonPresentation::Wave(std::size_t step) {
    float from = step < 2 ? 0 : 1;
    scanningTweener.OverSeconds(0.5f)
        .EvaluatedBy(Easings::Linear())
        .Start(
            this, from, 1 - from, [this, step](float alpha) { waves[step % 2]->SetAlpha(alpha); },
            [this, step] { Wave((step + 1) % 4); });
}

void ConnectionCenterButtonControl::Start() {
    Common::TimerProvider::Instance().AddTimer(timer, "ConnectionCenterButton");
    View().button->Clicked.Add(this, &ConnectionCenterButtonControl::HandleClick);
    connectionCenter.OnEvent.Add(this, [this](auto& event) {
        std::visit([this](auto& own) { Handle(own); }, event);
        ShowIndicators();
    });
    auto& manager = connectionCenter.ConnectionHandler().VoxaSDK();
    manager.OnDeviceStateUpdated.Add(this, [this](auto&&...) {
        WatchSearch();
        ShowIndicators();
    });
    manager.OnDeviceDisconnected.Add(this, [this](auto& hub, auto) {
        Handle(DisconnectedEvent{hub.Self(), true});
        ShowIndicators();
    });
    // If the first hub is no longer connected, another one now takes its number. This is done when the screen opens,
    // because programs address hubs by their numbers, which must not change while a program runs.
    connectionCenter.ConnectionHandler().MoveHubsUp();
    // Starts the search if auto-connect is enabled and no hub is connected. If a hub is connected, a tap on the
    // button opens a panel instead of starting a search.
    scanningInitiated = IsAnyLinked();
    if (!scanningInitiated && settings.GetIsAutoConnectEnabled())
        StartOrResumeScanning();
    ShowIndicators();
}

void ConnectionCenterButtonControl::Disposing() {
    connectionCenter.OnEvent.RemoveAll(this);
    auto& manager = connectionCenter.ConnectionHandler().VoxaSDK();
    manager.OnDeviceStateUpdated.RemoveAll(this);
    manager.OnDeviceDisconnected.RemoveAll(this);
    Common::TimerProvider::Instance().RemoveTimer(timer);
    // Ends the search, because nothing else would end it after this button is gone. The button of the next screen can
    // start a new search.
    PauseScanning();
    connectionCenter.Close();
}

void ConnectionCenterButtonControl::HandleClick() {
    if (!scanningInitiated) {
        wantsList = !settings.GetIsAutoConnectEnabled();
        StartOrResumeScanning();
    } else if (!HasAnyConnectedDevices() && connectionCenter.ConnectionHandler().GetShouldAutoConnect()) {
        connectionCenter.OpenAutoConnect();
    } else {
        connectionCenter.OpenDeviceOverview();
    }
}

void ConnectionCenterButtonControl::StartOrResumeScanning() {
    if (!scanningInitiated) {
        connectionCenter.Start(false);
    } else if (std::exchange(scanningPaused, false)) {
        connectionCenter.ConnectionHandler().StartScanning();
        Handle(ScanningStartedEvent());
    }
}

void ConnectionCenterButtonControl::PauseScanning() {
    if (!std::exchange(scanningPaused, true))
        connectionCenter.ConnectionHandler().StopScanning();
}

// Pauses the search when a hub is ready, because the connection center would not stop by itself. `GetShouldAutoConnect`
// is false then. If the hub disconnects before it is ready, the search continues, and its timeout starts again.
void ConnectionCenterButtonControl::WatchSearch() {
    if (!isScanning || std::ranges::any_of(openPanels, IsFullscreen))
        return;
    if (!connectionCenter.ConnectionHandler().GetShouldAutoConnect())
        PauseScanning();
    else if (!IsAnyLinked() && !timer.IsRunning())
        timer.RestartTimer();
}

void ConnectionCenterButtonControl::GiveUp() {
    if (GetObject().IsActive())
        timeOutControl = CreateChild<AutoConnectTimeOutControl>();
    hasFailed = true;
    PauseScanning();
    ShowIndicators();
}

Climb ConnectionCenterButtonControl::OnNotify(const EventPtr& event) {
    if (!As<RetryConnectionEventArgs>(event))
        return Climb::Continue;
    timeOutControl->DisposeAsync([this] { StartOrResumeScanning(); });
    return Climb::Break;
}

// Stops the timeout of the search, and closes the dialog that says that no hub was found. Called when a hub is found.
void ConnectionCenterButtonControl::EndWaiting() {
    timer.StopTimer();
    hasFailed = false;
    if (timeOutControl)
        timeOutControl->DisposeAsync();
}

void ConnectionCenterButtonControl::Handle(const DisconnectedEvent& event) {
    hasFailed = hasFailed || (event.DidDeviceLoseConnection && !HasAnyConnectedDevices());
}

void ConnectionCenterButtonControl::Handle(const FailedToConnectEvent&) {
    hasFailed = connectionCenter.ConnectionHandler().GetShouldAutoConnect();
}

void ConnectionCenterButtonControl::Handle(const ScanningStartedEvent&) {
    scanningInitiated = isScanning = true;
    scanningPaused = false;
    bool isOpen = std::ranges::any_of(openPanels, IsFullscreen);
    if (!isOpen && wantsList) {
        wantsList = false;
        return connectionCenter.OpenDeviceOverview();
    }
    if (!isOpen && (!settings.GetIsAutoConnectEnabled() || HasAnyConnectedDevices()))
        return PauseScanning();
    hasFailed = false;
    if (!isOpen)
        timer.RestartTimer();
}

void ConnectionCenterButtonControl::Handle(const ScanningStoppedEvent&) {
    timer.StopTimer();
    isScanning = false;
}

void ConnectionCenterButtonControl::Handle(const ViewOpenedEvent& event) {
    if (openPanels.empty()) {
        PushWayBack([this] {
            // The back key must not close panels that install firmware or ask for permissions.
            if (std::ranges::all_of(openPanels, IsFullscreen))
                connectionCenter.Close();
        });
        Opened();
    }
    openPanels.insert(event.Presenter);
    if (event.Presenter == PresenterKind::PermissionPrimingPresenter)
        scanningInitiated = false;
    if (!IsFullscreen(event.Presenter))
        return;
    timer.StopTimer();
    StartOrResumeScanning();
}

void ConnectionCenterButtonControl::Handle(const ViewClosedEvent& event) {
    openPanels.erase(event.Presenter);
    if (openPanels.empty()) {
        PopWayBack();
        Closed();
    }
    if (!IsFullscreen(event.Presenter))
        return;
    if (HasAnyConnectedDevices() || !settings.GetIsAutoConnectEnabled()) {
        PauseScanning();
    } else if (isScanning) {
        hasFailed = false;
        timer.RestartTimer();
    }
}

void ConnectionCenterButtonControl::ShowIndicators() {
    using enum ConnectionCenterButtonPresentation::Indicator;
    View().Show(HasAnyConnectedDevices() ? Connected : IsAnyLinked() ? Connecting : hasFailed ? Error : None);
    View().ShowScanning(isScanning && !HasAnyConnectedDevices());
}

void AddConnectionCenterButton(AgentTable& agents, IConnectionCenter& connectionCenter,
                               const SettingsProvider& settings) {
    agents.Add<AutoConnectTimeOutControl>(AutoConnectTimeOutTemplate, [] { return AutoConnectTimeOutControl(); });
    agents.Add<HardwareRequiredDialogControl>(HardwareRequiredDialogTemplate, [](HardwareRequiredOptions& options) {
        return HardwareRequiredDialogControl(std::move(options));
    });
    agents.Add<ConnectionCenterButtonControl>(
        ConnectionCenterButtonTemplate, [&] { return ConnectionCenterButtonControl(connectionCenter, settings); });
}

} // namespace Kinetra
