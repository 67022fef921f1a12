#pragma once

#include "Lobby.h"
#include "Services.h"
#include "Splash.h"
#include "app/agents/Root.h"
#include "app/hubs/ConnectionCenterTracker.h"
#include "foundation/ui/dialogs/NotificationPresenter.h"
#include "qbe/bridge/QBEBridge.h"

namespace Kinetra {

// The root of all screens: prepares the block programs, and knows which screen follows which.
class Main final : public Root {
public:
    Main(Services& newServices, Splash& newSplash) : services(newServices), splash(newSplash) {}

    void Created() override;
    using Root::Notify;
    void Notify(const EventPtr& event) override;

private:
    static Engine::Routine FetchExpansionFile(Main* self);
    void CreatePrograms();
    void TellThatSavingFailed();
    void HandleProgramsReady(Programming::QBEBridge& bridge);
    void AddAgents(Programming::QBEBridge& bridge);
    // The first screen. Before anything else the user agrees to the terms.
    void StartApp();
    void OpenLobby(LobbyPresentation::Side side, bool isImmediate);
    void OpenActivity(const Activity& activity, const std::optional<ActivityGroup>& group);
    void OpenProduct(const ActivityGroup& product);
    void GoBackToBrowser();

    Services& services;
    Engine::Ref<Splash> splash;
    Engine::Ref<Common::RecurringTimer> minutes;
    std::shared_ptr<Common::NotificationPresenter> notifications;
    // There is one from the first screen on.
    std::optional<AnalyticsBridge> analytics;
    std::optional<ConnectionCenterTracker> hubTracker;

    // Where the open activity was chosen; the screen itself has gone since.
    enum class Browser { None, Products, Freeplay, Activities };
    Browser browser = Browser::None;
    Engine::Ref<LobbyControl> lobby;
    double latestChange = 0; // when an agent came or went
    double nextTelling = 0;  // that saving failed
    ActivityGroup productSelection;
};

} // namespace Kinetra
