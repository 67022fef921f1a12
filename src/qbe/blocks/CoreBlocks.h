#pragma once

#include "engine/core/Event.h"

namespace Engine {
struct Culture;
}

namespace Programming {

// Each function registers one family of blocks. None of these blocks needs a hub.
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

// Events that are raised when certain blocks run.

struct SendValueOutOfQBEInstruction {
    inline static Engine::Event<int, float> OnBlockExecuted; // channel, value
};

struct SetLanguageInstruction {
    // Raised when a program chooses a language, just before `Engine::Culture::Current` is set to this language.
    inline static Engine::Event<const Engine::Culture&> OnLanguageSet;
};

} // namespace Programming
