#pragma once

#include "Activity.h"
#include "qbe/bridge/QBEBridge.h"

namespace Kinetra {

enum class PaletteGroup { Flow, Motor, Sensor, SoundLight, Math, Composite, Widgets };

// A block that a palette offers, by the name of its type.
struct PaletteBlock {
    std::string Name;
    ExpertiseLevel Level = ExpertiseLevel::Beginner; // and all above
    PaletteGroup Group = PaletteGroup::Widgets;
    int Count = 0; // of consumable ones: how many may lie on the canvas
};

// How the palette of one activity differs from that of all others.
struct PaletteDefinition {
    static constexpr std::string_view FileName = "paletteDefinition.json";

    bool OverrideDefaultPaletteEntirely = false; // and user-made blocks can't be edited
    bool LockCompositeBlocksForEditing = false;
    std::vector<PaletteBlock> ConsumableBlocksToInclude, BlocksToInclude;
    std::vector<std::string> BlocksToExclude; // from whatever group

    void Members(Common::JsonMembers& json);
};
using PaletteDefinitionPtr = std::shared_ptr<const PaletteDefinition>;

// Never none. A damaged file is reported, and counts as a missing one.
PaletteDefinitionPtr GetPaletteDefinitionFromFile(const Activity& activity);

namespace PaletteDefinitionUtility {

std::vector<std::string> GetDefaultBlockNamesForGroup(PaletteGroup group, ExpertiseLevel level);

// All blocks but the consumable ones. Without the block programs none that users made. `openCompositeBlockName` is the
// user-made block that is being edited: it can't be put into itself, and its parameters are offered.
std::vector<std::string> GetStandardBlockNamesForGroup(Programming::QBEBridge* programs,
                                                       const PaletteDefinition* definition, PaletteGroup group,
                                                       ExpertiseLevel level,
                                                       const std::optional<std::string>& openCompositeBlockName = {});
std::vector<PaletteBlock> GetConsumableBlocksForGroup(const PaletteDefinition* definition, PaletteGroup group,
                                                      ExpertiseLevel level);

// The groups that have a block. For one definition the first answer is kept, whatever the level is later.
std::vector<PaletteGroup> GetAllGroupsContainingBlocks(const PaletteDefinitionPtr& definition, ExpertiseLevel level);

} // namespace PaletteDefinitionUtility

} // namespace Kinetra
