#pragma once

#include "app/activities/Activity.h"
#include "app/agents/Events.h"

// Events and options that the tools above the code canvas share.
namespace Kinetra {

struct CodeToolsOptions {
    std::shared_ptr<Activity> OpenActivity;
    bool CanChooseLevel = false; // whether the user can choose how many blocks the palette offers
};

// The palette has to be updated, because the level has changed.
struct PaletteConditionsChangedEventArgs : EventArgs {};

// The user has tapped a custom block in the palette, or opens one from its preview.
struct CompositeBlockClickedEventArgs : EventArgs {};
struct CompositeBlockEnteredEventArgs : EventArgs {};

struct BlockHelpRequestedEventArgs : EventArgs {
    explicit BlockHelpRequestedEventArgs(std::string name) : blockName(std::move(name)) {}
    std::string blockName;
};

} // namespace Kinetra
