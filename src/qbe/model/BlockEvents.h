#pragma once

#include "Block.h"
#include "engine/core/Vectors.h"

#include <string_view>

namespace Programming {

// What happens to blocks, for the value flavours, the canvas facade and the running program. Names are those of blocks;
// an empty one stands for none.
struct BlockEvents {
    static BlockEvents& Instance();

    // Something else is plugged into the parameter, or the reporter into something else. `world` is that of its view.
    Engine::Event<Parameter&, SnapBlockWorld*> InputChanged;
    Engine::Event<DataBlock&, SnapBlockWorld*> OutputChanged;

    struct SnappedToTheRight {
        std::string Left, Right;
        bool Connected;
        int InnerIndex; // -1 outside of a lane
    };
    Engine::Event<const SnappedToTheRight&> SnappedToTheRightOfAnInstructionBlock;
    struct SnappedToParameter {
        std::string Owner, Reporter;
        bool Connected;
        int Position;
    };
    Engine::Event<const SnappedToParameter&> SnappedToAParameter;

    // A block begins to run or ends; for a reporter `instruction` is the block that reads it.
    struct Execution {
        bool Executing;
        Programming::Block& Block;
        Programming::Block* Instruction;
        ExecutionStripID StripID;
    };
    Engine::Event<const Execution&> ExecutionShown;

    // The trigger waits for its condition, or no longer does.
    Engine::Event<InstructionBlock&, bool> TriggerListening;
    // What the inside of a user-made block shows on it while it runs; none afterwards.
    Engine::Event<InstructionBlock&, std::optional<Engine::Color>> SignalColorChanged;

    // The block is now part of what another one runs, or of nothing.
    Engine::Event<Block&, const std::optional<HighlightingSource>&> HighlightingChanged;

    Engine::Event<CommentBlock&> CommentChanged;
};

} // namespace Programming
