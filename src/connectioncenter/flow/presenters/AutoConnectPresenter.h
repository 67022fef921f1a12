#pragma once

#include "connectioncenter/flow/ConnectionCenterPresenter.h"
#include "connectioncenter/flow/IConnectionCenter.h"

namespace Connection {

// Shows how a hub is connected that nobody has picked. It is active as long as such a run lasts; the panel may be
// closed before.
class AutoConnectPresenter final : public ConnectionCenterPresenter {
public:
    explicit AutoConnectPresenter(const ConnectionCenterConfiguration& newConfiguration)
        : ConnectionCenterPresenter(PresenterKind::AutoConnectPresenter), configuration(newConfiguration) {}

    void AutoConnect(bool showView);
    bool IsAutoConnectRunning() const { return IsActivated(); }
    // The completion comes once nobody watches the success any more.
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
