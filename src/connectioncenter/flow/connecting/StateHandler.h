#pragma once

#include "connectioncenter/flow/presenters/AutoConnectPresenter.h"
#include "connectioncenter/flow/presenters/PermissionPrimingPresenter.h"
#include "connectioncenter/flow/upgrades/FirmwareUpgradePresenter.h"
#include "connectioncenter/flow/upgrades/PreFirmwareUpgradeCheckPresenter.h"

#include <deque>

namespace Connection {

struct Presenters {
    std::shared_ptr<AutoConnectPresenter> AutoConnect;
    std::shared_ptr<IDeviceOverviewPresenter> DeviceOverview; // none: there is no list to open
    std::shared_ptr<PermissionPrimingPresenter> PermissionPriming;
    std::shared_ptr<PreFirmwareUpgradeCheckPresenter> PreFirmwareUpgradeCheck;
    std::shared_ptr<FirmwareUpgradePresenter> FirmwareUpgrade;

    bool IsDeviceOverviewOpen() const { return DeviceOverview && DeviceOverview->IsShowing(); }
    void Close() const;

    template <class Action>
    void ForEach(Action action) const {
        action(*AutoConnect);
        if (DeviceOverview)
            action(*DeviceOverview);
        action(*PermissionPriming);
        action(*PreFirmwareUpgradeCheck);
        action(*FirmwareUpgrade);
    }
};

// What moves the flow.
enum class Command { Scan, Prime, Connect, Timeout, Idle, FirmwareUpgrade };

// The connection flow: what the connection center does next, whatever came of the last thing. A command that is given
// while another one is carried out waits for its end; one that the present state has no use for is ignored.
class StateHandler : public Engine::Trackable {
public:
    StateHandler(IConnectionHandler& newConnectionHandler, IAccessHandler& newAccessHandler,
                 const Presenters& newPresenters)
        : connectionHandler(newConnectionHandler), accessHandler(newAccessHandler), presenters(newPresenters) {}

    State CurrentState() const { return state; }
    // False when the flow cannot look for hubs now.
    bool Start(bool shouldOpenViewOnNextScanning);
    void Connect(DevicePtr device);

    Engine::Event<State> OnTransitioned;

private:
    struct Transition;
    static const Transition transitions[];
    struct Order {
        Command command;
        DevicePtr device;
    };

    bool HasAccess() const { return accessHandler.HasAccessToAll(); }
    bool LacksAccess() const { return !HasAccess(); }
    // Its panel went with the scene that it was shown in.
    bool IsPrimingUnseen() const { return !presenters.PermissionPriming->IsShowing(); }
    bool IsFirmwareDone() const { return !firmwareUpgradeInProgress; }
    bool MayScanAfterUpgrade() const;

    void Fire(Command command, DevicePtr device = {});
    const Transition* FindTransition(Command command) const;
    void Carry(const Order& order);
    void Leave();
    void Enter(State from, const DevicePtr& device);
    void WatchAccess();
    void WatchLostHubs();

    void EnterScanning();
    void HandleDeviceFound(const DevicePtr& device);
    static Engine::Routine WaitForScanning(Engine::Ref<StateHandler> flow);

    void EnterConnecting(const DevicePtr& device);
    void OnConnectCompleted(bool didConnect, const DevicePtr& device);
    void OnConnectSuccess(const DevicePtr& device);
    void ScanAfterConnecting();

    void EnterFirmwareUpgrading(const DevicePtr& device);
    void UpgradeFirmware(const DevicePtr& device);
    static Engine::Routine Reconnect(Engine::Ref<StateHandler> flow, DevicePtr device);
    void ExitFirmwareUpgrading();

    IConnectionHandler& connectionHandler;
    IAccessHandler& accessHandler;
    const Presenters& presenters;

    State state = State::Idling;
    std::deque<Order> waiting;
    bool isCarrying = false;
    bool openViewOnNextScanning = false, startsAnew = false;
    bool firmwareUpgradeInProgress = false;
    DevicePtr connectAfterUpgrade;
    std::vector<Engine::Connection> subscriptions; // of the present state
};

} // namespace Connection
