#include "Dispatcher.h"

#include "qbe/execution/ExecutionThread.h"

#include "engine/core/Guard.h"

#include <algorithm>

namespace Programming {

Engine::Ref<Dispatcher> Dispatcher::Instance;

static Engine::Routine CheckEveryFrame(Engine::Ref<Dispatcher> dispatcher) {
    for (;;) {
        dispatcher->CheckAllNow();
        co_await Engine::NextFrame();
    }
}

void Dispatcher::Started() {
    StartRoutine(CheckEveryFrame(this));
}

Action Dispatcher::DispatchAction(Action action, ExecutionThread& thread, std::function<bool()> readyForAction) {
    auto entry = std::make_shared<DispatchedAction>(
        DispatchedAction{std::move(action), thread.shared_from_this(), std::move(readyForAction)});
    pending.push_back(entry);
    return [weak = std::weak_ptr(entry)] {
        if (auto cancelled = weak.lock())
            cancelled->action = nullptr;
    };
}

// Returns whether the action can run now. If the condition throws an exception, the action runs, too. Otherwise, the
// condition would throw again in every frame, and the block would never end.
bool Dispatcher::DispatchedAction::IsReady() const {
    bool ready = true;
    if (!thread->Interrupted() && readyForAction)
        Engine::Guard("Dispatcher.CheckAllNow", [&] { ready = readyForAction(); });
    return ready;
}

void Dispatcher::CheckAllNow() {
    if (pending.empty())
        return;
    // Uses copies instead of `pending` itself, because conditions and actions can add and cancel other actions.
    std::vector<Action> taken;
    auto checked = pending;
    for (auto& entry : checked)
        // `IsReady` may cancel the action, so `action` is checked before and after this call.
        if (entry->action && entry->IsReady() && entry->action)
            taken.push_back(std::exchange(entry->action, {}));
    std::erase_if(pending, [](auto& entry) { return !entry->action; });
    for (auto& action : taken)
        Engine::Guard("Dispatcher.CheckAllNow", action);
}

std::size_t Dispatcher::Count() const {
    return static_cast<std::size_t>(std::ranges::count_if(pending, [](auto& entry) { return bool(entry->action); }));
}

} // namespace Programming
