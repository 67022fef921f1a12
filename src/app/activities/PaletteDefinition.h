#pragma once

#include "Activity.h"
#include "qbe/bridge/QBEBridge.h"

namespace Kinetra {

enum class PaletteGroup { Flow, Motor, Sensor, SoundLight, Math, Composite, Widgets };

// A block that a palette offers, by the name of its type.
struct PaletteBlock {
    std::string Name;
    ExpertiseLevel Level = ExpertiseLevel::Beginner; // the lowest level that offers it
    PaletteGroup Group = PaletteGroup::Widgets;
    int Count = 0; // only for consumable blocks: how many may be on the canvas
};

// How the palette of one activity differs from that of all others.
struct PaletteDefinition {
    static constexpr std::string_view FileName = "paletteDefinition.json";

    bool OverrideDefaultPaletteEntirely = false; // also makes custom blocks read-only
    bool LockCompositeBlocksForEditing = false;
    std::vector<PaletteBlock> ConsumableBlocksToInclude, BlocksToInclude;
    std::vector<std::string> BlocksToExclude; // from all groups

    void Members(Common::JsonMembers& json);
};
using PaletteDefinitionPtr = std::shared_ptr<const PaletteDefinition>;

// Never returns null. A damaged file is logged and treated like a missing one.
PaletteDefinitionPtr GetPaletteDefinitionFromFile(const Activity& activity);

namespace PaletteDefinitionUtility {

std::vector<std::string> GetDefaultBlockNamesForGroup(PaletteGroup group, ExpertiseLevel level);

// Returns all blocks except the consumable ones. Custom blocks are only included if `programs` is given. While a custom
// block is being edited, `openCompositeBlockName` is its name: it is left out, because it can't contain itself, and its
// parameters are included.
std::vector<std::string> GetStandardBlockNamesForGroup(Programming::QBEBridge* programs,
                                                       const PaletteDefinition* definition, PaletteGroup group,
                                                       ExpertiseLevel level,
                                                       const std::optional<std::string>& openCompositeBlockName = {});
std::vector<PaletteBlock> GetConsumableBlocksForGroup(const PaletteDefinition* definition, PaletteGroup group,
                                                      ExpertiseLevel level);

// Returns the groups that contain blocks. The result is cached for the latest definition, even if `level` changes.
std::vector<PaletteGroup> GetAllGroupsContainingBlocks(const PaletteDefinitionPtr& definition, ExpertiseLevel level);

} // namespace PaletteDefinitionUtility

} // namespace Kinetra
