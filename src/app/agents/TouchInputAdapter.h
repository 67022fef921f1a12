#pragma once

#include "Events.h"

namespace Kinetra {

// Turns multi-touch on or off at the request of agents. The latest request that has not been reverted applies. When all
// requests have been reverted, the setting stays as it is.
class TouchInputAdapter {
public:
    void EnableMultiTouch(const IMediator* source);
    void DisableMultiTouch(const IMediator* source);
    void RevertMultiTouch(const IMediator* source);

private:
    struct Wish {
        const IMediator* source;
        bool enabled;
    };

    void Set(const IMediator* source, bool enabled);
    void Apply() const;

    std::vector<Wish> stack;
};

} // namespace Kinetra
