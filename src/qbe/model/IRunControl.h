#pragma once

#include "Block.h"

namespace Programming {

// Starts the strips and triggers that the user taps.
class IRunControl {
public:
    // Null until the block programs are loaded. Without it, taps start nothing.
    static Engine::Ref<IRunControl> Current;

    virtual bool AllowExecuteOnSingleTap() const = 0;
    // Runs the strip that begins with this block. If the strip is already running, it is restarted.
    virtual void StartRootExecutionThread(InstructionBlock& block) = 0;
    // Makes the trigger wait for its condition, or stop waiting for it.
    virtual void ToggleTriggerThread(InstructionBlock& block) = 0;

protected:
    virtual ~IRunControl() = default;
};

} // namespace Programming
