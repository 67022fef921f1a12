#include "ExecutionHighlightManager.h"

#include <algorithm>

namespace Programming {

ExecutionHighlightManager& ExecutionHighlightManager::Instance() {
    static ExecutionHighlightManager manager;
    return manager;
}

void ExecutionHighlightManager::SetHighlighting(Block& block, const std::optional<HighlightingSource>& source) {
    auto known = std::ranges::find_if(dirtyBlocks, [&](auto& mark) { return mark.Block == &block; });
    if (known != dirtyBlocks.end())
        known->Source = source;
    else if (source || block.HighlightedBy()) // a block that is not highlighted, and will not be, needs no update
        dirtyBlocks.push_back({block, source});
}

void ExecutionHighlightManager::UpdateExecutionVisuals() {
    for (auto& mark : std::exchange(dirtyBlocks, {})) {
        if (!mark.Block)
            continue;
        // The instruction in `mark.Source` may have ended since `SetHighlighting` was called, so this uses the current
        // highlighting of the instruction.
        auto instruction = mark.Source ? mark.Source->InstructionBlock.Get() : nullptr;
        if (auto source = instruction ? instruction->HighlightedBy() : std::nullopt)
            mark.Block->ShowAsExecuting(source->StripID, source->InstructionBlock.Get());
        else
            mark.Block->ShowAsExecuting({}, nullptr);
    }
}

} // namespace Programming
