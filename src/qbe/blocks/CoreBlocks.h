#pragma once

#include "engine/core/Event.h"

namespace Programming {

// What the blocks do that need no hub, one function a family.
void AddEventBlocks();
void AddFlowBlocks();
void AddOperatorBlocks();
void AddVariableBlocks();
void AddWaitBlocks();

inline void AddCoreBlocks() {
    AddEventBlocks();
    AddFlowBlocks();
    AddOperatorBlocks();
    AddVariableBlocks();
    AddWaitBlocks();
}

struct SendValueOutOfQBEInstruction {
    // Numbers that programs hand to the app.
    inline static Engine::Event<int, float> OnBlockExecuted; // channel, value
};

} // namespace Programming
