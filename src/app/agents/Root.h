#pragma once

#include "AgentTable.h"
#include "BackNavigationStack.h"
#include "TouchInputAdapter.h"

namespace Kinetra {

// The root of the tree of agents. It creates the agents that others request, handles the back key, and receives the
// events that no agent has stopped. The views of screens and dialogs are children of its object. `Main` adds the
// navigation between screens.
class Root : public Engine::Component, public IMediator {
public:
    AgentTable agents;
    BackNavigationStack wayBack;
    TouchInputAdapter touchInput; // multi-touch is off unless a screen turns it on

    void Notify(const EventPtr& event) override;
    template <std::derived_from<EventArgs> TEvent>
    void Notify(TEvent event) {
        Notify(EventPtr(std::make_shared<TEvent>(std::move(event))));
    }

    // Opens an agent whose parent is the root.
    template <class TControl>
    void Open(std::function<void(TControl&)> onComplete = {}, typename TControl::Options options = {}) {
        Notify(EventPtr(AnyControl::MakeRequest<TControl>(*this, std::move(onComplete), {}, std::move(options))));
    }

    void Created() override;
    // Checks the back key.
    void Update() override;
};

} // namespace Kinetra
