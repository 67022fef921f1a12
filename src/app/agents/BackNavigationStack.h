#pragma once

#include "Events.h"

namespace Kinetra {

// What the back key does: the latest entry of an agent that still exists. Entries go with their agents.
class BackNavigationStack {
public:
    // While one of these holds, the key does nothing.
    std::vector<std::function<bool()>> Rests;

    void Push(IMediator& sender, std::function<void()> action);
    void RemoveFirstFromSender(IMediator& sender);
    void PopAndInvoke();

private:
    struct Entry {
        Engine::Ref<IMediator> owner;
        std::shared_ptr<std::function<void()>> action;
    };

    bool IsResting() const;

    std::vector<Entry> stack; // the latest last
};

} // namespace Kinetra
