#include "BackNavigationStack.h"

#include "Control.h"
#include "ParentalGate.h"
#include "foundation/ui/input/InteractionLocker.h"

namespace Kinetra {

static bool IsLeaving(IMediator& owner) {
    auto control = dynamic_cast<AnyControl*>(&owner);
    return control && control->IsLeaving();
}

static bool IsResting() {
    return ParentalGate::IsOpen() ||
           (Common::InteractionLocker::Instance && Common::InteractionLocker::Instance->IsLocked());
}

void BackNavigationStack::Push(IMediator& sender, std::function<void()> action) {
    stack.push_back({sender, std::move(action)});
}

void BackNavigationStack::RemoveFirstFromSender(IMediator& sender) {
    // One that leaves keeps its entry, which does nothing, or a second press would close what lies below.
    if (IsLeaving(sender))
        return;
    auto latest =
        std::ranges::find(stack.rbegin(), stack.rend(), &sender, [](auto& entry) { return entry.owner.Get(); });
    if (latest != stack.rend())
        stack.erase(std::next(latest).base());
}

void BackNavigationStack::PopAndInvoke() {
    std::erase_if(stack, [](auto& entry) { return !entry.owner; });
    if (stack.empty() || IsResting())
        return;
    auto [owner, action] = stack.back();
    if (action && !IsLeaving(*owner))
        action();
}

} // namespace Kinetra
