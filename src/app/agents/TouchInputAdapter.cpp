/*
 * Keeps at most one wish per source in a stack and applies the one on top. If A disables
 * multi-touch and B then enables it, reverting B applies A's wish again and turns it off.
 */
#include "TouchInputAdapter.h"

#include "engine/core/Guard.h"
#include "engine/ui/Pointers.h"
#include "foundation/logging/LogFactory.h"

namespace Kinetra {

static Logging::ILog& log = Logging::LogFactory::Create("Kinetra.TouchInputAdapter");

void TouchInputAdapter::EnableMultiTouch(const IMediator* source) {
    log.Verbose("EnableMultiTouch: ", Engine::NameOf(typeid(*source)));
    Set(source, true);
}

void TouchInputAdapter::DisableMultiTouch(const IMediator* source) {
    log.Verbose("DisableMultiTouch: ", Engine::NameOf(typeid(*source)));
    Set(source, false);
}

void TouchInputAdapter::RevertMultiTouch(const IMediator* source) {
    log.Verbose("RevertMultiTouch: ", Engine::NameOf(typeid(*source)));
    std::erase_if(stack, [&](auto& wish) { return wish.source == source; });
    Apply();
}

void TouchInputAdapter::Set(const IMediator* source, bool enabled) {
    // Removes the older wish first, so that a repeated request moves to the top and one revert is
    // enough to withdraw it.
    std::erase_if(stack, [&](auto& wish) { return wish.source == source; });
    stack.push_back({source, enabled});
    Apply();
}

void TouchInputAdapter::Apply() const {
    if (!stack.empty())
        Engine::Pointers::Current().SetMultiTouch(stack.back().enabled);
}

} // namespace Kinetra
