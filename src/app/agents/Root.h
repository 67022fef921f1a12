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

    // Opens an agent whose parent is the root. Returns null if the agent has already ended.
    template <class TControl>
    Engine::Ref<TControl> Open(typename TControl::Options options = {}) {
        auto request = AnyControl::MakeRequest<TControl>(*this, {}, std::move(options));
        Notify(EventPtr(request));
        return static_cast<TControl*>(request->Created.Get());
    }

    void Created() override;
    // Runs the current action of the back key when the user presses this key.
    void Update() override;
};

} // namespace Kinetra
