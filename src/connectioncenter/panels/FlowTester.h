#pragma once

#include "connectioncenter/flow/IConnectionCenter.h"
#include "foundation/ui/dialogs/StandardDialog.h"

namespace Connection {

// What of the connection center a scripted run uses.
enum class ConnectionCenterFlowConfiguration {
    Default,
    Headless,
    HeadlessAndUpgradeFW,
    AutoConnect,
    CCUpgradesFW,
    CCUpgradeFwAndAutoConnect
};
std::string_view ToFriendlyString(ConnectionCenterFlowConfiguration flow);

enum class FailReason { Timeout, CannotConnect, Disconnected, Cancelled };

// Runs the connection center as told and looks whether a hub gets connected, or its firmware becomes current, in time.
class VerifiableConnectionFlow final : public Engine::Component {
public:
    Engine::Event<> OnFlowCompleted;
    Engine::Event<FailReason> OnFlowFailed;

    // Three seconds to switch a hub on come first.
    void Run(IConnectionCenter& newConnectionCenter, ConnectionCenterFlowConfiguration newFlow);

private:
    static Engine::Routine CountDown(Engine::Ref<VerifiableConnectionFlow> flow);
    void Execute();
    static Engine::Routine Watch(Engine::Ref<VerifiableConnectionFlow> flow);
    bool IsReached();
    void FlowFailed(FailReason reason);
    void Restore();
    void Say(const std::string& text) const;
    std::string Name() const { return ToText(flowConfig); }

    IConnectionCenter* connectionCenter = nullptr;
    ConnectionCenterFlowConfiguration flowConfig{};
    Engine::Ref<Common::StandardDialog> dialog;
    Engine::RoutineHandle routine;
    bool storedAutoConnect = false, storedUpgrade = false, isExecuting = false, fwUpdateRunning = false;
    int timeout = 0; // in seconds
};

// A developer's panel: scan by hand, or run one of the flows. It stays in the scene, shown or hidden.
void OpenConnectionCenterDebugger(IConnectionCenter& connectionCenter);

} // namespace Connection
