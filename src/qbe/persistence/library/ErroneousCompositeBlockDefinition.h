#pragma once

#include "qbe/model/BlockDefinition.h"

namespace Programming {

// Stands for a library block that could not be loaded. No block can be made from it, and no program with one passes the
// check.
class ErroneousCompositeBlockDefinition final : public BlockDefinition {
public:
    ErroneousCompositeBlockDefinition(std::string typeName, std::string exception)
        : BlockDefinition({.TypeName = std::move(typeName)}), Exception(std::move(exception)) {}

    const std::string Exception; // its type and message
};

} // namespace Programming
