#pragma once

#include "connectioncenter/flow/ConnectionCenterPresenter.h"
#include "connectioncenter/flow/IConnectionCenter.h"

namespace Connection {

// Shows the progress of auto-connect, which connects a hub without the user picking one. Closing the panel does not
// stop the search.
class AutoConnectPresenter final : public ConnectionCenterPresenter {
public:
    explicit AutoConnectPresenter(const ConnectionCenterConfiguration& newConfiguration)
        : ConnectionCenterPresenter(PresenterKind::AutoConnectPresenter), configuration(newConfiguration) {}

    void AutoConnect(bool showView);
    bool IsAutoConnectRunning() const { return IsActivated(); }
    // Shows that a hub was connected. Calls `onComplete` at the end of the animation, or as soon as the panel is not
    // shown.
    void ConnectionSucceeded(std::function<void()> onComplete);
    void ConnectionFailed();
    void Deactivate(std::function<void()> onDeactivated = {}) override;

    Engine::Event<> OnNoDeviceFoundTimeout;

private:
    IAutoConnectView* View() const { return static_cast<IAutoConnectView*>(ConnectionCenterPresenter::View()); }
    IConnectionCenterView* MakeView() override;
    void StateUpdated(State oldState, State newState) override;
    void Close();
    void CompleteSuccess();
    void StopTimer();
    static Engine::Routine GiveUp(Engine::Ref<AutoConnectPresenter> presenter, float seconds);
    static Engine::Routine WatchSuccess(Engine::Ref<AutoConnectPresenter> presenter);

    const ConnectionCenterConfiguration& configuration;
    Engine::RoutineHandle noDeviceTimer;
    std::function<void()> afterSuccess;
};

} // namespace Connection
