#pragma once

#include "engine/core/Routine.h"

namespace Common {

// A flag that is set once, and that routines can wait for.
class CompletionFlag {
public:
    bool Completed() const { return *completed; }
    void SetFlag() { *completed = true; }

    // Returns a routine that waits for the flag, then calls the action. The routine may outlive the flag.
    Engine::Routine WaitThenDo(std::function<void()> action) const { return Wait(completed, std::move(action)); }

private:
    static Engine::Routine Wait(std::shared_ptr<const bool> set, std::function<void()> action) {
        while (!*set)
            co_await Engine::NextFrame();
        action();
    }

    const std::shared_ptr<bool> completed = std::make_shared<bool>(false);
};

} // namespace Common
