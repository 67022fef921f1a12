#pragma once

#include "engine/core/Event.h"

namespace Engine {
struct Culture;
}

namespace Programming {

// What the blocks do that need no hub, one function a family.
void AddAppBlocks();
void AddEventBlocks();
void AddFlowBlocks();
void AddOperatorBlocks();
void AddSoundBlocks();
void AddVariableBlocks();
void AddWaitBlocks();

inline void AddCoreBlocks() {
    AddAppBlocks();
    AddEventBlocks();
    AddFlowBlocks();
    AddOperatorBlocks();
    AddSoundBlocks();
    AddVariableBlocks();
    AddWaitBlocks();
}

// What programs tell the app.

struct SendValueOutOfQBEInstruction {
    inline static Engine::Event<int, float> OnBlockExecuted; // channel, value
};

struct SetLanguageInstruction {
    inline static Engine::Event<const Engine::Culture&> OnLanguageSet; // before numbers are written in it
};

} // namespace Programming
