#pragma once

#include "ExecutionScope.h"
#include "qbe/model/CompositeBlocks.h"

namespace Programming {

// What a user-made block holds inside.
struct CompositeBody {
    std::shared_ptr<const ExecutionScopeTemplate> Strips;
    std::shared_ptr<DataBlock> RootExpression; // what a reporter gives
    std::shared_ptr<IAudioBank> AudioBank;

    // Makes it from the record. Set by those who read projects.
    static std::function<CompositeBody(const PCompositeBlockDefinition& record)> Create;
};

// What user-made blocks do, and the blocks inside them that stand for what their user gives.
void AddCompositeBlocks();

} // namespace Programming
