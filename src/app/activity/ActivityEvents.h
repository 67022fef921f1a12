#pragma once

#include "app/activities/Activity.h"
#include "app/agents/Events.h"

// Events and options that the tools in front of the code canvas share, such as the palette and the utility bar.
namespace Kinetra {

struct CodeToolsOptions {
    std::shared_ptr<Activity> OpenActivity;
    bool CanChooseLevel = false; // whether the user can choose how many blocks the palette offers
};

// Asks the palette to show the blocks of the new expertise level.
struct PaletteConditionsChangedEventArgs : EventArgs {};

struct CompositeBlockClickedEventArgs : EventArgs {}; // the user has tapped a custom block in the palette
struct CompositeBlockEnteredEventArgs : EventArgs {}; // the user opens a custom block from its preview

struct BlockHelpRequestedEventArgs : EventArgs {
    explicit BlockHelpRequestedEventArgs(std::string name) : blockName(std::move(name)) {}
    std::string blockName;
};

} // namespace Kinetra
