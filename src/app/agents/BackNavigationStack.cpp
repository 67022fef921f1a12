#include "BackNavigationStack.h"

#include "Control.h"
#include "ParentalGate.h"

namespace Kinetra {

bool BackNavigationStack::IsResting() const {
    return std::ranges::any_of(Rests, [](auto& rests) { return rests(); });
}

void BackNavigationStack::Push(IMediator& sender, std::function<void()> action) {
    stack.push_back({sender, std::make_shared<std::function<void()>>(std::move(action))});
}

void BackNavigationStack::RemoveFirstFromSender(IMediator& sender) {
    if (ParentalGate::IsOpen())
        return;
    // One that leaves keeps its entry, which does nothing, or a second press would close what lies below.
    auto control = dynamic_cast<AnyControl*>(&sender);
    if (control && control->IsLeaving())
        return;
    if (auto entry = std::ranges::find(stack, &sender, [](auto& one) { return one.owner.Get(); }); entry != stack.end())
        stack.erase(entry);
}

void BackNavigationStack::PopAndInvoke() {
    std::erase_if(stack, [](auto& entry) { return !entry.owner; });
    if (stack.empty() || IsResting())
        return;
    auto [owner, action] = stack.back();
    auto isLeaving = [&owner] {
        auto control = dynamic_cast<AnyControl*>(owner.Get());
        return control && control->IsLeaving();
    };
    if (isLeaving())
        return;
    if (*action)
        (*action)();
    if (!isLeaving())
        std::erase_if(stack, [&](auto& entry) { return entry.action == action; });
}

} // namespace Kinetra
