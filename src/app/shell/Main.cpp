#include "Main.h"

#include "LegalConsent.h"
#include "app/activities/ActivityUpgrader.h"
#include "app/activity/ActivityScreen.h"
#include "app/dialogs/NotificationViews.h"
#include "app/shell/settings/SettingsScreen.h"
#include "engine/services/System.h"
#include "foundation/logging/LogFactory.h"
#include "qbe/records/FeatureManager.h"

namespace Kinetra {

using namespace Programming;

static Logging::ILog& log = Logging::LogFactory::Create("Kinetra.Main");

static void OnQbeMessage(MessageType type, const std::string& message) {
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

void Main::Created() {
    Root::Created();
    notifications =
        std::make_shared<Common::NotificationPresenter>(std::make_shared<KinetraNotificationViewFactory>(wayBack));
    CreateQBE({std::make_shared<DefaultPersistence>(), Common::PlatformSettings::LoadBuiltInPlatformSettings(),
               &services.hubs.ConnectionCenter().ConnectionHandler().GetDeviceAddressLookup(), &services.skins},
              [self = Engine::Ref(this)](QBEBridge& bridge) {
                  if (self)
                      self->HandleProgramsReady(bridge);
              },
              OnQbeMessage);
}

void Main::HandleProgramsReady(QBEBridge& bridge) {
    FeatureManager::Instance->Enable(Feature::CommentBlocks, Mode::Release);
    bridge.ThumbnailDimensions() = {1124, 540};
    RefreshPredefinedActivities();
    UpgradeActivities(services.activities);
    AddAgents(bridge);
    Engine::System::Current().KeepScreenOn(services.settings.GetNeverSleepTimeoutEnabled());
    // Below all others.
    wayBack.Push(*this, [] { Engine::System::Current().Quit(0); });
    OnMainInitializationComplete();
}

void Main::AddAgents(QBEBridge& bridge) {
    agents.Add<LegalConsentControl>(LegalConsentTemplate, [this] {
        return LegalConsentControl(services.texts, services.settings, *notifications);
    });
    AddSettings(agents, services.texts, services.settings.GetIsChina());
    AddActivityScreen(agents, bridge);
}

void Main::StartApp() {
    if (!services.settings.GetIsPrivacyPolicyAccepted() && services.settings.GetIsChina())
        return Open<LegalConsentControl>();
    OpenLobby();
}

void Main::OpenLobby() {
    auto own = services.activities.GetActivities(InternalModel::Read().FreeplayActivityGroup);
    auto latest = std::ranges::max_element(own, {}, &Activity::GetModificationDate);
    auto activity = latest != own.end() ? *latest
                                        : services.activities.DuplicateActivity(services.activities.GetCustomController());
    Open<ActivityControl>({}, {std::make_shared<Activity>(activity), {}});
}

void Main::Notify(const EventPtr& event) {
    if (As<PrivacyPolicyAccepted>(event))
        StartApp();
    else if (As<ActivityExitEventArgs>(event))
        OpenLobby();
    else if (!As<TrackingEventArgs>(event))
        Root::Notify(event);
}

} // namespace Kinetra
