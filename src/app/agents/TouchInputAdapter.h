#pragma once

#include "Events.h"

namespace Kinetra {

// Whether several fingers count: the latest wish that was not taken back decides. Once all are, nothing changes.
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

    std::vector<Wish> stack; // the latest last
};

} // namespace Kinetra
