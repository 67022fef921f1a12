#pragma once

#include "connectioncenter/flow/IConnectionCenter.h"
#include "foundation/ui/dialogs/StandardDialog.h"

namespace Connection {

// The test flows. They differ in whether they show panels, use auto-connect and upgrade firmware.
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

// Runs a test flow, and checks whether a hub is connected, or has up-to-date firmware, before a timeout.
class VerifiableConnectionFlow final : public Engine::Component {
public:
    Engine::Event<> OnFlowCompleted;
    Engine::Event<FailReason> OnFlowFailed;

    // Runs a test flow after a countdown of three seconds, in which the user can switch on a hub.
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

// Opens a panel for developers, which can start and stop scanning or run a test flow. Closing the panel only hides it.
void OpenConnectionCenterDebugger(IConnectionCenter& connectionCenter);

} // namespace Connection
