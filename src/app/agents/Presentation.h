#pragma once

#include "foundation/util/View.h"

namespace Kinetra {

// The view of an agent. It shows and reports, and knows no service. `Show` and `Hide` may be animated; they call back
// when that is over, or at once when nothing can be seen.
class Presentation : public Common::View<> {
public:
    // Without input nothing below reacts, and touches don't reach what lies behind.
    virtual void EnableInput();
    virtual void DisableInput();

private:
    Engine::Ref<Engine::Object> shield;
};

} // namespace Kinetra
