#pragma once

#include "engine/core/Clock.h"
#include "foundation/util/LocalizedTexts.h"

namespace Kinetra {

// How long ago a time such as 2024-05-01T13:45:07 was, in UTC: "5 minutes ago". Empty for what is no time.
std::string TimePassedText(const std::string& timestamp, const Common::ILocalizedTextProvider& texts);

// Whether the day lies in a part of every year, both ends included, also one over the new year.
bool IsDateTimeBetweenDates(Engine::LocalTime date, std::chrono::month_day start, std::chrono::month_day end);

} // namespace Kinetra
