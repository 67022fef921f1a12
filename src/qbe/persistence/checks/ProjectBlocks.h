#pragma once

#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/model/CompositeBlocks.h"
#include "qbe/records/PProject.h"

namespace Programming {

// Finds the definitions of the blocks in a project, even if the project is not open.
class ProjectBlocks {
public:
    using Definitions = std::vector<std::shared_ptr<PCompositeBlockDefinition>>;

    // Throws if two blocks have the same name, or if a record is invalid.
    explicit ProjectBlocks(const Definitions& definitions) {
        for (auto& record : definitions)
            if (!own.emplace(record->typeName, CreateCompositeBlockDefinition(record)).second)
                throw ProgramValidationException("Reused composite block name: \"" + record->typeName + "\"");
    }

    // Returns null if the name is unknown.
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
