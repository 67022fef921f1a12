#pragma once

#include "connectioncenter/flow/presenters/AutoConnectPresenter.h"
#include "connectioncenter/flow/presenters/PermissionPrimingPresenter.h"
#include "connectioncenter/flow/upgrades/FirmwareUpgradePresenter.h"
#include "connectioncenter/flow/upgrades/PreFirmwareUpgradeCheckPresenter.h"

#include <deque>

namespace Connection {

struct Presenters {
    std::shared_ptr<AutoConnectPresenter> AutoConnect;
    std::shared_ptr<IDeviceOverviewPresenter> DeviceOverview; // null if there is no list of hubs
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

// The commands that change the state of the flow.
enum class Command { Scan, Prime, Connect, Timeout, Idle, FirmwareUpgrade };

// The state machine of the connection flow: decides what the connection center does next. A command that is given while
// another one is being executed is queued. A command that is not allowed in the current state is ignored.
class StateHandler : public Engine::Trackable {
public:
    StateHandler(IConnectionHandler& newConnectionHandler, IAccessHandler& newAccessHandler,
                 const Presenters& newPresenters)
        : connectionHandler(newConnectionHandler), accessHandler(newAccessHandler), presenters(newPresenters) {}

    State CurrentState() const { return state; }
    // Starts to search for hubs, as described at `IConnectionCenter::Start`.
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
    // Returns whether the panel that asks for permissions must be shown again. It may have been destroyed with the
    // scene that contained it.
    bool IsPrimingUnseen() const { return !presenters.PermissionPriming->IsShowing(); }
    bool IsFirmwareDone() const { return !firmwareUpgradeInProgress; }
    bool MayScanAfterUpgrade() const;

    void Fire(Command command, DevicePtr device = {});
    const Transition* FindTransition(Command command) const;
    void CarryOut(const Order& order);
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
    static Engine::Routine UpgradeNext(Engine::Ref<StateHandler> flow, DevicePtr device);
    void ScanAfterConnecting();

    void EnterFirmwareUpgrading(const DevicePtr& device);
    void UpgradeFirmware(const DevicePtr& device);
    void GiveUpUpgrade(const std::string& hubID);
    static Engine::Routine Reconnect(Engine::Ref<StateHandler> flow, DevicePtr device);
    void ExitFirmwareUpgrading();

    IConnectionHandler& connectionHandler;
    IAccessHandler& accessHandler;
    const Presenters& presenters;

    State state = State::Idling;
    std::deque<Order> waiting;
    bool isCarryingOut = false;
    bool openViewOnNextScanning = false, startsAnew = false;
    bool firmwareUpgradeInProgress = false;
    DevicePtr connectAfterUpgrade;
    std::vector<Engine::Connection> subscriptions; // end when the state changes
};

} // namespace Connection
