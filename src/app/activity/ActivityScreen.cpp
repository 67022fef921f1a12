#include "ActivityScreen.h"

#include "app/activities/InternalModel.h"
#include "app/blocks/pickers/AdornerControl.h"
#include "app/dialogs/NotificationViews.h"
#include "app/hubs/ConnectionCenterButton.h"
#include "app/services/Analytics.h"
#include "app/services/Themes.h"
#include "engine/services/MotionSensors.h"
#include "engine/services/Saving.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/controls/TextField.h"
#include "foundation/ui/kit/Kit.h"
#include "qbe/bridge/QBEBridge.h"
#include "qbe/canvas/BackgroundHandler.h"
#include "qbe/canvas/Interactions.h"
#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/execution/control/ExecutionManager.h"
#include "qbe/hardware/sensors/SensorController.h"
#include "qbe/model/BlockEvents.h"

namespace Kinetra {

using namespace Engine;
using namespace Programming;
using namespace Common::Kit;

static Node SmallButton(const char* icon, Ref<Button>& button, int place) {
    float side = Common::PlatformUtil::ScreenMargin();
    return DiscButton(icon, 64, button, Anchored(Place::TopRight, 64, 64, side + 16 + 76 * float(place), 18), OnMat);
}

void ComingSoonAnimation::Created() {
    button->Clicked.Add(this, [this] {
        button->SetInteractable(false);
        Grow(0, 1, [this] {
            tweener.OverSeconds(1.5f).Wait(this, [this] { Grow(1, 0, [this] { button->SetInteractable(true); }); });
        });
    });
}

void ComingSoonAnimation::Grow(float from, float to, std::function<void()> onComplete) {
    constexpr float disc = 64;
    auto grow = [this, room = words->PreferredWidth() + 24](float progress) {
        Rect().SetSizeDelta({disc + room * progress, disc});
        words->SetColor(Ink.WithAlpha(std::clamp(progress * 3 - 2, 0.0f, 1.0f)));
    };
    tweener.OverSeconds(0.25f).EvaluatedBy(Tweening::Easings::CircInOut());
    tweener.Start(this, from, to, grow, std::move(onComplete));
}

static Node ComingSoon(Ref<ComingSoonAnimation>& field) {
    auto animation = std::make_unique<ComingSoonAnimation>();
    auto words = Words("kinetra/ComingSoon", ButtonLabel(), Nothing);
    words.Add(Anchored(Place::Left, 0, 27, 28));
    animation->words = words.view;
    float side = Common::PlatformUtil::ScreenMargin();
    Node node = Pressable<SinkingButton>("Coming soon", Anchored(Place::TopRight, 64, 64, side + 92, 18), 32, 5, OnMat,
                                         std::move(words),
                                         Icon("ui/icons/code.svg", 32, Ink, Anchored(Place::Right, 32, 32, 16))) >>
                animation->button;
    field = node.Get().Add(std::move(animation));
    return node;
}

void ActivityPresentation::AddHolidaySpecial() {
    holidaySpecial = MakeHolidaySpecial(HolidayPlace::CustomController, *decorations);
    if (!holidaySpecial)
        return;
    GetObject().AddChild(SmallButton(holidaySpecial->icon, holidayToggle, 4).Take());
    holidayToggle->Clicked.Add(this, [this] { Decorate(!isDecorated); });
    holidaySpecial->Ended.Add(this, [this] { Decorate(false); });
}

void ActivityPresentation::ShowHolidayToggle(bool visible) {
    if (!holidayToggle || holidayToggle->GetObject().IsActive() == visible)
        return;
    Decorate(false);
    holidayToggle->GetObject().SetActive(visible);
}

void ActivityPresentation::Decorate(bool on) {
    if (std::exchange(isDecorated, on) == on)
        return;
    auto& button = holidayToggle->GetObject().Get<SinkingButton>();
    button.Hold(on);
    button.SetColors(on ? On(Ink) : OnMat);
    dynamic_cast<Image&>(*button.sign).SetSprite(LoadSprite(on ? holidaySpecial->activeIcon : holidaySpecial->icon));
    if (on)
        holidaySpecial->StartAnimation({});
    else
        holidaySpecial->StopAnimation({});
}

static Node ActivityTemplate(ActivityPresentation& view) {
    float side = Common::PlatformUtil::ScreenMargin();
    // All large buttons have the same place in the corner of the screen, because only one is visible at a time. The
    // small buttons are beside it.
    auto large = [side](const char* icon, Ref<Button>& button, const ButtonColors& colors) {
        return DiscButton(icon, 80, button, Anchored(Place::TopRight, 80, 80, side - 8, 14), colors);
    };
    return {
        "Activity", OnScreen(Layer::Screen), Node{"Decorations", Stretched()} >> view.decorations,
        Node{"Tools", Stretched()} >> view.tools,
        // Keeps widgets away from the buttons: users cannot place widgets in these two areas.
        Node{"Place of the way back", Anchored(Place::TopLeft, side + 104, 127, -40, -40)} >> view.buttonPlaces,
        Node{"Place of the buttons", Anchored(Place::TopRight, side + 424, 139, -40, -40)} >> view.buttonPlaces,
        DiscButton("ui/icons/arrow-left.svg", 64, view.backButton, Anchored(Place::TopLeft, 64, 64, side, 18), OnMat),
        Node{"Hubs", Anchored(Place::TopRight, 64, 64, side + 168, 18)} >> view.connectionCenterButtonGroup,
        SmallButton("ui/icons/pad.svg", view.playCanvasButton, 1),
        SmallButton("ui/icons/code.svg", view.codeCanvasButton, 1), ComingSoon(view.codingCanvasComingSoon),
        SmallButton("ui/icons/pencil.svg", view.editButton, 3),
        // The last color is the tint of the icon. White (`Paper`) keeps the colors of the picture.
        large("blocks/icons/Start.svg", view.startButton, {Pin, PinEdge, Paper}),
        large("ui/icons/stop.svg", view.stopButton, OnMat), large("ui/icons/restart.svg", view.restartButton, OnMat),
        large("ui/icons/pencil.svg", view.endEditingButton, On(Ink))};
}

void ActivityControl::Start() {
    metaData = activity->GetMetaData();
    PushWayBack([this] { GoBack(); });
    Tell(TouchInputEvents::EnableMultiTouch(this));
    ListenToView();
    View().AddHolidaySpecial();
    ListenToPrograms();
    auto theme = GetThemeData(metaData.ColorScheme);
    programs->CanvasHandling().Background->SetBackgroundColors(theme.ProgrammingCanvasBackground,
                                                               theme.CompositeBlockEditingBackground);
    OpenActivity();
    if (IsLeaving())
        return;
    FitProgram(*programs);
    // Creates this button before `Enter` starts the program. The button may change the numbers of the hubs, which must
    // not happen while a program runs.
    if (auto hubs = CreateChild<ConnectionCenterButtonControl>(View().connectionCenterButtonGroup)) {
        hubs->Opened.Add(this, [this] {
            areHubsShown = true;
            ResetExecution();
        });
        hubs->Closed.Add(this, [this] {
            areHubsShown = false;
            ResetExecution();
        });
    }
    Enter(metaData.EntryCanvas);
    auto name = TrackingNameOf(metaData.BelongsTo("freeplay") ? Guid() : metaData.ID);
    if (!name.empty())
        Tell(NavigationTrackingEventArgs(std::string(name)));
    TellWhatHardwareIsNeeded();
}

// Shows the user which hardware the product needs, but only once for each product.
void ActivityControl::TellWhatHardwareIsNeeded() {
    if (!group || !GetProductData(group->Id).HardwareRequired || settings.GetIsHardwareRequiredAccepted(*group))
        return;
    notifications.Show<HardwareRequiredNotificationView>(
        std::make_shared<HardwareRequiredNotificationData>("products/" + group->ContextId + "/hardware.svg"), false);
    settings.SetIsHardwareRequiredAccepted(*group, true);
}

void ActivityControl::ListenToView() {
    auto track = [this](const char* event, const char* parameter, const char* value) {
        Tell(EventTrackingEventArgs(event, {{parameter, std::string(value)}}));
    };
    auto& view = View();
    view.backButton->Clicked.Add(this, &ActivityControl::GoBack);
    view.codeCanvasButton->Clicked.Add(this, [this, track] {
        track("canvas_changed", "canvas", "code");
        Enter(Canvas::Code);
        Pointers::Current().IgnoreSecondTap(); // the button for the other canvas is now in the same place
    });
    // Saves before a program starts, so that no work is lost if the app crashes while the program runs.
    auto save = [this] {
        if (pad)
            pad->Save({});
    };
    view.playCanvasButton->Clicked.Add(this, [this, track, save] {
        // Ignores the tap while a custom block opens. Otherwise, the block would open behind the control pad, where no
        // button leads back to the program.
        if (auto open = programs->CanvasHandling().CurrentProject(); open && open->IsOpeningCanvas())
            return;
        track("canvas_changed", "canvas", "controller");
        save();
        Enter(Canvas::Play);
        Pointers::Current().IgnoreSecondTap();
    });
    view.startButton->Clicked.Add(this, [this, track, save] {
        // The start button takes the place of the stop button. On a slow device, a tap on "stop" may arrive before the
        // screen shows the start button, so frames count, too.
        constexpr int framesToSeeIt = 2;
        if (Time().UnscaledTime() < startRestEnd || Time().FrameNumber() <= stoppedFrame + framesToSeeIt)
            return RestStartButton();
        track("execution_changed", "command", "start");
        save();
        StartProgram();
    });
    view.stopButton->Clicked.Add(this, [this, track] {
        track("execution_changed", "command", "stop");
        stoppedAt = Time().UnscaledTime();
        stoppedFrame = Time().FrameNumber();
        RestStartButton();
        StopProgram();
    });
    view.restartButton->Clicked.Add(this, [this, track] {
        track("execution_changed", "command", "restart");
        ResetExecution();
    });
    view.editButton->Clicked.Add(this, [this] { SetEditMode(true); });
    view.endEditingButton->Clicked.Add(this, [this] { SetEditMode(false); });
}

void ActivityControl::ListenToPrograms() {
    programs->OnUndoRedoCountChanged.Add(this, [this](auto, auto) { secondsSinceStep = 0; });
    BlockEvents::Instance().CommentChanged.Add(this, [this](auto&) { secondsSinceStep = 0; });
    SavingFailed().Add(this, [this] {
        secondsSinceStep = -10.0f; // waits longer before the next attempt, because the disk may be full
        // `Main` reports failures too, but at most once a minute. While the activity closes, every failure must be
        // reported, because unsaved work is then lost.
        if (IsLeaving())
            ShowFailure(notifications, Common::Kit::TextOf("kinetra/SavingFailed"), 5);
    });
    // Lets the program continue when a motor or sensor is attached to a hub or removed. Only when a whole hub connects
    // or disconnects, `ResetExecution` stops or restarts the program.
    programs->ContinueExecutionOnDeviceOrServiceDisconnect = true;
    programs->OnCanvasChanged.Add(this, [this](auto& block) {
        bool wasInCompositeBlock = std::exchange(isInCompositeBlock, block && !block->empty());
        if (wasInCompositeBlock && !isInCompositeBlock)
            RestArrow();
        ShowButtons();
    });
    programs->BigLibrary().OnBigLibraryChangedState.Add(this, [this](BigLibraryState state) {
        isLibraryOpen = state != BigLibraryState::Closed;
        ShowButtons();
    });
    auto& hubs = *programs->DeviceConnection().DeviceManager;
    hubs.OnDeviceStateUpdated.Add(this, [this](auto&, auto, Voxa::DeviceState state) {
        if (state == Voxa::DeviceState::InterrogationFinished)
            ResetExecution();
    });
    hubs.OnDeviceDisconnected.Add(this, [this](Voxa::IVoxaDevice&, Voxa::DeviceDisconnectReason) { ResetExecution(); });
}

void ActivityControl::OpenActivity() {
    auto info = activity->GetActivityDirectory()->LoadProjectInfo();
    if (!info) {
        auto stored = activity->GetInternalQbeProjectHandle();
        info.emplace(stored);
    }
    auto onClose = IfExists(this, [this] { HandleProjectClosed(); });
    auto open = [this, info, onClose](const QbeBridgeFacade& facade) -> WidgetsProjectHandle* {
        try {
            pad = facade.OpenProject(*info, {true, onClose});
        } catch (const std::exception& error) {
            programs->CriticalErrorOccurred(MessageType::ProgramError, error.what());
            GiveUp();
        }
        return pad.Get();
    };
    playSpace = CreateChild<PlaySpaceControl>({}, {activity, open, View().buttonPlaces});
    project = pad ? pad->Program : nullptr;
    if (project)
        project->OnUnrestChanged.Add(this, [this](Unrest unrest) {
            isRunning = unrest != Unrest::None;
            ShowButtons();
        });
}

// Closes the control pad after the project has closed. If the user has not closed the screen, the project has failed to
// open or had an error. Then `GiveUp` shows a message and closes the screen.
void ActivityControl::HandleProjectClosed() {
    project = nullptr;
    isRunning = false;
    if (pad)
        pad->Close();
    GiveUp();
}

void ActivityControl::GiveUp() {
    if (IsLeaving())
        return;
    ShowFailure(notifications, Common::Kit::TextOf("kinetra/LoadingFailed"));
    Leave();
}

// Saves two seconds after the last change, so that a crash loses little work. Saving blocks the app for a moment, so
// this function waits until nobody touches the screen.
void ActivityControl::SaveSteps() {
    constexpr float rest = 2;
    if (!secondsSinceStep)
        return;
    *secondsSinceStep += Time().DeltaTime();
    if (*secondsSinceStep < rest || !Pointers::Current().Fingers().empty())
        return;
    secondsSinceStep.reset();
    if (project && !IsLeaving())
        project->Save({});
}

// Handles two keyboard shortcuts: Ctrl+Shift+Z adds a comment, for authors of activities. Ctrl+Shift+E opens the other
// canvas.
void ActivityControl::Update() {
    SaveSteps();
    // Counts a slow frame as a short one, because the answers of the sensors only arrive between frames. The first
    // frame of an activity can take longer than the whole wait.
    if (sensorWait)
        *sensorWait -= std::min(Time().UnscaledDeltaTime(), 0.1f);
    StartPad();
    // Ignores the keys while the user types a name. In a slow frame, Ctrl+A followed by "Me" looks like Ctrl+Shift+E.
    auto& keys = Keyboard::Current();
    if (!keys.IsHeld(Key::LeftControl) || !keys.IsHeld(Key::LeftShift) || TextField::Edited() || IsLeaving())
        return;
    if (keys.WasReleased(Key::Z) && canvas == Canvas::Code && project && !InteractionLifespan::CurrentInteraction())
        ProgrammingCanvasPropertyManager::Instance->MainCanvasView->AddCommentBox();
    if (keys.WasReleased(Key('e')))
        for (auto& button : {View().codeCanvasButton, View().playCanvasButton})
            if (button->GetObject().IsActive())
                return button->Submit();
}

void ActivityControl::StartProgram() {
    if (project)
        project->StartExecution();
}

// Ignores the start button for half a second, because a child who goes on tapping after "stop" must not start the
// motors again. Each ignored tap prolongs this, but only until two seconds after the stop. A user who still taps then
// wants to start the program.
void ActivityControl::RestStartButton() {
    startRestEnd = std::min(Time().UnscaledTime() + 0.5, stoppedAt + 2);
}

void ActivityControl::StopProgram() {
    sensorWait.reset();
    if (project)
        project->StopExecution();
}

void ActivityControl::ResetExecution() {
    StopProgram();
    sensorWait = 0.5f;
    StartPad();
    // Calibrates now and not after the wait, because calibrating resets all widgets, and the user may already have
    // moved one.
    if (sensorWait && IsPadPlayed())
        ExecutionManager::Instance->Calibrate();
}

// Starts the program of the pad when its sensors have reported, or after half a second. When an activity opens, its
// sensors were only just switched on. A distance would still be 0, as if something were very near.
void ActivityControl::StartPad() {
    if (!sensorWait || (*sensorWait > 0 && SensorController::Instance->IsAwaitingReadings()))
        return;
    sensorWait.reset();
    if (IsPadPlayed())
        StartProgram();
}

void ActivityControl::Enter(Canvas newCanvas) {
    canvas = newCanvas;
    bool isCode = canvas == Canvas::Code;
    programs->CanvasHandling().SetCanvasVisibility(isCode);
    programs->SetZoomAndPanLocks(!isCode, !isCode);
    if (playSpace && isCode)
        playSpace->Hide();
    else if (playSpace)
        playSpace->Show();
    ResetExecution();
    ShowButtons();
    if (playSpace && IsControllerEditingAllowed() && playSpace->IsEmpty())
        SetEditMode(true);
    if (!isCode && behaviourBuildingControl)
        behaviourBuildingControl->Hide();
    else if (behaviourBuildingControl)
        behaviourBuildingControl->Show();
    else if (isCode)
        behaviourBuildingControl =
            CreateChild<BehaviourBuildingControl>(View().tools, {activity, metaData.BelongsTo("freeplay")});
    // Writes the file only if the canvas has changed, because writing blocks the app.
    if (std::exchange(metaData.EntryCanvas, canvas) != canvas)
        GuardSaving("saving which canvas is open", [this] {
            activity->ChangeMetaData([this](ActivityMetaData& stored) { stored.EntryCanvas = canvas; });
        });
}

void ActivityControl::ShowButtons() {
    auto& view = View();
    auto show = [](Ref<Button>& button, bool visible) { button->GetObject().SetActive(visible); };
    bool isCode = canvas == Canvas::Code, isFree = !isLibraryOpen && !isEditModeActive;
    bool canChange = isFree && metaData.IsCanvasChangeAllowed && !isInCompositeBlock;
    show(view.backButton, !isInCompositeBlock);
    show(view.startButton, isFree && isCode && !isRunning);
    show(view.stopButton, isFree && isCode && isRunning);
    show(view.restartButton, isFree && !isCode);
    show(view.playCanvasButton, canChange && isCode);
    show(view.codeCanvasButton, canChange && !isCode);
    view.codingCanvasComingSoon->GetObject().SetActive(!metaData.IsCanvasChangeAllowed &&
                                                       metaData.IsCodingCanvasComingSoon);
    show(view.editButton, IsControllerEditingAllowed() && isFree);
    show(view.endEditingButton, isEditModeActive);
    // Outside edit mode, an invisible border ("Reach") makes these buttons easier to hit. In edit mode, it would cover
    // widgets that lie partly below a button on older pads, and the user could not drag them away.
    for (auto& button : {view.backButton, view.endEditingButton})
        button->GetObject().FindChild("Reach")->SetActive(!isEditModeActive);
    view.ShowHolidayToggle(IsControllerEditingAllowed() && isFree);
    view.connectionCenterButtonGroup->SetActive(isFree);
}

void ActivityControl::SetEditMode(bool on) {
    bool wasOn = std::exchange(isEditModeActive, on);
    if (on && !wasOn)
        PushWayBack([this] { SetEditMode(false); });
    else if (!on && wasOn)
        PopWayBack();
    if (on) {
        Tell(TouchInputEvents::DisableMultiTouch(this));
        StopProgram();
        if (playSpace)
            playSpace->EnableEditMode();
    } else {
        Tell(TouchInputEvents::EnableMultiTouch(this));
        if (playSpace)
            playSpace->DisableEditMode();
        if (pad)
            pad->Save({});
        // Also resets the widgets. A new widget, or one with a new address, may have received an old value that a
        // program once sent to this address.
        ResetExecution();
    }
    ShowButtons();
}

void ActivityControl::PauseChanged(bool paused) {
    if (!paused)
        return FocusChanged(true);
    StopProgram();
    // Saves now, because the system may end a paused app.
    if (pad)
        pad->Save({.Force = true});
}

// Treats the loss of the focus like a pause, because dialogs of the system take the focus without pausing the app. But
// only saves what has changed. Otherwise an activity that was only open would get a new date, and move to the front of
// the lobby.
void ActivityControl::FocusChanged(bool focused) {
    if (focused) {
        if (IsPadPlayed())
            ResetExecution();
        return;
    }
    StopProgram();
    if (pad)
        pad->Save({});
}

void ActivityControl::GoBack() {
    if (isLibraryOpen || Time().UnscaledTime() < arrowRestEnd)
        return;
    if (isEditModeActive)
        SetEditMode(false);
    else if (!EndCommentEditing())
        return Leave();
    RestArrow();
}

// Ignores the back button for half a second after editing ends. Otherwise a double tap would also close the activity.
// The same applies to custom blocks, whose back button is in the same place.
void ActivityControl::RestArrow() {
    arrowRestEnd = Time().UnscaledTime() + 0.5;
}

void ActivityControl::Leave() {
    if (IsLeaving())
        return;
    StopProgram();
    BeginLeaving();
    auto finish = IfExists(this, [this] { Close(ActivityExitEventArgs()); });
    if (pad)
        pad->Close(finish);
    else
        finish();
}

void ActivityControl::Disposing() {
    Tell(TouchInputEvents::RevertMultiTouch(this));
    // Shows the canvas and allows zooming and panning again, because the next activity uses the same canvas.
    programs->CanvasHandling().SetCanvasVisibility(true);
    programs->SetZoomAndPanLocks(false, false);
    if (pad) {
        pad->Close();
        pad->ClearWidgets();
    }
    Engine::MotionSensors::Current().Rest();
}

void AddActivityScreen(AgentTable& agents, QBEBridge& programs, SettingsProvider& settings,
                       Common::NotificationPresenter& notifications) {
    auto looks = std::make_shared<KinetraParameterLookProvider>();
    AddBehaviourBuilding(agents, programs, notifications);
    AddPlaySpace(agents, programs);
    agents.Add<AdornerControl>(AdornerTemplate, [looks] { return AdornerControl(looks); });
    agents.Add<ActivityControl>(
        ActivityTemplate, [&programs, &settings, &notifications, looks](ActivityOptions& options) {
            return ActivityControl(std::move(options), programs, settings, notifications, looks);
        });
}

} // namespace Kinetra
