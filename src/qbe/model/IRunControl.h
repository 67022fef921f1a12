#pragma once

#include "Block.h"

namespace Programming {

// Starts what was tapped.
class IRunControl {
public:
    // None while nothing can run: taps then do nothing.
    static Engine::Ref<IRunControl> Current;

    virtual bool AllowExecuteOnSingleTap() const = 0;
    // Runs the strip that begins at the block, from the start if it runs already.
    virtual void StartRootExecutionThread(InstructionBlock& block) = 0;
    // The trigger starts to wait for its condition, or no longer does.
    virtual void ToggleTriggerThread(InstructionBlock& block) = 0;

protected:
    virtual ~IRunControl() = default;
};

} // namespace Programming
