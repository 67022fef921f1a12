#pragma once

#include "qbe/blocks/CoreBlocks.h"
#include "tests/qbe/execution/ProgramRun.h"

namespace Programming {

// Runs programs with the blocks that need no hub.
struct CoreBlockRun : ProgramRun {
    CoreBlockRun() { AddCoreBlocks(); }

    std::string Evaluate(std::string_view expression) {
        auto block = std::dynamic_pointer_cast<DataBlock>(ProgramText::Read(expression).at(0));
        return TestBlocks::TextOf(block->ParameterValueProvider()->Evaluate(*Runner.RootScope()));
    }

    // Starts a program and returns what its `Say` blocks say in the first frames.
    std::string Trace(std::string_view program, int frames = 3) {
        Write(program);
        Manager.GlobalStart();
        return Frames(frames);
    }
};

} // namespace Programming
