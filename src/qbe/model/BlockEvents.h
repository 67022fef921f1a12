#pragma once

#include "Block.h"
#include "engine/core/Vectors.h"

#include <string_view>

namespace Programming {

// Events about the blocks of all programs. Some arguments contain names of blocks (`Block::Name`), which are empty if
// there is no block.
struct BlockEvents {
    static BlockEvents& Instance();

    // Raised when a reporter is plugged into a parameter or removed from it: `InputChanged` for the parameter, and
    // `OutputChanged` for the reporter. `SnapBlockWorld` is null if the block has no view.
    Engine::Event<Parameter&, SnapBlockWorld*> InputChanged;
    Engine::Event<DataBlock&, SnapBlockWorld*> OutputChanged;

    struct SnappedToTheRight {
        std::string Left, Right;
        bool Connected;
        int InnerIndex; // the lane of `Left` that begins with `Right`, or -1 if `Right` follows `Left`
    };
    Engine::Event<const SnappedToTheRight&> SnappedToTheRightOfAnInstructionBlock;
    struct SnappedToParameter {
        std::string Owner, Reporter;
        bool Connected;
        int Position;
    };
    Engine::Event<const SnappedToParameter&> SnappedToAParameter;

    // Raised when a block starts or stops running. For a reporter, `Instruction` is the block that it is
    // plugged into, directly or through other reporters.
    struct Execution {
        bool Executing;
        Programming::Block& Block;
        Programming::Block* Instruction;
        ExecutionStripID StripID;
    };
    Engine::Event<const Execution&> ExecutionShown;

    // Raised when a trigger starts (true) or stops (false) waiting for its condition.
    Engine::Event<InstructionBlock&, bool> TriggerListening;
    // Tells the view of a custom block in which color to show the block. The program inside the custom block chooses
    // the color. Null restores the normal color when the block is done.
    Engine::Event<InstructionBlock&, std::optional<Engine::Color>> SignalColorChanged;

    // Asks the views to show a reporter as running, or as not running if the second argument is null. Raised for a
    // reporter that was plugged in or removed, and for all reporters that are plugged into it.
    Engine::Event<Block&, const std::optional<HighlightingSource>&> HighlightingChanged;

    Engine::Event<CommentBlock&> CommentChanged;
};

} // namespace Programming
