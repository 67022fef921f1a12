#pragma once

#include "AgentTable.h"
#include "BackNavigationStack.h"
#include "TouchInputAdapter.h"

namespace Kinetra {

// The top of the tree of agents: builds what others ask for, keeps the way back, and hears what nobody stopped. The
// views of screens and dialogs lie below its object. The app's own root extends it by the roads between the screens.
class Root : public Engine::Component, public IMediator {
public:
    AgentTable agents;
    BackNavigationStack wayBack;
    TouchInputAdapter touchInput; // one finger, unless a screen wants more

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
    // The back key.
    void Update() override;
};

} // namespace Kinetra
