#pragma once

#include "Services.h"
#include "app/agents/Root.h"
#include "foundation/ui/dialogs/NotificationPresenter.h"
#include "qbe/bridge/QBEBridge.h"

namespace Kinetra {

// The root of all screens: prepares the block programs, and knows which screen follows which.
class Main final : public Root {
public:
    explicit Main(Services& newServices) : services(newServices) {}

    Engine::Event<> OnMainInitializationComplete;

    void Created() override;
    // The first screen. Before anything else the user agrees to the terms.
    void StartApp();

    using Root::Notify;
    void Notify(const EventPtr& event) override;

private:
    void HandleProgramsReady(Programming::QBEBridge& bridge);
    void AddAgents(Programming::QBEBridge& bridge);
    void OpenLobby();

    Services& services;
    std::shared_ptr<Common::NotificationPresenter> notifications;
};

} // namespace Kinetra
