#pragma once

#include "Panels.h"

namespace Connection {

// What the connection center is doing.
enum class State { Idling, Scanning, PermissionPriming, Connecting, FirmwareUpgrading };

// Base class of the presenters. Each one links a panel, its view, to the connection flow that `StateHandler` controls.
// An active presenter is notified when the state of the flow changes, and can show its panel. The panel is created when
// it is first shown, and destroyed when the presenter is deactivated.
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

    // Shows the view, which is created if there is none. Throws if the presenter is not active. If no view can be
    // created, `onShowing` is called at once.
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

// The presenter of the list of hubs. Unlike the other presenters, it is implemented in `connectioncenter/panels`.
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
