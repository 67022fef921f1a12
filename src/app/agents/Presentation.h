#pragma once

#include "foundation/util/View.h"

namespace Kinetra {

// The view of an agent. It shows things and reports input, but makes no decisions. `Show` and `Hide` may be animated.
// `Hide` calls back when the view is hidden, but `Show` may call back before its animation is over.
class Presentation : public Common::View<> {
public:
    // While input is disabled, neither this view nor anything behind it reacts to touches.
    virtual void EnableInput();
    virtual void DisableInput();

private:
    Engine::Ref<Engine::Object> shield;
};

} // namespace Kinetra
