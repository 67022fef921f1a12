#pragma once

#include "Panels.h"

namespace Connection {

// What the connection center is doing.
enum class State { Idling, Scanning, PermissionPriming, Connecting, FirmwareUpgrading };

// Stands between the flow and a panel. While it is active it hears of the flow's states and can show its view, which is
// made at its first showing and destroyed at the deactivation.
class ConnectionCenterPresenter : public Engine::SelfHolding {
public:
    PresenterKind Kind() const { return kind; }

    virtual void Activate(std::function<void()> onActivated = {});
    virtual void Deactivate(std::function<void()> onDeactivated = {});
    bool IsActivated() const { return isActivated; }
    bool IsShowing() const { return view && view->IsActive(); }

    void ConnectionCenterStateUpdated(State newState);

    Engine::Event<> OnActivated;
    Engine::Event<> OnDeactivated;
    Engine::Event<ConnectionCenterPresenter&> OnShowing;
    Engine::Event<ConnectionCenterPresenter&> OnHiding;

protected:
    explicit ConnectionCenterPresenter(PresenterKind newKind) : kind(newKind) {}

    // Fails while it is not active. Without a view to make nothing is shown, and the callback comes at once.
    void Show(std::function<void()> onShowing = {});
    void Hide(std::function<void()> onHiding = {});
    virtual IConnectionCenterView* MakeView() = 0;
    IConnectionCenterView* View() const { return view.Get(); }

    State CurrentState() const { return state; }
    virtual void StateUpdated(State /*oldState*/, State /*newState*/) {}

private:
    const PresenterKind kind;
    bool isActivated = false;
    State state = State::Idling;
    Engine::Ref<IConnectionCenterView> view;
};

// The list of hubs, which the panels bring along whole. From its first opening on it hears of every hub that is found.
class IDeviceOverviewPresenter : public ConnectionCenterPresenter {
public:
    using ConnectionCenterPresenter::Activate;
    virtual void Activate(IConnectionHandler& connectionHandler) = 0;

    Engine::Event<const DevicePtr&> RequestConnectToDevice;
    Engine::Event<const DevicePtr&> RequestDisconnectFromDevice;

protected:
    IDeviceOverviewPresenter() : ConnectionCenterPresenter(PresenterKind::DeviceOverviewPresenter) {}
};

} // namespace Connection
