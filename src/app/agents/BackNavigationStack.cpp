#include "BackNavigationStack.h"

#include "Control.h"
#include "ParentalGate.h"
#include "engine/core/Clock.h"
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

namespace {

// Ignores the back key for half a second after an action was removed, such as that of a closed menu. Otherwise a double
// press would close the menu and then also the screen behind it. Each further press restarts the half second.
struct Rest {
    double end = Engine::Clock::Current().UnscaledTime() + 0.5;
    bool IsOver() const { return Engine::Clock::Current().UnscaledTime() > end; }
    void operator()() const {}
};

void Tidy(auto& stack) {
    std::erase_if(stack, [](auto& entry) {
        auto rest = entry.action.template target<Rest>();
        return !entry.owner || (rest && rest->IsOver());
    });
}

} // namespace

void BackNavigationStack::Push(IMediator& sender, std::function<void()> action) {
    Tidy(stack);
    stack.push_back({sender, std::move(action)});
}

void BackNavigationStack::RemoveFirstFromSender(IMediator& sender) {
    // While an agent is leaving, its entry stays but does nothing. Otherwise a second press would close the screen
    // behind the agent.
    if (IsLeaving(sender))
        return;
    auto latest = std::ranges::find_if(stack.rbegin(), stack.rend(), [&](auto& entry) {
        return entry.owner.Get() == &sender && !entry.action.template target<Rest>();
    });
    if (latest != stack.rend())
        latest->action = Rest();
}

void BackNavigationStack::PopAndInvoke() {
    Tidy(stack);
    if (stack.empty() || IsResting())
        return;
    if (auto rest = stack.back().action.target<Rest>()) {
        *rest = {};
        return;
    }
    auto [owner, action] = stack.back();
    if (action && !IsLeaving(*owner))
        action();
}

} // namespace Kinetra
