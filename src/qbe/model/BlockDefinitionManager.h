#pragma once

#include "BlockDefinition.h"
#include "foundation/managers/IManager.h"

#include <unordered_map>

namespace Programming {

class ICompositeBlockDefinition;

// Turns the type name of a block into its definition. The project's own blocks come before those of the same name that
// are built in; library blocks have names that begin with "/".
class BlockDefinitionManager final : public Engine::Trackable, public Common::IManager {
public:
    using MetadataViews = std::vector<std::shared_ptr<IBlockDefinitionMetadataView>>;
    using DefinitionPointer = std::shared_ptr<BlockDefinition>;

    static Engine::Ref<BlockDefinitionManager> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override;

    // All, in the order built-in, library, custom, those for the inside of user-made blocks.
    MetadataViews BlockDefinitionMetadataViews() const;
    // None, and a warning, for an unknown name.
    DefinitionPointer GetBlockDefinition(std::string_view typeName) const;
    // These look into one set only, without a word in the log.
    DefinitionPointer GetBuiltinBlockDefinition(std::string_view typeName) const;
    DefinitionPointer GetCompositeBlockSettingBlockDefinition(std::string_view typeName) const;
    DefinitionPointer GetLibraryBlockDefinition(std::string_view typeName) const;
    std::shared_ptr<IBlockDefinitionMetadataView>
    GetLibraryBlockDefinitionMetadataView(std::string_view typeName) const;
    std::vector<std::string> GetLibraryBlockNames() const;
    std::vector<std::shared_ptr<DataBlockDefinition>> DataBlockDefinitions() const;

    void SetLibraryBlockSet(MetadataViews definitions);
    void SetCustomBlockSet(MetadataViews definitions);
    // Tells nobody.
    void ClearNonFixedBlocks();
    void RemoveBlockDef(std::string_view typeName);

    Engine::Event<> OnLibraryBlockDefinitionsUpdated;
    Engine::Event<> OnCustomBlockDefinitionsUpdated;

private:
    // Definitions in order, and by name.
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

// The definitions that come with the app: one table, see BlockCatalogue.cpp.
BlockDefinitionManager::MetadataViews BuiltinBlockDefinitions();

} // namespace Programming
