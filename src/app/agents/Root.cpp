/*
 * Sorts the events that reach the root by type and hands them to the agent table, the back stack
 * or the touch adapter. The escape key and `BackPressedEventArgs` lead to the same back action.
 */
#include "Root.h"

#include "engine/core/Guard.h"
#include "engine/ui/Keyboard.h"
#include "foundation/logging/LogFactory.h"

namespace Kinetra {

static Logging::ILog& log = Logging::LogFactory::Create("Kinetra.Root");

void Root::Created() {
    // While this wish is in the adapter's stack, multi-touch goes off again once the wishes of all
    // others are reverted.
    touchInput.DisableMultiTouch(this);
}

void Root::Update() {
    if (Engine::Keyboard::Current().WentDown(Engine::Key::Escape))
        wayBack.PopAndInvoke();
}

// The first matching type wins. A `ControlEventArgs` that matches nothing else is dropped without
// a warning.
void Root::Notify(const EventPtr& event) {
    if (auto request = As<CreateControlEventArgs>(event))
        agents.Create(*request, GetObject());
    else if (auto push = As<BackNavigationPushEventArgs>(event))
        wayBack.Push(*push->Owner, push->Action);
    else if (auto pop = As<BackNavigationPopEventArgs>(event))
        wayBack.RemoveFirstFromSender(*pop->Owner);
    else if (As<BackPressedEventArgs>(event))
        wayBack.PopAndInvoke();
    else if (auto several = As<TouchInputEvents::EnableMultiTouch>(event))
        touchInput.EnableMultiTouch(several->Source);
    else if (auto one = As<TouchInputEvents::DisableMultiTouch>(event))
        touchInput.DisableMultiTouch(one->Source);
    else if (auto either = As<TouchInputEvents::RevertMultiTouch>(event))
        touchInput.RevertMultiTouch(either->Source);
    else if (!As<ControlEventArgs>(event))
        log.Warn("Received unknown event: ", Engine::NameOf(typeid(*event)));
}

} // namespace Kinetra
