#pragma once

#include "qbe/model/Block.h"

namespace Programming {

// Collects which blocks are to be lit up anew, until a good moment to do so: blocks that were dragged, snapped or sized
// meanwhile show the right state.
class ExecutionHighlightManager {
public:
    static ExecutionHighlightManager& Instance();

    // No source: it no longer runs. A later call for the same block replaces an earlier one.
    void SetHighlighting(Block& block, const std::optional<HighlightingSource>& source);
    void UpdateExecutionVisuals();

private:
    struct Mark {
        Engine::Ref<Programming::Block> Block;
        std::optional<HighlightingSource> Source;
    };
    std::vector<Mark> dirtyBlocks;
};

} // namespace Programming
