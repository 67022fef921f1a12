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

struct SendValueOutOfQBEInstruction {
    // Raised when a program sends a value to the app, with the channel and the value.
    inline static Engine::Event<int, float> OnBlockExecuted;
};

struct SetLanguageInstruction {
    // Raised when a program chooses a language, just before `Engine::Culture::Current` is set to this language.
    inline static Engine::Event<const Engine::Culture&> OnLanguageSet;
};

} // namespace Programming
