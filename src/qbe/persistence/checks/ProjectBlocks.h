#pragma once

#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/model/CompositeBlocks.h"
#include "qbe/records/PProject.h"

namespace Programming {

// Finds definitions for the blocks of a project that need not be open.
class ProjectBlocks {
public:
    using Definitions = std::vector<std::shared_ptr<PCompositeBlockDefinition>>;

    // Fails when two have the same name, or when one cannot be a block.
    explicit ProjectBlocks(const Definitions& definitions) {
        for (auto& record : definitions)
            if (!own.emplace(record->typeName, CreateCompositeBlockDefinition(record)).second)
                throw ProgramValidationException("Reused composite block name: \"" + record->typeName + "\"");
    }

    // None for an unknown name.
    std::shared_ptr<BlockDefinition> Find(const std::string& typeName) const {
        auto& registry = *BlockDefinitionManager::Instance;
        if (BlockDefinition::TypeNameIsLibraryBlock(typeName))
            return registry.GetLibraryBlockDefinition(typeName);
        if (auto found = own.find(typeName); found != own.end())
            return found->second;
        if (auto definition = registry.GetBuiltinBlockDefinition(typeName))
            return definition;
        return registry.GetCompositeBlockSettingBlockDefinition(typeName);
    }

private:
    std::unordered_map<std::string, std::shared_ptr<BlockDefinition>> own;
};

} // namespace Programming
