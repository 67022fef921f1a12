#pragma once

#include "engine/core/Clock.h"
#include "foundation/util/LocalizedTexts.h"

namespace Kinetra {

// Returns how long ago a UTC time such as 2024-05-01T13:45:07 was, for example "5 minutes ago". Returns an empty text
// if the time is invalid.
std::string TimePassedText(const std::string& timestamp, const Common::ILocalizedTextProvider& texts);

// Whether the date is between two days of the year, both included. The period may extend over the new year.
bool IsDateTimeBetweenDates(Engine::LocalTime date, std::chrono::month_day start, std::chrono::month_day end);

} // namespace Kinetra
