/*
 * Tests the connection center by running it with chosen settings and watching whether a hub gets
 * connected or upgraded in time. `Run` starts a countdown, `Execute` stores the current settings
 * and applies those of the flow, and `Watch` checks the result once a second. Success, failure and
 * a new run all put the stored settings back, guarded by `isExecuting`. A single routine handle
 * serves the countdown and the watching, so that stopping it ends whichever is active. A small
 * debugger panel selects the flow and starts it.
 */
#include "FlowTester.h"

#include "engine/scene/World.h"
#include "foundation/logging/Log.h"
#include "foundation/ui/kit/Kit.h"
#include "foundation/util/View.h"

namespace Connection {

using namespace Engine;
using namespace Common::Kit;
using Flow = ConnectionCenterFlowConfiguration;
using Voxa::DeviceFlashState;
using Voxa::DeviceManagerState;

static Logger::ILog& log = Logger::LogManager::GetLogger("Connection.VerifiableConnectionFlow");

namespace {

// The panel that a flow opens once its settings are applied.
enum class Opens { Nothing, Overview, AutoConnect };

// Describes a test flow. `flows` has one row for each value of `ConnectionCenterFlowConfiguration`, in the same order.
struct FlowRow {
    std::string_view description;
    bool autoConnects, upgrades;
    Opens opens;
};
constexpr FlowRow flows[]{
    {"CC visible. Auto-connect off. FW upgrade off.", false, false, Opens::Overview},
    {"CC hidden. Auto-connect on. FW upgrade off.", true, false, Opens::Nothing},
    {"CC hidden. Auto-connect on. FW upgrade on.", true, true, Opens::Nothing},
    {"CC visible. Auto-connect on. FW upgrade off.", true, false, Opens::AutoConnect},
    {"CC visible. Auto-connect off. FW upgrade on.", false, true, Opens::Overview},
    {"CC visible. Auto-connect on. FW upgrade on.", true, true, Opens::AutoConnect},
};

// The value is used as an index without a check, so a new flow needs its row in `flows` at the
// same position.
const FlowRow& RowOf(Flow flow) {
    return flows[static_cast<std::size_t>(flow)];
}

void Configure(IConnectionCenter& connectionCenter, bool autoConnects, bool upgrades) {
    // Works on a copy and changes two settings, so the others are handed back as they were.
    auto configuration = connectionCenter.Configuration();
    configuration.ShouldAutoConnect = autoConnects;
    configuration.ShouldAutoUpgradeFw = upgrades;
    connectionCenter.SetConfiguration(std::move(configuration));
}

} // namespace

std::string_view ToFriendlyString(Flow flow) {
    return RowOf(flow).description;
}

void VerifiableConnectionFlow::Say(const std::string& text) const {
    if (dialog)
        dialog->BodyText->SetText(text);
}

// The order matters. The old routine stops first, so that it cannot go on with the new values.
// `Restore` must come before the assignments, because the old settings belong to the old
// connection center. A run that was still counting down has changed no settings, so there is
// nothing to restore.
void VerifiableConnectionFlow::Run(IConnectionCenter& newConnectionCenter, Flow newFlow) {
    StopRoutine(routine);
    if (isExecuting)
        Restore();
    connectionCenter = &newConnectionCenter;
    flowConfig = newFlow;
    log.Info("Run flow selected connect flow: ", Name());
    connectionCenter->ConnectionHandler().StopScanning();
    routine = StartRoutine(CountDown(this));
}

Routine VerifiableConnectionFlow::CountDown(Ref<VerifiableConnectionFlow> flow) {
    auto text = "Count down for testing Connection Center flow " + flow->Name() +
                "\nPower on a Voxa device now.\nStarting in\n\n ";
    // The same dialog stays in use while the flow is watched, so the user can cancel during the
    // countdown and during the test.
    flow->dialog = Common::DialogController::DisplayCancelOptionDialog(
        "Connection Center Flow Tester", text, false, [flow] { flow->FlowFailed(FailReason::Cancelled); });
    log.Verbose("Countdown to start: ");
    for (int counter = 3; counter > 0; --counter) {
        log.Verbose(counter, "...");
        flow->Say(text + std::to_string(counter) + "...");
        co_await UnscaledSeconds(1);
    }
    flow->Say("Running the Connection Center flow " + flow->Name());
    // This must remain the last step, because `Execute` stores the watching routine in `routine`,
    // in place of this one.
    flow->Execute();
}

void VerifiableConnectionFlow::Execute() {
    auto& configuration = connectionCenter->Configuration();
    // The values must be copied before `Configure` replaces the configuration.
    storedAutoConnect = configuration.ShouldAutoConnect;
    storedUpgrade = configuration.ShouldAutoUpgradeFw;
    log.Verbose("StoreCurrentCCConfig, GetShouldAutoConnect: ", storedAutoConnect ? "True" : "False",
                " GetShouldUpgradeFirmware ", storedUpgrade ? "True" : "False");
    // From here on the stored values are valid, and each way out of the test has to restore them.
    isExecuting = true;
    fwUpdateRunning = false;
    auto& row = RowOf(flowConfig);
    connectionCenter->ConnectionHandler().StartScanning();
    Configure(*connectionCenter, row.autoConnects, row.upgrades);
    if (row.opens == Opens::Overview)
        connectionCenter->OpenDeviceOverview();
    else if (row.opens == Opens::AutoConnect)
        connectionCenter->OpenAutoConnect();
    routine = StartRoutine(Watch(this));
}

Routine VerifiableConnectionFlow::Watch(Ref<VerifiableConnectionFlow> flow) {
    // The spelling "Runnning" is kept on purpose, because others may rely on this text.
    auto running = "Runnning Connection Center flow '" + flow->Name() + "'\n";
    // The countdown is a member and not a local variable, because `IsReached` sets it back while
    // an upgrade is in progress. Without an upgrade there are eight checks, the first one at once,
    // and the flow fails after about eight seconds.
    for (flow->timeout = 8; flow->timeout > 0; --flow->timeout) {
        // `fwUpdateRunning` comes from the previous check, so this text follows a change one
        // second later.
        flow->Say(running + (flow->fwUpdateRunning ? "Flashing in progress..."
                                                   : "Timeout in \n \n " + std::to_string(flow->timeout) + "..."));
        if (flow->IsReached()) {
            log.Info("FlowCompleteWithSuccess");
            flow->Say("Flow '" + flow->Name() + "' was successfully completed!");
            // The settings are restored before `OnFlowCompleted`, so listeners already find the
            // user's own settings and may start the next flow.
            flow->Restore();
            // The dialog stays open to show the result. Without its callbacks, closing it no
            // longer reports a completed flow as cancelled.
            if (flow->dialog)
                flow->dialog->OnCloseClicked = flow->dialog->OnCancelClicked = nullptr;
            flow->OnFlowCompleted();
            co_return;
        }
        co_await UnscaledSeconds(1);
    }
    flow->FlowFailed(FailReason::Timeout);
}

// Without an upgrade, one connected hub is enough. With an upgrade, the flow is reached when the
// firmware needs no upgrade or when flashing has completed. This method also updates
// `fwUpdateRunning` and `timeout` for `Watch`.
bool VerifiableConnectionFlow::IsReached() {
    auto& manager = connectionCenter->ConnectionHandler().VoxaSDK();
    auto connected = manager.DevicesConnected(true);
    if (!RowOf(flowConfig).upgrades)
        return !connected.empty();
    // First checks whether an upgrade is running. During an upgrade, the hub may be disconnected, and
    // `GetShouldUpgradeFirmware` returns false as if the firmware were up to date.
    fwUpdateRunning = manager.FlashState() != DeviceFlashState::Idle;
    // Nothing is connected or being flashed yet, so the countdown goes on.
    if (!fwUpdateRunning && connected.empty())
        return false;
    // The check above guarantees a connected hub whenever no upgrade is running, so `front` is
    // valid here. During an upgrade the list may be empty, and the first condition keeps `front`
    // from being called.
    if (!fwUpdateRunning && !connectionCenter->GetShouldUpgradeFirmware(*connected.front())) {
        log.Info("Device's FW was already up-to-date");
        return true;
    }
    // An upgrade may take as long as it needs, so the timeout starts again.
    fwUpdateRunning = true;
    // This also applies when an upgrade is due but has not begun. `Watch` lowers the value before
    // its next check, so if the hub then disappears without flashing, checks follow at 4, 3, 2 and
    // 1 before the flow fails.
    timeout = 5;
    log.Info("Flashing in progress");
    bool isCompleted = manager.FlashState() == DeviceFlashState::FlashingCompleted;
    if (isCompleted)
        log.Info("Flashing completed!");
    return isCompleted;
}

// Serves the dialog's cancel button as well as the timeout. When the user cancels during the
// countdown, `isExecuting` is still false and the settings are left alone. The event comes last,
// so listeners find the test stopped and the settings restored.
void VerifiableConnectionFlow::FlowFailed(FailReason reason) {
    log.Info("FlowFailed, reason: ", reason);
    Say("Flow '" + Name() + "' failed, reason was:\n" + ToText(reason));
    StopRoutine(routine);
    if (isExecuting)
        Restore();
    OnFlowFailed(reason);
}

void VerifiableConnectionFlow::Restore() {
    // Clearing the flag keeps a later `Run` or `FlowFailed` from writing these old values over
    // newer settings.
    isExecuting = false;
    Configure(*connectionCenter, storedAutoConnect, storedUpgrade);
}

namespace {

class ConnectionCenterDebuggerView final : public Common::View<> {
public:
    Ref<Button> closeButton, runConnectFlowButton;
    Ref<LabelButton> scanButton, flowButton;
    Ref<Text> scanText, selectedFlowText;
    // Must be set before the first `Update`, which uses it without a check.
    IConnectionCenter* connectionCenter = nullptr;

    void Created() override {
        Choose(Flow::Default);
        closeButton->Clicked.Add(this, [this] {
            log.Verbose("CC Debugger View closed");
            HideImmediate();
        });
        // Steps through the rows of `flows` and starts again after the last one: with six rows, (5
        // + 1) % 6 = 0.
        flowButton->Clicked.Add(
            this, [this] { Choose(static_cast<Flow>((static_cast<std::size_t>(selected) + 1) % std::size(flows))); });
        // Asks for the actual state instead of remembering the last click, because a test flow
        // starts and stops scanning, too.
        scanButton->Clicked.Add(this, [this] {
            auto& handler = connectionCenter->ConnectionHandler();
            if (handler.VoxaSDK().ScanState() == DeviceManagerState::NotScanning)
                handler.StartScanning();
            else
                handler.StopScanning();
        });
        runConnectFlowButton->Clicked.Add(this, [this] {
            // The test has an object of its own, because it continues after this panel is hidden.
            auto runner = World::Current().Find<VerifiableConnectionFlow>();
            // The runner is created once and then found again, so a second run goes to the same
            // object and ends a test that is still running.
            if (!runner)
                runner = &World::Current().Scene().AddChild("Flow").Add<VerifiableConnectionFlow>();
            runner->Run(*connectionCenter, selected);
            HideImmediate();
        });
    }
    void Update() override {
        auto state = connectionCenter->ConnectionHandler().VoxaSDK().ScanState();
        scanText->SetText("ScanState: " + ToText(state));
        scanButton->SetText(state == DeviceManagerState::NotScanning ? "Start Scan" : "Stop Scan");
    }

private:
    void Choose(Flow flow) {
        selected = flow;
        flowButton->SetText(ToText(flow));
        selectedFlowText->SetText("<b>Selected flow: </b>\n\n" + std::string(ToFriendlyString(flow)));
    }

    Flow selected = Flow::Default;
};

Node DebuggerTemplate(ConnectionCenterDebuggerView& view) {
    auto sentence = Sentence();
    // The description contains a `<b>` tag, which needs rich text.
    sentence.rich = true;
    return {"Connection center debugger", OnScreen(Layer::Debugger, 584),
            Panel("Panel", Anchored(Place::Center, 560, 440), PanelRadius,
                  Node{"Scan state", Anchored(Place::TopLeft, 380, 40, 28, 32),
                       Text("", ButtonLabel(), Ink) >> view.scanText},
                  CloseDisc(view.closeButton),
                  TextButton({}, {}, Anchored(Place::TopLeft, 504, ButtonHeight, 28, 96)) >> view.scanButton,
                  TextButton({}, {}, Anchored(Place::TopLeft, 504, ButtonHeight, 28, 170)) >> view.flowButton,
                  Node{"Description", Anchored(Place::TopLeft, 504, 80, 28, 240),
                       Text("", sentence, SoftInk) >> view.selectedFlowText},
                  TextButton("Run", MainAction, Anchored(Place::BottomRight, 200, ButtonHeight, 28, 28)) >>
                      view.runConnectFlowButton)};
}

} // namespace

void OpenConnectionCenterDebugger(IConnectionCenter& connectionCenter) {
    // A closed panel is merely hidden. The search must include inactive objects, or each opening
    // after a close would build another panel.
    auto view = World::Current().Find<ConnectionCenterDebuggerView>(Inactive::Include);
    if (!view) {
        auto built = Build(DebuggerTemplate);
        // Set before the panel joins the scene, so that the pointer is there when updates begin.
        built.view.connectionCenter = &connectionCenter;
        view = &built.view;
        World::Current().Scene().AddChild(built.Take());
    }
    // A panel that was found may still point to the connection center of an earlier call.
    view->connectionCenter = &connectionCenter;
    view->ShowImmediate();
    log.Verbose("CC Debugger View opened");
}

} // namespace Connection
