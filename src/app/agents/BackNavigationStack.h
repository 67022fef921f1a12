#pragma once

#include "Events.h"

namespace Kinetra {

// The actions of the back key. A press runs the latest action whose owner still exists. Presses are ignored while input
// is locked or the parental gate is open, and just after an action was removed. An action stays on the stack until its
// owner removes it or is destroyed, however often it runs.
class BackNavigationStack {
public:
    void Push(IMediator& sender, std::function<void()> action);
    void RemoveFirstFromSender(IMediator& sender);
    void PopAndInvoke();

private:
    struct Entry {
        Engine::Ref<IMediator> owner;
        std::function<void()> action;
    };

    std::vector<Entry> stack;
};

} // namespace Kinetra
