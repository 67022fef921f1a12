#pragma once

#include "ActivityPersistence.h"

namespace Kinetra {

// How many cells a widget takes; none for an unknown kind.
using SizeOfWidget = std::function<std::optional<Engine::Vector2>(int widgetId)>;

// Brings the user's activities up to date, at every start. Whatever is wrong with one of them is in the log, and the
// others go on. Without sizes, widgets wait for a start that has them.
void UpgradeActivities(const ActivityPersistence& activities, const SizeOfWidget& sizeOfWidget = {});

} // namespace Kinetra
