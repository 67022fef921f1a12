#pragma once

#include "qbe/model/Block.h"

namespace Programming {

// Collects blocks whose highlighting has to change after they were dragged, connected or resized.
// `UpdateExecutionVisuals` then updates them all at once.
class ExecutionHighlightManager {
public:
    static ExecutionHighlightManager& Instance();

    // Without a source, the block is no longer highlighted. A later call for the same block replaces an earlier one.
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
