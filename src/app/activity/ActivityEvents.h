#pragma once

#include "app/activities/Activity.h"
#include "app/agents/Events.h"

// What the tools over the canvas tell each other.
namespace Kinetra {

// What these tools are made for.
struct CodeToolsOptions {
    std::shared_ptr<Activity> OpenActivity;
    bool CanChooseLevel = false; // how much the palette offers
};

// The palette offers something else.
struct PaletteConditionsChangedEventArgs : EventArgs {};

// A user-made block was tapped in the palette, or opened from its preview.
struct CompositeBlockClickedEventArgs : EventArgs {};
struct CompositeBlockEnteredEventArgs : EventArgs {};

struct BlockHelpRequestedEventArgs : EventArgs {
    explicit BlockHelpRequestedEventArgs(std::string name) : blockName(std::move(name)) {}
    std::string blockName;
};

} // namespace Kinetra
