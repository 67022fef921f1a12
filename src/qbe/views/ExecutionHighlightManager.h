#pragma once

#include "qbe/model/Block.h"

namespace Programming {

// Collects blocks whose highlighting has to change after they were dragged, connected or resized.
// `UpdateExecutionVisuals` then updates them all at once.
class ExecutionHighlightManager {
public:
    static ExecutionHighlightManager& Instance();

    // Highlights the block at the next `UpdateExecutionVisuals`, or ends its highlighting if there is no source. A
    // later call for the same block replaces an earlier one.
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
