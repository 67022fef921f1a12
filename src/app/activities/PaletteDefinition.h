#pragma once

#include "Activity.h"
#include "qbe/bridge/QBEBridge.h"

namespace Kinetra {

enum class PaletteGroup { Flow, Motor, Sensor, SoundLight, Math, Composite, Widgets };

// A type of block that a palette offers. A block is consumable if only a limited number may be on the canvas.
struct PaletteBlock {
    std::string Name;
    ExpertiseLevel Level = ExpertiseLevel::Beginner; // the lowest level that offers it
    PaletteGroup Group = PaletteGroup::Widgets;
    int Count = 0; // only for consumable blocks: how many may be on the canvas
};

// How the palette of an activity differs from the default palette.
struct PaletteDefinition {
    static constexpr std::string_view FileName = "paletteDefinition.json";

    bool OverrideDefaultPaletteEntirely = false; // replaces the default palette, and makes custom blocks read-only
    bool LockCompositeBlocksForEditing = false;
    std::vector<PaletteBlock> ConsumableBlocksToInclude, BlocksToInclude;
    std::vector<std::string> BlocksToExclude; // type names of blocks to remove, whatever their group

    void Members(Common::JsonMembers& json);
};
using PaletteDefinitionPtr = std::shared_ptr<const PaletteDefinition>;

// Loads how the palette of the activity differs from the default palette. If the file is missing or damaged, the
// palette does not differ. A damaged file is logged.
PaletteDefinitionPtr GetPaletteDefinitionFromFile(const Activity& activity);

namespace PaletteDefinitionUtility {

std::vector<std::string> GetDefaultBlockNamesForGroup(PaletteGroup group, ExpertiseLevel level);

// Returns the blocks that the palette offers in a group, except the consumable ones. Custom blocks are only included if
// `programs` is given.
//
// While the user edits a custom block, `openCompositeBlockName` is its name. The result then includes the
// blocks that return its parameters, but not the custom block itself, because it can't contain itself.
std::vector<std::string> GetStandardBlockNamesForGroup(Programming::QBEBridge* programs,
                                                       const PaletteDefinition* definition, PaletteGroup group,
                                                       ExpertiseLevel level,
                                                       const std::optional<std::string>& openCompositeBlockName = {});
std::vector<PaletteBlock> GetConsumableBlocksForGroup(const PaletteDefinition* definition, PaletteGroup group,
                                                      ExpertiseLevel level);

// Returns the groups that contain blocks. Call this with the same `level` each time: the result for the latest
// definition is cached, and another `level` does not update it.
std::vector<PaletteGroup> GetAllGroupsContainingBlocks(const PaletteDefinitionPtr& definition, ExpertiseLevel level);

} // namespace PaletteDefinitionUtility

} // namespace Kinetra
