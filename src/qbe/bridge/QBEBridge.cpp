/*
 * Builds the block programming component, connects its managers to the app and takes everything
 * down again. `CreateQBE` adds the bridge object and starts a routine that opens the canvas scene,
 * creates the managers and then wires their events and callbacks to the events of the bridge. The
 * wiring dereferences the `Instance` pointers of the managers, so it has to come after their
 * creation. Calls from the app travel the other way, many of them through `Require` and then on to
 * a manager. Both `Quitting` and `DisposeQBE` lead to `End`, which closes the project while the
 * managers still exist.
 */
#include "QBEBridge.h"

#include "devicesdk/device/VoxaDeviceManager.h"
#include "foundation/ui/dialogs/InputBlockerManager.h"
#include "foundation/ui/input/InteractionLocker.h"
#include "foundation/ui/input/KeyboardInputManager.h"
#include "foundation/util/RoutineRunner.h"
#include "qbe/canvas/CanvasContent.h"
#include "qbe/canvas/Interactions.h"
#include "qbe/canvas/comments/CommentsCache.h"
#include "qbe/canvas/controls/GlobalBackButton.h"
#include "qbe/canvas/controls/RenderManager.h"
#include "qbe/canvas/controls/SpinnerManager.h"
#include "qbe/canvas/drag/StripDuplicator.h"
#include "qbe/canvas/undo/UndoRedoListener.h"
#include "qbe/execution/control/Dispatcher.h"
#include "qbe/hardware/BluetoothDeviceManager.h"
#include "qbe/hardware/HardwareBlocks.h"
#include "qbe/hardware/firmware/DeviceFirmwareManager.h"
#include "qbe/hardware/sensors/GlintSensorController.h"
#include "qbe/hardware/sensors/SensorController.h"
#include "qbe/panels/developer/DevelopmentSettings.h"
#include "qbe/panels/hardware/HardwareDialog.h"
#include "qbe/panels/libraries/IconLibrary.h"
#include "qbe/panels/libraries/SoundLibrary.h"
#include "qbe/panels/libraries/VariableIconLibrary.h"
#include "qbe/panels/picker/BigLibCategoryIndicator.h"
#include "qbe/panels/recorder/AudioRecorder.h"
#include "qbe/persistence/canvas/ValueFlavours.h"
#include "qbe/persistence/library/BlockLibrary.h"
#include "qbe/records/FeatureManager.h"
#include "qbe/sound/ConfigurableAudioBank.h"
#include "qbe/sound/MicrophoneManager.h"
#include "qbe/views/BlockViewFactory.h"
#include "qbe/views/inputs/LiteralInput.h"

namespace Programming {

using namespace Engine;

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.QBEBridge");

// Turns null when the bridge object is destroyed, so `Require` throws after a disposal as well as
// before `CreateQBE`.
Ref<QBEBridge> QBEBridge::Instance;

namespace {

// Lists the managers that the bridge creates. `CanvasScene::Open` has already created others, such as `CameraManager`.
Common::ManagerFactories Managers() {
    Common::ManagerFactories factories;
    factories.Add<Common::InteractionLocker>();
    factories.Add<Common::InputBlockerManager>();
    factories.Add<Common::KeyboardInputManager>();
    factories.Add<FeatureManager>();
    factories.Add<BlockDefinitionManager>();
    factories.Add<BlockLibrary>();
    factories.Add<SnapBlockManager>();
    factories.Add<SnapSystemFacade>();
    factories.Add<ValueFlavourManager>();
    factories.Add<BlockViewFactory>();
    factories.Add<AudioPlaybackEngine>();
    factories.Add<ConfigurableAudioBank>();
    factories.Add<MicrophoneManager>();
    factories.Add<Dispatcher>();
    factories.Add<ExecutionEngine>();
    factories.Add<ExecutionManager>();
    factories.Add<BluetoothDeviceManager>();
    factories.Add<SensorController>();
    factories.Add<GlintSensorController>();
    factories.Add<FirmwareDownloader>();
    factories.Add<DeviceFirmwareManager>();
    factories.Add<CommentsCache>();
    factories.Add<RenderManager>();
    factories.Add<SpinnerManager>();
    factories.Add<GlobalBackButtonManager>();
    factories.Add<IconLibrary>();
    factories.Add<SoundLibrary>();
    factories.Add<VariableIconLibrary>();
    factories.Add<CanvasHandler>();
    factories.Add<HardwareDialogFactory>();
    factories.AddTemplate(AudioRecorder::Create);
    factories.AddTemplate(BigLibView::Create);
    factories.Add<BigLibCategoryIndicatorManager>();
    AddDeveloperTools(factories);
    return factories;
}

// Ends the current interaction only if it is of the given kind. Closing a picker therefore leaves
// a drag alone, and without an interaction the cast yields null and nothing happens.
template <class Kind>
void EndInteraction() {
    if (dynamic_cast<Kind*>(InteractionLifespan::CurrentInteraction()))
        InteractionLifespan::SetInteraction(nullptr);
}

// Shared by undo and redo, which differ only in the member function they pass. During an
// interaction that must not be interrupted, the request is dropped, not postponed.
void GoAStep(void (UndoRedoListener::*step)()) {
    if (!InteractionLifespan::CurrentInteractionIsInterruptable())
        return;
    // An open value picker stores its entry when it ends. It has to end before the step, or the
    // entry would be stored on top of the state that the step has just restored.
    InteractionLifespan::SetInteraction(nullptr);
    // Closes the preview of a custom block, because its picture would be outdated after the undo or redo.
    CanvasContent::Current().CloseCompositePreview();
    ((*UndoRedoListener::Instance).*step)();
}

void PlayInteractionSound(std::string_view clip) {
    InteractionAudioBank::PlayNow(std::string(clip), AudioPlaybackCategory::Interaction);
}

// Raises an event of the bridge. Catches exceptions of the app, so that they do not disturb the caller.
template <class Target, class... Values>
void TellApp(Target& event, Values&... values) {
    Guard("the app", [&] { event(values...); });
}

// Raises `target`, an event of the bridge, whenever `source` is raised.
template <class Source, class Target>
void PassOn(QBEBridge& bridge, Source& source, Target& target) {
    // The handler keeps a reference to `target`, so `target` must live as long as the
    // subscription; here it is a member of the bridge. The generic parameter list lets the same
    // line serve events with no, one or several values.
    source.Add(&bridge, [&target](auto&&... values) { TellApp(target, values...); });
}

} // namespace

void CreateQBE(QBEContext context, QBEBridge::InitializeComplete onInitializeComplete,
               QBEBridge::MessageHandler onQBEMessage) {
    // The object is added to the persistent part of the world, apart from the canvas scene, which
    // `Dispose` destroys separately.
    auto& bridge = World::Current().Persistent().AddChild("QBEBridge").Add<QBEBridge>();
    QBEBridge::Instance = bridge;
    // The context must be in place before the routine starts, because `Initialize` and `WireViews`
    // read the app's services from it.
    bridge.context = std::make_unique<QBEContext>(std::move(context));
    Common::PlatformUtil::PlatformSettings = bridge.context->PlatformSettings;
    // Gives the layers below a way to reach the app without knowing the bridge. An empty handler
    // is allowed, and messages are then dropped. An exception in the app's handler does not reach
    // the sender.
    ProjectLinks::Current().SendMessageToClient = [tell = std::move(onQBEMessage)](auto type, auto& message) {
        if (tell)
            Guard("the app's message handler", [&] { tell(type, message); });
    };
    bridge.StartRoutine(QBEBridge::Initialize(&bridge, std::move(onInitializeComplete)));
}

// Runs over several frames. The scene comes first, then the managers inside it, then the wiring
// between them.
Routine QBEBridge::Initialize(QBEBridge* bridge, InitializeComplete onInitializeComplete) {
    // Nothing below runs before the next frame, so `onInitializeComplete` is not called while
    // `CreateQBE` is still running.
    co_await NextFrame();
    auto& connection = bridge->DeviceConnection();
    connection.DeviceManager = Voxa::VoxaDeviceManager::Instance();
    connection.DeviceAddressLookup = bridge->context->DeviceAddressLookup;
    auto& canvas = CanvasScene::Open(World::Current());
    bridge->scene = *canvas.Parent();
    bridge->managers = bridge->scene->AddChild("Managers").Add<Common::AppManagers>();
    AddCoreBlocks();
    AddHardwareBlocks();
    bridge->managers->Initialize({}, Managers());
    bridge->Wire();
    co_await NextFrame();
    // Set before the callback, so that the app can already call functions guarded by `Require`
    // from inside it.
    bridge->isInitialized = true;
    if (onInitializeComplete)
        onInitializeComplete(*bridge);
}

void QBEBridge::Wire() {
    WireCanvas();
    WireRuns();
    WireSoundsAndLanguage();
    WireHubs();
    DevelopmentSettings::Instance->SetDevSettingsState();
    WireViews();
    // These three are optionals because they are created only now, when the managers exist. Until
    // then they are empty and must not be dereferenced.
    BlockHandling.emplace();
    ProgrammingCamera.emplace(*CameraManager::Instance);
    CompositeBlockEditingHandler.emplace();
    // The canvas is not rendered until a project is open.
    CameraManager::Instance->ProgrammingCamera().SetEnabled(false);
}

void QBEBridge::WireCanvas() {
    auto& canvases = *CanvasHandler::Instance;
    PassOn(*this, canvases.OnCanvasChanged, OnCanvasChanged);
    PassOn(*this, canvases.OnCompositeBlockDefinitionDeleted, OnCompositeBlockDefinitionDeleted);
    // An error that the canvas reports takes the same way as one that is reported from outside:
    // the app gets a message, and then the project closes.
    canvases.CriticalErrorOccurred.Add(
        this, [this](const std::string& message) { CriticalErrorOccurred(MessageType::ProgramError, message); });
    PassOn(*this, UndoRedoListener::Instance->OnStackSizesChanged, OnUndoRedoCountChanged);
    PassOn(*this, StripDuplicator::Instance->BlocksDuplicatedCallback, OnBlocksDuplicated);
    PassOn(*this, ThumbnailManager::Instance->OnThumbnailUpdated, OnThumbnailUpdated);
    canvases.OnProjectClosing.Add(this, [] {
        AudioRecorder::Instance->CloseAudioRecorder(false, true);
        MicrophoneManager::Instance->ResetMicrophoneState();
        ConfigurableAudioBank::Instance->ClearCache();
        // Switches off the sensors of the closing project. Otherwise, those that the next project also uses would stay
        // in the modes that a program has set.
        SensorController::Instance->UpdateActiveSensors({});
    });
}

void QBEBridge::WireRuns() {
    auto& engine = *ExecutionEngine::Instance;
    PassOn(*this, engine.OnExecutionEnvironmentReset, OnExecutionEnvironmentReset);
    // Not a plain `PassOn`, because the app gets only the type of the run and not the `Execution`
    // object itself.
    engine.ExecutionStatusChanged.Add(this, [this](Execution& run, bool isRunning) {
        TellApp(OnExecutionStatusChanged, run.ExecutionType, isRunning);
    });
    auto& runs = *ExecutionManager::Instance;
    // Asked when a run is requested. A refusal also tells the app, as `IsStartAllowed` raises an
    // event in that case.
    runs.ExecutionRequestOverwriteHandle = [this] { return IsStartAllowed(); };
    runs.PlayInterruptSound = [] { PlayInteractionSound("Interrupt"); };
    runs.StopSounds = [] {
        AudioPlaybackEngine::Instance->StopAllAudioClips();
        AudioPlaybackEngine::Instance->ResetAllChannels();
    };
}

void QBEBridge::WireSoundsAndLanguage() {
    AudioRecorder::Instance->ShowIconPicker = [](AudioRecorder::IconRequest request) {
        BigLibView::Instance->Show(IconLibrary::Instance->IconBigLibrary(), std::move(request.onInitialAnimationDone),
                                   std::move(request.onConfirm), std::move(request.onStartingToClose),
                                   std::move(request.currentSelection));
    };
    // A language set by a program takes the same path as one set by the app:
    // `SetCurrentCultureInfo` stores it and raises `OnCultureInfoChanged`, and the handler below
    // then reloads the sounds.
    SetLanguageInstruction::OnLanguageSet.Add(this, &QBEBridge::SetCurrentCultureInfo);
    // Loads the sounds again, because a sound can have a different file for each language.
    OnCultureInfoChanged.Add(this, [](auto& newCulture) {
        ConfigurableAudioBank::Instance->LoadAudioBanks();
        DevelopmentSettings::Instance->UpdateCultureInfo(newCulture);
    });
}

void QBEBridge::WireHubs() {
    // There may be no device manager. Then no device states arrive here, and `IsStartAllowed`
    // counts this as having no hub.
    if (auto& hubs = DeviceConnection().DeviceManager)
        hubs->OnDeviceStateUpdated.Add(this, &QBEBridge::HandleDeviceStateUpdated);
    // The flag is ignored on purpose of the rule that attaching and removing both count: either
    // one can stop a run, and either one makes the earlier calibration state obsolete.
    SensorController::Instance->OnServiceConnectionStateChanged.Add(this, [this](Voxa::IVoxaService&, bool) {
        InterruptIfExecuting();
        ExecutionManager::Instance->ResetCalibrationState();
    });
    DeviceConnection().DeviceFirmwareManager = DeviceFirmwareManager::Instance;
}

void QBEBridge::WireViews() {
    auto& snapping = *SnapSystemFacade::Instance;
    snapping.IsBlockExcludedFromSnappingCallback = [](const ISnapBlock& block) {
        return SnapBlockManager::Instance->IsBlockExcludedFromSnapping(block);
    };
    auto& views = CanvasLinks::Current();
    views.BlockSkinFactory = context->BlockSkinFactory;
    views.ValueFlavourIconFactory = context->ValueFlavourIconFactory;
    views.PlayInteractionSound = PlayInteractionSound;
    views.HelpAssistanceRequest = [this](auto& helpId) { OnHelpAssistanceRequest(helpId); };
    // The bridge does not close the preview itself. It raises an event, and the subscriber has to
    // do the closing.
    CanvasContent::Current().CloseCompositePreview = [this] { OnCompositePreviewClose(); };
}

// Static, so that it can also test for a bridge that does not exist. The flag covers the frames in
// which the bridge exists but its managers do not, and the time after `End`.
void QBEBridge::Require(const char* message) {
    if (!Instance || !Instance->isInitialized)
        throw QBENotInitializedException(message);
}

// Also works without an open project; then only the message goes out.
void QBEBridge::CriticalErrorOccurred(MessageType type, const std::string& message) {
    ProjectLinks::Current().SendMessageToClient(type, message);
    if (auto project = ProjectHandler.ActiveProjectHandle())
        project->Close();
}

// A start is allowed if no hub is required, or if at least one hub has finished its interrogation.
// With `ExecutionRequiresHubConnection` set and only a hub that is still `Interrogating`, the
// start is refused and the app is told.
bool QBEBridge::IsStartAllowed() {
    auto& hubs = DeviceConnection().DeviceManager;
    if (!ExecutionRequiresHubConnection ||
        (hubs && !hubs->DevicesInState(Voxa::DeviceState::InterrogationFinished, false).empty()))
        return true;
    OnExecuteRequestWithoutRequiredConnection();
    return false;
}

// A hub counts as connected only in `InterrogationFinished`. Going from there to
// `DisconnectedAdvertising` resets the calibration and may stop the run, while going from
// `Interrogating` to the same state does neither, because programs could not count on that hub
// yet.
void QBEBridge::HandleDeviceStateUpdated(Voxa::IVoxaDevice& device, Voxa::DeviceState oldState,
                                         Voxa::DeviceState newState) {
    using enum Voxa::DeviceState;
    auto& runs = *ExecutionManager::Instance;
    // The device details are passed on only in these two states; in any other state, the settings
    // get null.
    bool isKnown = newState == Interrogating || newState == InterrogationFinished;
    DevelopmentSettings::Instance->PopulateHardwareInfo(isKnown ? &device.DeviceInfo() : nullptr);
    if (newState == InterrogationFinished) {
        runs.ResetCalibrationState();
        BluetoothDeviceManager::Instance->ResetAllOutputs(&device);
        // The outputs are reset before the calibration starts. A hub that is in its boot loader is
        // left out, even if `CalibrateOnConnect` is set.
        if (CalibrateOnConnect && !device.IsBootLoader())
            runs.Calibrate();
    } else if (oldState == InterrogationFinished &&
               (newState == DisconnectedAdvertising || newState == DisconnectedNotAdvertising)) {
        runs.ResetCalibrationState();
        InterruptIfExecuting();
    }
}

// Does nothing if runs are meant to go on, if no project is open, or if nothing is going on in it.
// The sound is thus heard only when something is really stopped.
void QBEBridge::InterruptIfExecuting() {
    auto project = ProjectHandler.ActiveProjectHandle();
    if (ContinueExecutionOnDeviceOrServiceDisconnect || !project || project->CurrentUnrest() == Unrest::None)
        return;
    PlayInteractionSound("Interrupt");
    project->StopExecutionFromWithin();
}

// Saves the open project when the app loses the focus. Gaining the focus changes nothing.
void QBEBridge::FocusChanged(bool focused) {
    auto project = ProjectHandler.ActiveProjectHandle();
    if (focused || !project)
        return;
    // Guarded, so that an exception while the interactions and the run are ended does not prevent
    // the save below.
    Guard("what goes on in the project", [&] {
        SnapSystemFacade::Instance->ForceEndCurrentDragProcesses();
        // Closing the value picker and the comment editor also stores what the user has entered.
        CloseActiveAdorner();
        EndInteraction<CommentEditInteraction>();
        // Closes the preview of a custom block, because saving takes the thumbnail with the same camera. Blocks that
        // are dropped onto the preview afterwards would land at a wrong position.
        CanvasContent::Current().CloseCompositePreview();
        project->StopExecutionFromWithin();
    });
    project->Save({.GenerateThumbnail = true});
}

// Closes the project, which also saves it. This is necessary because a window can close without losing the focus, and
// `FocusChanged` then saves nothing.
void QBEBridge::Quitting() {
    End();
}

void QBEBridge::End() {
    // Cleared first, so that `Require` already throws if a callback of the app calls back in
    // during the shutdown.
    isInitialized = false;
    // Must come before the managers are disposed, because the handler of `OnProjectClosing` uses
    // several of them.
    if (auto project = ProjectHandler.ActiveProjectHandle())
        project->Close();
    // Null if the app quits before `Initialize` has created the managers.
    if (managers)
        managers->Dispose();
    managers.Reset();
    // Drops the links, among them the app's message handler, which would otherwise outlive the
    // bridge.
    ProjectLinks::Current() = {};
}

void QBEBridge::DisposeQBE(std::function<void()> callbackWhenDisposeIsDone) {
    Require("DisposeQBE: QBE isn't initialized");
    // Emptied before the project closes, so that a forgotten subscriber is not called during the
    // shutdown.
    if (OnExecutionStatusChanged.HasSubscribers()) {
        log.Warn("Remember to unsubscribe to OnExecutionStatusChanged before disposing the QBE");
        OnExecutionStatusChanged = {};
    }
    if (auto project = ProjectHandler.ActiveProjectHandle())
        project->Close();
    // Runs on the default runner and not on the bridge, because the routine destroys the bridge
    // and must still call the callback afterwards.
    Common::RoutineRunner::GetDefault().StartRoutine(Dispose(this, std::move(callbackWhenDisposeIsDone)));
}

// Holds a `Ref` instead of a plain pointer, because the bridge can vanish during the wait. If
// `DisposeQBE` is called twice in one frame, both calls pass `Require`. The first routine destroys
// the bridge, and the second finds null and only calls its callback.
Routine QBEBridge::Dispose(Ref<QBEBridge> bridge, std::function<void()> callback) {
    // Waits at least one frame, then until the project has finished closing. The bridge is tested
    // first, since `CanvasHandler` is disposed along with it.
    do
        co_await NextFrame();
    while (bridge && CanvasHandler::Instance->IsClosingProject());
    if (bridge) { // null if another call of `DisposeQBE` has already destroyed the bridge
        log.Debug("DisposeQBE");
        // The managers live in the scene, so they are disposed before the scene is destroyed.
        bridge->End();
        bridge->scene->Destroy();
        bridge->GetObject().Destroy();
    }
    if (callback)
        callback();
}

void QBEBridge::ToggleVisibility(bool visible) {
    Require("ToggleVisibility: QBE isn't initialized");
    OnVisibilityChanged(visible);
}

void QBEBridge::Undo() {
    Require("Undo called before QBE init was complete");
    GoAStep(&UndoRedoListener::Undo);
}

void QBEBridge::Redo() {
    Require("Redo called before QBE init was complete");
    GoAStep(&UndoRedoListener::Redo);
}

void QBEBridge::EnterDuplicationMode(std::function<void()> entered, std::function<void()> exited) {
    Require("EnterDuplicationMode called before QBE init was complete");
    if (InteractionLifespan::CurrentInteractionIsInterruptable())
        InteractionLifespan::SetInteraction(
            std::make_shared<DuplicationInteraction>(std::move(entered), std::move(exited)));
}

void QBEBridge::ExitDuplicationMode() {
    Require("ExitDuplicationMode called before QBE init was complete");
    EndInteraction<DuplicationInteraction>();
}

void QBEBridge::SetBigLibrarySortOrder(int newSortOrder) {
    Require("SetBigLibrarySortOrder called before QBE init was complete");
    BigLibrary().SetSortOrder(newSortOrder);
}

// Ending the interaction is what closes the picker, and this also stores the entered value. Does
// nothing if no picker is open.
void QBEBridge::CloseActiveAdorner() {
    EndInteraction<InputAdornerInteractionLifespan>();
}

// The canvas scene must be open, because that is what creates the `CameraManager` holding the
// locks.
void QBEBridge::SetZoomAndPanLocks(bool lockZoom, bool lockPan) {
    CameraManager::Instance->LockZoom = lockZoom;
    CameraManager::Instance->LockPan = lockPan;
}

void QBEBridge::ZoomToFitOnBlock(const Rectangle& target) {
    Require("CanvasZoomToFit called before QBE init was complete");
    // Leaves the camera where it is while, for example, blocks are being dragged.
    if (InteractionLifespan::CurrentInteractionIsInterruptable())
        CameraManager::Instance->ZoomToFit(&target);
}

void QBEBridge::LoadThumbnail(const ProjectInfo& project, ThumbnailManager::OnLoaded onLoaded) {
    Require("LoadThumbnail called before QBE init was complete");
    ThumbnailManager::Instance->LoadThumbnail(project, std::move(onLoaded));
}

void QBEBridge::SetCurrentCultureInfo(const Culture& newCulture) {
    // Sets the global culture and then the bridge's own copy. Both must be set before the event,
    // because its handlers load files that depend on the language.
    culture = Culture::Current() = newCulture;
    OnCultureInfoChanged(culture);
}

} // namespace Programming
