#pragma once

#include "ActivityPersistence.h"

namespace Kinetra {

// Returns the size of a widget in cells, or nullopt for an unknown kind.
using SizeOfWidget = std::function<std::optional<Engine::Vector2>(int widgetId)>;

// Upgrades the user's activities at every start. If an activity cannot be upgraded, the others are still upgraded.
// Without `sizeOfWidget`, positions of widgets are upgraded by a later start.
void UpgradeActivities(const ActivityPersistence& activities, const SizeOfWidget& sizeOfWidget = {});
// Upgrades the positions of an activity's widgets if `UpgradeActivities` could not, for example because the disk was
// full. Throws if it fails again. Must be called before the control pad opens, because a later upgrade would discard or
// move what the user has changed by then.
void UpgradeWidgetPositions(Activity activity, const SizeOfWidget& sizeOfWidget);

} // namespace Kinetra
