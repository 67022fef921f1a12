/*
 * Keeps actions that wait for a condition, and checks them from a routine that begins in
 * `Started`. Cancelling only empties an entry, which stays in the list until the next check, so
 * `Count` skips it.
 */
#pragma once

#include "engine/scene/Component.h"
#include "foundation/managers/IManager.h"
#include "qbe/execution/IDispatcher.h"

namespace Programming {

class Dispatcher final : public Engine::Component, public Common::IManager, public IDispatcher {
public:
    static Engine::Ref<Dispatcher> Instance;

    void Initialize(const Common::ManagerBundle*) override { Instance = this; }
    void Started() override;

    Action DispatchAction(Action action, ExecutionThread& thread, std::function<bool()> readyForAction) override;
    void CheckAllNow() override;

    std::size_t Count() const;

private:
    struct DispatchedAction {
        Action action;
        // Keeps the thread alive while the entry exists, so `IsReady` can ask it about an
        // interruption.
        std::shared_ptr<ExecutionThread> thread;
        std::function<bool()> readyForAction;

        bool IsReady() const;
    };

    std::vector<std::shared_ptr<DispatchedAction>> pending; // cancelled entries have no `action`
};

} // namespace Programming
