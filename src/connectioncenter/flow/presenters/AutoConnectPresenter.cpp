/*
 * Runs auto-connect's panel together with a timeout for the case that no hub turns up.
 * `AutoConnect` activates the presenter and starts the timer; an attempt, a result, closing or
 * deactivating stops it. A success is kept in `afterSuccess` until the animation ends or the panel
 * is gone, and `CompleteSuccess` then passes it on. The search can outlive the panel, so the view
 * is checked before it is used.
 */
#include "AutoConnectPresenter.h"

#include "foundation/logging/Log.h"
#include "foundation/util/RoutineRunner.h"

namespace Connection {

static Logger::ILog& log = Logger::LogManager::GetLogger("Connection.AutoConnectPresenter");

// A repeated call restarts the timeout and can bring a hidden panel back, but does not activate
// the presenter a second time.
void AutoConnectPresenter::AutoConnect(bool showView) {
    StopTimer();
    // A timeout of -1 starts no timer, while 0 still starts one.
    if (float seconds = configuration.AutoConnectNoDeviceFoundTimeout; seconds >= 0)
        noDeviceTimer = Common::RoutineRunner::GetDefault().StartRoutine(GiveUp(this, seconds));
    if (IsAutoConnectRunning()) {
        log.Warn("AutoConnect called but is already running, showView: ", showView ? "True" : "False");
    } else {
        log.Info("AutoConnectPresenter Activate");
        Activate();
    }
    if (!showView || IsShowing())
        return;
    Show();
    if (View() && CurrentState() == State::Connecting)
        View()->Connecting(); // the connection attempt began before the panel was shown
}

IConnectionCenterView* AutoConnectPresenter::MakeView() {
    auto view = configuration.ViewFactories.AutoConnect ? configuration.ViewFactories.AutoConnect() : nullptr;
    if (!view)
        return nullptr;
    view->OnClosedClicked.Add(this, &AutoConnectPresenter::Close);
    if (configuration.DeviceSpriteProvider)
        view->SetDeviceSprite(configuration.DeviceSpriteProvider->GetSprite(Voxa::DeviceType::Hub65));
    return view;
}

void AutoConnectPresenter::StateUpdated(State oldState, State newState) {
    log.Info("AutoConnect OnStateUpdated oldState: ", oldState, " newState: ", newState);
    if (newState != State::Connecting)
        return;
    // A hub has been found, so the timeout must not close the panel during the attempt.
    StopTimer();
    if (View())
        View()->Connecting();
}

void AutoConnectPresenter::ConnectionFailed() {
    if (afterSuccess)
        return; // the panel is still showing the success of another hub
    log.Warn("AutoConnect has failed connecting to device");
    StopTimer();
    if (View())
        View()->ConnectFailed();
}

void AutoConnectPresenter::ConnectionSucceeded(std::function<void()> onComplete) {
    log.Info("AutoConnect ConnectionSucceeded");
    StopTimer();
    afterSuccess = std::move(onComplete);
    if (IsShowing())
        View()->ConnectSucceeded(Engine::IfExists(this, [this] { CompleteSuccess(); }));
    Common::RoutineRunner::GetDefault().StartRoutine(WatchSuccess(this));
}

// Covers what the view's callback cannot: a panel that is closed during the animation or was not
// shown at all. The loop also ends once `CompleteSuccess` has emptied `afterSuccess`.
Engine::Routine AutoConnectPresenter::WatchSuccess(Engine::Ref<AutoConnectPresenter> presenter) {
    while (presenter && presenter->afterSuccess && presenter->IsShowing())
        co_await Engine::NextFrame();
    if (presenter)
        presenter->CompleteSuccess();
}

void AutoConnectPresenter::CompleteSuccess() {
    // Both the animation and `WatchSuccess` end up here. Emptying the member before the call lets
    // the first one through and makes the second return.
    auto complete = std::exchange(afterSuccess, {});
    if (!complete)
        return;
    complete();
    // Tested after the callback, which may itself have closed the panel.
    if (IsShowing() && configuration.HideAutoConnectViewWhenSucceeded)
        Hide();
}

Engine::Routine AutoConnectPresenter::GiveUp(Engine::Ref<AutoConnectPresenter> presenter, float seconds) {
    co_await Engine::Seconds(seconds);
    // The presenter may have been destroyed during the wait.
    if (!presenter)
        co_return;
    presenter->OnNoDeviceFoundTimeout();
    presenter->Close();
}

void AutoConnectPresenter::StopTimer() {
    Common::RoutineRunner::GetDefault().StopRoutine(noDeviceTimer);
}

// Closes the panel. This does not stop a search: auto-connect still connects a hub that is found later.
void AutoConnectPresenter::Close() {
    if (CurrentState() == State::Idling)
        return Deactivate();
    log.Info("AutoConnectPresenter HideImmediate");
    StopTimer();
    if (IsShowing())
        Hide();
}

void AutoConnectPresenter::Deactivate(std::function<void()> onDeactivated) {
    log.Info("AutoConnectPresenter Deactivate");
    StopTimer();
    ConnectionCenterPresenter::Deactivate(std::move(onDeactivated));
}

} // namespace Connection
