#pragma once

#include "app/activities/Activity.h"
#include "app/agents/Events.h"

// Events that tell `Main`, the root of all agents, which screen to open next.
namespace Kinetra {

struct OpenCreationScreenEventArgs : EventArgs {};
struct OpenSettingsScreenEventArgs : EventArgs {};

struct ProductSelectedEventArgs : EventArgs {
    explicit ProductSelectedEventArgs(ActivityGroup group) : Group(std::move(group)) {}
    ActivityGroup Group;
};

namespace ActivityBrowserEvents {
struct ActivitySelected : EventArgs {
    explicit ActivitySelected(Kinetra::Activity activity, std::optional<ActivityGroup> group = {})
        : Activity(std::move(activity)), Group(std::move(group)) {}
    Kinetra::Activity Activity;
    std::optional<ActivityGroup> Group;
};
struct Closed : EventArgs {};
} // namespace ActivityBrowserEvents

} // namespace Kinetra
