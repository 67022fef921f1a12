#pragma once

#include "BlockDefinition.h"
#include "foundation/managers/IManager.h"

#include <unordered_map>

namespace Programming {

class ICompositeBlockDefinition;

// Finds the definition of a block by its type name. Custom blocks of the project take precedence over built-in
// blocks of the same name. The names of library blocks begin with "/".
class BlockDefinitionManager final : public Engine::Trackable, public Common::IManager {
public:
    using MetadataViews = std::vector<std::shared_ptr<IBlockDefinitionMetadataView>>;
    using DefinitionPointer = std::shared_ptr<BlockDefinition>;

    static Engine::Ref<BlockDefinitionManager> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override;

    // Returns all definitions in this order: built-in blocks, library blocks, custom blocks of the project, and
    // blocks that only exist inside custom blocks.
    MetadataViews BlockDefinitionMetadataViews() const;
    // Searches all groups of blocks. Returns null and logs a warning if the name is unknown.
    DefinitionPointer GetBlockDefinition(std::string_view typeName) const;
    // Each of these functions only searches one group of blocks, and logs nothing if the name is unknown.
    DefinitionPointer GetBuiltinBlockDefinition(std::string_view typeName) const;
    DefinitionPointer GetCompositeBlockSettingBlockDefinition(std::string_view typeName) const;
    DefinitionPointer GetLibraryBlockDefinition(std::string_view typeName) const;
    std::shared_ptr<IBlockDefinitionMetadataView>
    GetLibraryBlockDefinitionMetadataView(std::string_view typeName) const;
    std::vector<std::string> GetLibraryBlockNames() const;
    std::vector<std::shared_ptr<DataBlockDefinition>> DataBlockDefinitions() const;

    void SetLibraryBlockSet(MetadataViews definitions);
    void SetCustomBlockSet(MetadataViews definitions);
    // Removes the custom blocks of the project without raising an event.
    void ClearNonFixedBlocks();
    void RemoveBlockDef(std::string_view typeName);

    Engine::Event<> OnLibraryBlockDefinitionsUpdated;
    Engine::Event<> OnCustomBlockDefinitionsUpdated;

private:
    // A list of definitions that can also be searched by name.
    class DefinitionSet {
    public:
        DefinitionSet() = default;
        explicit DefinitionSet(MetadataViews definitions);
        const MetadataViews& All() const { return all; }
        std::shared_ptr<IBlockDefinitionMetadataView> Find(std::string_view typeName) const;
        bool Remove(std::string_view typeName);

    private:
        MetadataViews all;
        std::unordered_map<std::string_view, std::shared_ptr<IBlockDefinitionMetadataView>> byName;
    };

    DefinitionSet builtin, library, compositeSetting, custom;
};

// Returns the definitions of all built-in blocks, from the table in BlockCatalogue.cpp.
BlockDefinitionManager::MetadataViews BuiltinBlockDefinitions();

} // namespace Programming
