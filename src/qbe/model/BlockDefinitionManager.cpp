/*
 * Keeps the block definitions in four groups and finds them by type name. Each group pairs a list,
 * which fixes the order, with a map for searching, and both share ownership of the same
 * definitions. Initialization fills the built-in group and the group for the inside of custom
 * blocks, while the library and custom groups are replaced as a whole by their setters. A search
 * first finds a metadata view and then asks it for the full definition, so listing views or names
 * does not load library blocks.
 */
#include "BlockDefinitionManager.h"

#include "engine/core/Guard.h"
#include "foundation/logging/Log.h"
#include "qbe/records/FeatureManager.h"

#include <algorithm>

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.BlockDefinitionManager");

namespace {

// The blocks that can only be used inside a custom block.
BlockDefinitionManager::MetadataViews CompositeBlockSettingDefinitions() {
    BlockDefinitionManager::MetadataViews definitions;
    // Makes 4 x 2 = 8 parameter blocks, ordered by number first: 1 Boolean, 1 Decimal, 2 Boolean
    // and so on. The single lane that is allowed brings the total to 9.
    for (int number = 1; number <= 4; ++number)
        for (auto type : {ParameterValueType::Boolean, ParameterValueType::Decimal})
            definitions.push_back(std::make_shared<ParameterDataBlockDefinition>(number, type));
    for (int number = 1; number <= StripParameterBlockDefinition::NumberOfStripsAllowed; ++number)
        definitions.push_back(std::make_shared<StripParameterBlockDefinition>(number));
    return definitions;
}

// Passes null through, so callers can hand over the result of a search unchecked.
BlockDefinitionManager::DefinitionPointer DefinitionOf(const std::shared_ptr<IBlockDefinitionMetadataView>& view) {
    return view ? view->GetBlockDefinition() : nullptr;
}

} // namespace

Engine::Ref<BlockDefinitionManager> BlockDefinitionManager::Instance;

// If several definitions have the same name, only the first one is kept.
BlockDefinitionManager::DefinitionSet::DefinitionSet(MetadataViews definitions) {
    byName.reserve(definitions.size());
    // The keys are views of the names inside the definitions. They stay valid because the set owns
    // the definitions, even after the set itself is moved. The name of a definition must therefore
    // not change while it is in a set.
    for (auto& definition : definitions)
        if (byName.emplace(definition->TypeName(), definition).second)
            all.push_back(definition);
        else
            log.Warn("Duplicate block name: '", definition->TypeName(), "'");
}

std::shared_ptr<IBlockDefinitionMetadataView>
BlockDefinitionManager::DefinitionSet::Find(std::string_view typeName) const {
    auto found = byName.find(typeName);
    return found == byName.end() ? nullptr : found->second;
}

bool BlockDefinitionManager::DefinitionSet::Remove(std::string_view typeName) {
    // This pointer keeps the definition alive until the function returns. The key in the map is a
    // view of the definition's name, and `typeName` may be one too.
    auto definition = Find(typeName);
    if (!definition)
        return false;
    byName.erase(typeName);
    // Compares pointers, and the remaining definitions keep their order.
    std::erase(all, definition);
    return true;
}

void BlockDefinitionManager::Initialize(const Common::ManagerBundle*) {
    builtin = DefinitionSet(BuiltinBlockDefinitions());
    compositeSetting = DefinitionSet(CompositeBlockSettingDefinitions());
    // Without a feature manager, or in a mode up to `Mode::Daily`, these blocks stay available.
    // The built-in group must be filled before this point, or there would be nothing to remove.
    if (FeatureManager::Instance && FeatureManager::Instance->ActiveMode() > Mode::Daily)
        for (auto unfinished : {"AccelerometerZ", "MicrophonePitch"})
            RemoveBlockDef(unfinished);
    Instance = this;
}

std::optional<Common::ManagerTypes> BlockDefinitionManager::DependencyTypes() const {
    // Initialization reads the active mode from this manager.
    return Common::DependsOn<FeatureManager>();
}

BlockDefinitionManager::MetadataViews BlockDefinitionManager::BlockDefinitionMetadataViews() const {
    MetadataViews all;
    // The groups are joined without comparing names, so a custom block and the built-in block that
    // it overrides both appear.
    for (auto set : {&builtin, &library, &custom, &compositeSetting})
        all.insert(all.end(), set->All().begin(), set->All().end());
    return all;
}

BlockDefinitionManager::DefinitionPointer BlockDefinitionManager::GetBlockDefinition(std::string_view typeName) const {
    std::shared_ptr<IBlockDefinitionMetadataView> found;
    // The leading slash decides where to search: "/a" is only looked up among library blocks, and
    // "a" only in the other groups.
    if (BlockDefinition::TypeNameIsLibraryBlock(typeName))
        found = library.Find(typeName);
    else
        for (auto set : {&custom, &builtin, &compositeSetting})
            if ((found = set->Find(typeName)))
                break;
    if (!found)
        log.Warn("Unknown block: ", typeName);
    return DefinitionOf(found);
}

BlockDefinitionManager::DefinitionPointer
BlockDefinitionManager::GetBuiltinBlockDefinition(std::string_view typeName) const {
    return DefinitionOf(builtin.Find(typeName));
}

BlockDefinitionManager::DefinitionPointer
BlockDefinitionManager::GetCompositeBlockSettingBlockDefinition(std::string_view typeName) const {
    return DefinitionOf(compositeSetting.Find(typeName));
}

BlockDefinitionManager::DefinitionPointer
BlockDefinitionManager::GetLibraryBlockDefinition(std::string_view typeName) const {
    return DefinitionOf(library.Find(typeName));
}

std::shared_ptr<IBlockDefinitionMetadataView>
BlockDefinitionManager::GetLibraryBlockDefinitionMetadataView(std::string_view typeName) const {
    return library.Find(typeName);
}

std::vector<std::string> BlockDefinitionManager::GetLibraryBlockNames() const {
    std::vector<std::string> names;
    for (auto& definition : library.All())
        names.push_back(definition->TypeName());
    return names;
}

std::vector<std::shared_ptr<DataBlockDefinition>> BlockDefinitionManager::DataBlockDefinitions() const {
    std::vector<std::shared_ptr<DataBlockDefinition>> definitions;
    // Casts the views directly, without asking them for a definition.
    for (auto& definition : builtin.All())
        if (auto data = std::dynamic_pointer_cast<DataBlockDefinition>(definition))
            definitions.push_back(std::move(data));
    return definitions;
}

void BlockDefinitionManager::SetLibraryBlockSet(MetadataViews definitions) {
    // The set is replaced before the event is raised, so listeners that query the manager see the
    // new blocks. Nothing is merged: blocks missing from the new list are gone.
    library = DefinitionSet(std::move(definitions));
    Engine::Guard("who shows the blocks", [this] { OnLibraryBlockDefinitionsUpdated(); });
}

void BlockDefinitionManager::SetCustomBlockSet(MetadataViews definitions) {
    custom = DefinitionSet(std::move(definitions));
    Engine::Guard("who shows the blocks", [this] { OnCustomBlockDefinitionsUpdated(); });
}

void BlockDefinitionManager::ClearNonFixedBlocks() {
    // Library blocks stay. To tell the listeners as well, call `SetCustomBlockSet` with an empty
    // list.
    custom = {};
}

void BlockDefinitionManager::RemoveBlockDef(std::string_view typeName) {
    // This lookup also logs the warning for an unknown name.
    if (!GetBlockDefinition(typeName))
        return;
    std::string name(typeName); // a copy, because `typeName` may be part of the removed definition
    for (auto set : {&builtin, &library, &compositeSetting, &custom})
        if (set->Remove(name))
            return;
}

} // namespace Programming
