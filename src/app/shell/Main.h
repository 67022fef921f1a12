#pragma once

#include "Lobby.h"
#include "Services.h"
#include "Splash.h"
#include "app/agents/Root.h"
#include "app/hubs/ConnectionCenterTracker.h"
#include "foundation/ui/dialogs/NotificationPresenter.h"
#include "qbe/bridge/QBEBridge.h"

namespace Kinetra {

// The root of all screens. It prepares the block programs, and opens one screen after another.
class Main final : public Root {
public:
    Main(Services& newServices, Splash& newSplash) : services(newServices), splash(newSplash) {}

    void Created() override;
    void Update() override;
    using Root::Notify;
    void Notify(const EventPtr& event) override;

private:
    static Engine::Routine FetchExpansionFile(Main* self);
    void CreatePrograms();
    void TellThatSavingFailed();
    void HandleProgramsReady(Programming::QBEBridge& bridge);
    void AddAgents(Programming::QBEBridge& bridge);
    // Opens the legal texts until the user has agreed to them, and the lobby from then on. This applies to all users,
    // because `UserSettings::GetIsChina` is always true.
    void StartApp();
    void OpenLobby(LobbyPresentation::Side side, bool isImmediate);
    void OpenActivity(const Activity& activity, const std::optional<ActivityGroup>& group);
    void OpenProduct(const ActivityGroup& product);
    void GoBackToBrowser();
    bool HasJustOpenedScreen() const;

    Services& services;
    Engine::Ref<Splash> splash;
    Engine::Ref<Common::RecurringTimer> minutes;
    std::shared_ptr<Common::NotificationPresenter> notifications;
    // Created when the lobby first opens, because nothing may be tracked before the user has agreed to the legal texts.
    std::optional<AnalyticsBridge> analytics;
    std::optional<ConnectionCenterTracker> hubTracker;

    // The browser from which the open activity was chosen. It is created again when the activity closes.
    enum class Browser { None, Products, Freeplay, Activities };
    Browser browser = Browser::None;
    Guid closedActivity; // the latest activity, until the browser of the user's activities has scrolled to it
    Engine::Ref<LobbyControl> lobby;
    // When a screen last opened or closed, or the back key was last ignored. For half a second after this time, the
    // back key does not quit the app.
    double latestChange = 0;
    double screenOpenedAt = -1;
    std::int64_t screenOpenedFrame = -10;
    double nextTelling = 0; // earliest time of the next warning that saving failed
    ActivityGroup productSelection;
};

} // namespace Kinetra
