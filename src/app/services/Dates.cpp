/*
 * Turns a timestamp into a localized text about its age, and checks whether a day falls into a
 * yearly period.
 */
#include "Dates.h"

namespace Kinetra {

using namespace std::chrono;

static std::optional<sys_seconds> ReadTime(const std::string& text) {
    int years, hour, minute, second;
    unsigned months, days_;
    // All six fields must be read. Text after the seconds, such as a fraction or a "Z", is
    // ignored.
    if (std::sscanf(text.c_str(), "%d-%u-%uT%d:%d:%d", &years, &months, &days_, &hour, &minute, &second) != 6)
        return std::nullopt;
    year_month_day date{year(years), month(months), day(days_)};
    // Rejects dates that don't exist, such as February 30.
    if (!date.ok())
        return std::nullopt;
    return sys_days(date) + hours(hour) + minutes(minute) + seconds(second);
}

std::string TimePassedText(const std::string& timestamp, const Common::ILocalizedTextProvider& texts) {
    auto then = ReadTime(timestamp);
    if (!then)
        return {};
    auto passed = floor<seconds>(Engine::Clock::Current().Utc()) - *then;
    auto wholeDays = duration_cast<days>(passed).count();
    // Amounts are rounded down: 45 days give 1 month. Below an hour, the least amount is 1 minute,
    // even for a time in the future. Years begin at 360 days, so the months end at 11.
    auto [amount, unit] = passed < hours(1) ? std::pair(std::max(duration_cast<minutes>(passed).count(), 1l), "Minutes")
                          : wholeDays < 1   ? std::pair(duration_cast<hours>(passed).count(), "Hours")
                          : wholeDays < 30  ? std::pair(long(wholeDays), "Days")
                          : wholeDays < 360 ? std::pair(long(wholeDays / 30), "Months")
                                            : std::pair(long(wholeDays / 360), "Years");
    auto text = texts.GetText("kinetra/" + std::string(unit) + (amount == 1 ? "Ago" : "AgoPlural"));
    if (auto place = text.find("{0}"); place != text.npos)
        text.replace(place, 3, std::to_string(amount));
    return text;
}

bool IsDateTimeBetweenDates(Engine::LocalTime date, month_day start, month_day end) {
    year_month_day today(floor<days>(date));
    month_day day(today.month(), today.day());
    // If the start is later in the year than the end, the period wraps: from December 20 to
    // January 5, January 2 passes because it is before the end.
    return start <= end ? start <= day && day <= end : day >= start || day <= end;
}

} // namespace Kinetra
