#pragma once

#include "Events.h"

namespace Kinetra {

// What the back key does: the latest entry of an agent that still exists. An entry stays until its owner takes it back
// or is gone, however often it runs.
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

    std::vector<Entry> stack; // the latest last
};

} // namespace Kinetra
