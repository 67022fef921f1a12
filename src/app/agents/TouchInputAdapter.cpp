#include "TouchInputAdapter.h"

#include "engine/ui/Pointers.h"

namespace Kinetra {

void TouchInputAdapter::RevertMultiTouch(const void* source) {
    std::erase_if(stack, [&](auto& wish) { return wish.source == source; });
    Apply();
}

void TouchInputAdapter::Set(const void* source, bool enabled) {
    std::erase_if(stack, [&](auto& wish) { return wish.source == source; });
    stack.push_back({source, enabled});
    Apply();
}

void TouchInputAdapter::Apply() const {
    if (!stack.empty())
        Engine::Pointers::Current().SetMultiTouch(stack.back().enabled);
}

} // namespace Kinetra
