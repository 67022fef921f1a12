/*
 * Starts the app and leads it from one screen to the next. `Created` sets up the background, the
 * timer and the notifications, and fetches the expansion file if the build has one.
 * `CreatePrograms` then leads to `HandleProgramsReady`, which registers the controls and lets the
 * splash leave before `StartApp` runs. From then on, events drive the app: a screen closes with an
 * event, and `Notify` opens the next screen. `browser`, `productSelection` and `closedActivity`
 * record the way back, while `latestChange`, `screenOpenedAt` and `screenOpenedFrame` hold back
 * the back key.
 */
#include "Main.h"

#include "ActivityBrowser.h"
#include "ActivityCreation.h"
#include "LegalConsent.h"
#include "app/activities/ActivityUpgrader.h"
#include "app/activities/DevelopmentSettings.h"
#include "app/activity/ActivityScreen.h"
#include "app/dialogs/ConfirmationDialog.h"
#include "app/dialogs/Naming.h"
#include "app/dialogs/NotificationViews.h"
#include "app/hubs/ConnectionCenterButton.h"
#include "app/pad/seasons/HolidaySpecials.h"
#include "app/pad/widgets/WidgetKinds.h"
#include "app/services/AppStore.h"
#include "app/shell/settings/SettingsScreen.h"
#include "blebridge/expansion/OBBDownloadManager.h"
#include "engine/core/Clock.h"
#include "engine/core/EnumText.h"
#include "engine/services/Culture.h"
#include "engine/services/Saving.h"
#include "engine/services/System.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/Pointers.h"
#include "foundation/logging/LogFactory.h"
#include "foundation/ui/input/InteractionLocker.h"
#include "foundation/util/ApplicationEventObserver.h"
#include "qbe/records/FeatureManager.h"

namespace Kinetra {

using namespace Programming;
using Side = LobbyPresentation::Side;

static Logging::ILog& log = Logging::LogFactory::Create("Kinetra.Main");

namespace {

void OnQbeMessage(MessageType type, const std::string& message) {
    auto text = "IQBEBridge Message: " + message;
    switch (type) {
    case MessageType::Info:
        return log.Info(text);
    case MessageType::Warning:
        return log.Warn(text);
    case MessageType::GenericError:
    case MessageType::ProgramError:
        return log.Error(text);
    }
}

void LogAppStore(const AppStore& store) {
    auto text = [](bool is) { return is ? "True" : "False"; };
    log.Info("AndroidAppStoreConfiguration...\nIsForcedOfflineModeEnabled: ", text(store.IsForcedOfflineModeEnabled()),
             "\nIsAPKExpansionFileEnabled: ", text(store.IsAPKExpansionFileEnabled()),
             "\nIs32BitEnabled Enabled: ", text(store.Is32BitEnabled()),
             "\nAndroidAppStoreConfiguration.AndroidAppStoreType: ", Engine::EnumName(store.type));
}

// Lets the upgrade functions look up sizes without knowing `WidgetKinds`. The result is empty for
// an id that has no kind.
std::optional<Engine::Vector2> SizeOfWidgetKind(int widgetId) {
    auto kind = WidgetKinds::Find(widgetId);
    return kind ? std::optional(kind->Size) : std::nullopt;
}

} // namespace

void Main::Created() {
    Root::Created();
    // Gives the window a background, which is visible after one screen has closed and before the next one opens.
    auto& ground = GetObject().AddChild("Ground").Add<Engine::Camera>();
    ground.SetDepth(-100);
    // An empty mask selects no objects, so this camera contributes nothing but its background
    // color.
    ground.SetLayerMask(0);
    ground.SetBackground(Common::Kit::Mat);
    // One timer serves all activity cards. The factory in `AddAgents` passes it to each of them.
    minutes = GetObject().Add<Common::RecurringTimer>();
    minutes->StartTimer(60);
    auto& application = Common::ApplicationEventObserver::GetApplicationEventObserver();
    application.ApplicationPaused.Add(this, [] { log.Info("Paused"); });
    application.ApplicationResumed.Add(this, [] { log.Info("Resumed"); });
    notifications =
        std::make_shared<Common::NotificationPresenter>(std::make_shared<KinetraNotificationViewFactory>(wayBack));
    // Connected after `notifications` has been created, because the handler uses it without a
    // check.
    Engine::SavingFailed().Add(this, &Main::TellThatSavingFailed);
    LogAppStore(AppStore());
    if (AppStore().IsAPKExpansionFileEnabled()) {
        StartRoutine(FetchExpansionFile(this));
    } else {
        log.Info("No OBB to download for this build");
        CreatePrograms();
    }
}

// Downloads a part of the app that is stored in a separate file. After three failed attempts, the user must tap before
// each further attempt.
Engine::Routine Main::FetchExpansionFile(Main* self) {
    using Ble::OBBDownloadManager;
    log.Info(Engine::Clock::Current().RealTime(), ": Starting OBB download");
    for (int attempt = 1; !OBBDownloadManager::IsLoaded; ++attempt) {
        OBBDownloadManager::Download();
        Engine::Until isDone{[] { return OBBDownloadManager::IsLoaded || !OBBDownloadManager::Error.empty(); }};
        co_await isDone;
        // Covers two cases: after a success, the condition of the loop ends it, and after the
        // first or second failure, the next attempt starts at once.
        if (OBBDownloadManager::IsLoaded || attempt < 3)
            continue;
        self->splash->message->SetText(Common::Kit::TextOf("kinetra/DownloadFailed"));
        // Both lambdas share the ownership of the flag, so it exists as long as either of them
        // does.
        auto isTapped = std::make_shared<bool>(false);
        auto tap = self->splash->button->Clicked.Connect([isTapped] { *isTapped = true; });
        Engine::Until tapped{[isTapped] { return *isTapped; }};
        co_await tapped;
        self->splash->message->SetText("");
    }
    log.Info(Engine::Clock::Current().RealTime(), ": Downloading OBB finished");
    self->CreatePrograms();
}

void Main::Update() {
    // While input is locked, or a screen has just opened, the back key does nothing. Such a press also counts as
    // ignored. Otherwise a user who hammers on the key would quit the app afterwards.
    auto& locker = Common::InteractionLocker::Instance;
    // The locker may not exist, and then counts as unlocked.
    bool isIgnored = (locker && locker->IsLocked()) || HasJustOpenedScreen();
    if (!isIgnored)
        Root::Update();
    else if (Engine::Keyboard::Current().WentDown(Engine::Key::Escape))
        latestChange = Engine::Clock::Current().UnscaledTime();
}

bool Main::HasJustOpenedScreen() const {
    auto& clock = Engine::Clock::Current();
    // Opening a screen can take longer than half a second, so frames count, too.
    return clock.UnscaledTime() < screenOpenedAt + 0.5 || clock.FrameNumber() <= screenOpenedFrame + 2;
}

// Continues in `HandleProgramsReady` when the bridge is ready. That callback needs `IfExists`
// because it uses this object, while `OnQbeMessage` is a free function and doesn't.
void Main::CreatePrograms() {
    CreateQBE({std::make_shared<DefaultPersistence>(), Common::PlatformSettings::LoadBuiltInPlatformSettings(),
               &services.hubs.ConnectionCenter().ConnectionHandler().GetDeviceAddressLookup(), &services.skins},
              Engine::IfExists(this, [this](QBEBridge& bridge) { HandleProgramsReady(bridge); }), OnQbeMessage);
}

// Warns the user, because unsaved work is lost when the app ends. This happens at most once a minute: on a full disk,
// every write fails.
void Main::TellThatSavingFailed() {
    constexpr double pause = 60;
    double now = Engine::Clock::Current().UnscaledTime();
    // After a warning at 100 seconds, failures are silent until 160. `nextTelling` starts at 0, so
    // the first failure is reported.
    if (now < nextTelling)
        return;
    nextTelling = now + pause;
    ShowFailure(*notifications, Common::Kit::TextOf("kinetra/SavingFailed"), 5);
}

// Everything here is set up while the splash is still visible. The activities must be upgraded and
// the controls registered before `StartApp` opens the first screen.
void Main::HandleProgramsReady(QBEBridge& bridge) {
    FeatureManager::Instance->Enable(Feature::CommentBlocks, Mode::Release);
    bridge.ThumbnailDimensions() = {1124, 540};
    RefreshPredefinedActivities();
    UpgradeActivities(services.activities, SizeOfWidgetKind);
    AddAgents(bridge);
    services.settings.SetIsChina(IsChinaEdition(AppStore(), Engine::Culture::Current().name));
    Engine::System::Current().KeepScreenOn(services.settings.GetNeverSleepTimeoutEnabled());
    // The back key quits the app if no screen handles the key. Presses during or just after a change of screens are
    // ignored, because they were meant for another screen. They are also ignored while a hub gets new firmware, because
    // quitting would leave the hub without working firmware.
    wayBack.Push(*this, [this] {
        double now = Engine::Clock::Current().UnscaledTime();
        // `lobby` is empty while there is no lobby, for example before the first one opens. That
        // must not prevent quitting.
        bool isLobbyChanging = lobby && lobby->IsChanging();
        auto& manager = services.hubs.ConnectionCenter().ConnectionHandler().VoxaSDK();
        bool isUpgrading = manager.FlashState() != Voxa::DeviceFlashState::Idle;
        // After a change at 19.8 seconds, a press at 20.0 is ignored and moves `latestChange` to
        // 20.0, so only a press after 20.5 can quit. Repeated quick presses therefore keep
        // extending the pause.
        if (!isLobbyChanging && !isUpgrading && now > latestChange + 0.5)
            Engine::System::Current().Quit(0);
        else
            latestChange = now; // ignores presses for another half second
    });
    auto leave = [this] { splash->Leave([this] { StartApp(); }); };
    auto special = MakeHolidaySpecial(HolidayPlace::SplashScreen, splash->GetObject());
    // A holiday special delays the splash until its animation has ended and has been stopped.
    // Without one, the splash leaves at once. In both cases, `StartApp` runs after the splash has
    // left.
    if (special)
        special->StartAnimation([special, leave] { special->StopAnimation(leave); });
    else
        leave();
}

// Registers a template and a factory for each type of control. A factory runs whenever such a
// control is created, not here, so it sees the state of `Main` at that moment. Its parameter is
// the argument given to `Open` or `CreateChild`.
void Main::AddAgents(QBEBridge& bridge) {
    agents.Add<ConfirmationDialogControl>(ConfirmationDialogTemplate, [](ConfirmationEventArgs& question) {
        return ConfirmationDialogControl(std::move(question));
    });
    agents.Add<LobbyControl>(LobbyTemplate, [] { return LobbyControl(); });
    agents.Add<ProductBrowserControl>(ProductBrowserTemplate,
                                      [this] { return ProductBrowserControl(services.settings); });
    agents.Add<FreeplayBrowserControl>(FreeplayBrowserTemplate, [this] {
        // Hands the id over and clears it, so that a browser opened later without a newly chosen
        // activity starts at the beginning of the row.
        return FreeplayBrowserControl(services.activities, *notifications, std::exchange(closedActivity, {}));
    });
    agents.Add<EditableActivityCardControl>(EditableActivityCardTemplate, [this](std::shared_ptr<Activity>& activity) {
        return EditableActivityCardControl(activity, *minutes, *notifications);
    });
    agents.Add<ActivityBrowserControl>(ActivityBrowserTemplate, [this](ActivityGroup& product) {
        return ActivityBrowserControl(product, services.activities);
    });
    agents.Add<ActivityNamingControl>(NamingTemplate, [this](NamingOptions& options) {
        // Passes a function instead of a list, so that the names are read when the control asks
        // for them and include activities added since the registration.
        return ActivityNamingControl(options, [this] { return services.activities.GetUsedNames(); });
    });
    AddActivityCreation(agents, services.activities, services.settings, *notifications);
    AddSettings(agents, {services.texts, services.settings, *notifications, services.activities},
                services.settings.GetIsChina());
    agents.Add<LegalConsentControl>(LegalConsentTemplate, [this] {
        return LegalConsentControl(services.texts, services.settings, *notifications);
    });
    AddActivityScreen(agents, bridge, services.settings, *notifications);
    AddConnectionCenterButton(agents, services.hubs.ConnectionCenter(), services.settings);
}

// Runs a second time when `PrivacyPolicyAccepted` arrives. The first run then ended at the legal
// texts, so nothing below has been created yet.
void Main::StartApp() {
    if (services.settings.GetIsChina() && !services.settings.GetIsPrivacyPolicyAccepted()) {
        Open<LegalConsentControl>();
        return;
    }
    analytics.emplace(DevelopmentSettingsProvider::GetSettings().TrackingEnabled);
    // Needs `analytics` to exist, and keeps to the order of the members: `hubTracker` is declared
    // later and is therefore destroyed first.
    hubTracker.emplace(*analytics, services.hubs.ConnectionCenter());
    analytics->TrackAppLaunch();
    OpenLobby(Side::Play, false);
    if (IsDeviceDeprecated(AppStore()))
        Open<ConfirmationDialogControl>({.BodyText = Common::Kit::TextOf("kinetra/BitDeprecationBody"),
                                         .Yes = Common::Kit::TextOf("kinetra/Ok"),
                                         .Response = [](bool) {}});
}

// A new lobby has no active browser, so `SetBrowser` creates one at once in either case.
// `isImmediate` only decides whether the switch jumps to its side or slides there.
void Main::OpenLobby(Side side, bool isImmediate) {
    lobby = Open<LobbyControl>();
    lobby->SetBrowser(side, isImmediate);
}

// If the activity can't be opened, the screen before it has already closed. The user therefore
// gets a message and returns to the browser, and the exception goes on to the caller.
void Main::OpenActivity(const Activity& activity, const std::optional<ActivityGroup>& group) {
    try {
        UpgradeWidgetPositions(activity, SizeOfWidgetKind);
        Open<ActivityControl>({std::make_shared<Activity>(activity), group});
    } catch (...) {
        ShowFailure(*notifications, Common::Kit::TextOf("kinetra/LoadingFailed"));
        GoBackToBrowser();
        throw;
    }
}

void Main::OpenProduct(const ActivityGroup& product) {
    // Kept for `GoBackToBrowser`, which opens the same product again after one of its activities
    // has closed.
    productSelection = product;
    auto activities = services.activities.GetActivities(product);
    if (activities.empty()) {
        // The activities are probably missing because the disk was full when they were copied.
        ShowFailure(*notifications, Common::Kit::TextOf("kinetra/LoadingFailed"));
        OpenLobby(Side::Play, true);
    } else if (activities.size() == 1)
        OpenActivity(activities.front(), product);
    else
        Open<ActivityBrowserControl>(product);
}

// After `Freeplay`, the lobby opens on the Create side, and after `Products` on the Play side,
// both without an animation. `None` also leads to the Play side, but with `isImmediate` false.
void Main::GoBackToBrowser() {
    if (browser == Browser::Activities)
        OpenProduct(productSelection);
    else
        OpenLobby(browser == Browser::Freeplay ? Side::Create : Side::Play, browser != Browser::None);
}

void Main::Notify(const EventPtr& event) {
    // Not part of the chain below, because the same event may also match one of its branches.
    if (As<ControlEventArgs>(event))
        latestChange = Engine::Clock::Current().UnscaledTime();
    if (auto tracking = As<TrackingEventArgs>(event)) {
        // Tracking events that arrive before `StartApp` has created `analytics` are dropped.
        if (analytics)
            analytics->Track(*tracking);
    } else if (auto created = As<ControlCreatedEventArgs>(event)) {
        // Other controls leave `browser` unchanged, so it still names the latest browser while an
        // activity or the settings are open.
        if (created->Is<ProductBrowserControl>())
            browser = Browser::Products;
        else if (created->Is<FreeplayBrowserControl>())
            browser = Browser::Freeplay;
        else if (created->Is<ActivityBrowserControl>())
            browser = Browser::Activities;
    } else if (As<OpenCreationScreenEventArgs>(event)) {
        Open<ActivityCreationControl>();
    } else if (As<OpenSettingsScreenEventArgs>(event)) {
        Open<SettingsControl>();
    } else if (As<PrivacyPolicyAccepted>(event)) {
        StartApp();
    } else if (As<SettingsClosedEventArgs>(event)) {
        OpenLobby(browser == Browser::Freeplay ? Side::Create : Side::Play, true);
    } else if (auto product = As<ProductSelectedEventArgs>(event)) {
        OpenProduct(product->Group);
    } else if (auto selected = As<ActivityBrowserEvents::ActivitySelected>(event)) {
        // Stored before the activity opens. If opening fails, `GoBackToBrowser` runs within
        // `OpenActivity`, and the new browser already needs the id.
        closedActivity = selected->Activity.GetID();
        OpenActivity(selected->Activity, selected->Group);
    } else if (As<ActivityBrowserEvents::Closed>(event)) {
        // An activity browser shows the activities of a product, and products belong to the Play
        // side.
        OpenLobby(Side::Play, false);
    } else if (As<ActivityExitEventArgs>(event)) {
        GoBackToBrowser();
    } else if (As<ActivityCreationEvents::Cancelled>(event)) {
        OpenLobby(Side::Create, true);
    } else {
        Root::Notify(event);
        auto request = As<CreateControlEventArgs>(event);
        // Only controls directly below `Main` count as screens. Cards and the browsers inside the
        // lobby have another parent and must not block the back key.
        if (request && request->Parent.Get() == this) {
            // Read after `Root::Notify` has handled the request, so the time spent there doesn't
            // use up the half second.
            screenOpenedAt = Engine::Clock::Current().UnscaledTime();
            screenOpenedFrame = Engine::Clock::Current().FrameNumber();
            Engine::Pointers::Current().IgnoreSecondTap();
        }
    }
}

} // namespace Kinetra
