/*
 * Tests ages in words, date windows, store version numbers and the counting of app starts. The
 * clock and the preferences are reached through process-wide current objects, so a test installs
 * its own before it calls the code and takes them away at the end.
 */
#include "app/services/Dates.h"
#include "app/services/Analytics.h"
#include "app/services/AppVersion.h"
#include "engine/services/Preferences.h"

#include <gtest/gtest.h>

using namespace Kinetra;
using namespace std::chrono;

namespace {

// In UTC, it is noon on 1 March. Locally, it is already 2 March, so tests notice if the code uses the wrong time.
struct MarchClock : Engine::Clock {
    nanoseconds Steady() const override { return {}; }
    Engine::UtcTime Utc() const override { return sys_days(2024y / March / 1) + 12h; }
    Engine::LocalTime Local() const override { return local_days(2024y / March / 2); }

    // Installs itself as the current clock for as long as it lives, so a test needs it as a local
    // variable declared before the calls.
    MarchClock() { SetCurrent(this); }
    ~MarchClock() override { SetCurrent(nullptr); }
};

struct Keys : Common::ILocalizedTextProvider {
    // Echoes the key with a placeholder, so the expected texts show both which key was chosen and
    // which number was filled in.
    std::optional<std::string> FindText(std::string_view key) const override { return std::string(key) + " {0}"; }
};

TEST(Dates, AgesHaveTheirUnit) {
    MarchClock clock;
    // The first time lies 30 minutes ahead of noon and still gives 1 minute. Units are cut, not
    // rounded: 90 minutes are 1 hour, 59 days are 1 month and 400 days are 1 year.
    for (auto [time, text] : {std::pair("2024-03-01T12:30:00", "kinetra/MinutesAgo 1"),
                              {"2024-03-01T11:01:00", "kinetra/MinutesAgoPlural 59"},
                              {"2024-03-01T10:30:00", "kinetra/HoursAgo 1"},
                              {"2024-02-28T12:00:00", "kinetra/DaysAgoPlural 2"},
                              {"2024-01-02T12:00:00", "kinetra/MonthsAgo 1"},
                              {"2023-01-26T12:00:00", "kinetra/YearsAgo 1"},
                              {"yesterday", ""}})
        EXPECT_EQ(TimePassedText(time, Keys()), text) << time;
}

TEST(Dates, AWindowMayLieOverTheNewYear) {
    auto isIn = [](month_day day, month_day start, month_day end) {
        return IsDateTimeBetweenDates(local_days(2023y / day.month() / day.day()), start, end);
    };
    EXPECT_TRUE(isIn(December / 31, December / 1, January / 6));
    EXPECT_TRUE(isIn(January / 3, December / 1, January / 6));
    EXPECT_FALSE(isIn(January / 10, December / 1, January / 6));
    EXPECT_TRUE(isIn(March / 1, March / 1, March / 1));
    // The window may start on 29 February although the tested year 2023 has no such day.
    EXPECT_FALSE(isIn(March / 2, February / 29, March / 1));
}

TEST(AppVersion, IsOneNumberForStores) {
    EXPECT_EQ(GetBundleIdentifierCode({3, 4, 1, 2}), 3412);
    // Each part has one decimal digit, and larger parts carry over: 2 * 1000 + 10 * 100 + 3 * 10 =
    // 3030.
    EXPECT_EQ(GetBundleIdentifierCode({2, 10, 3}), 3030);
    EXPECT_THROW(GetBundleIdentifierCode({2'100'001, 0}), std::out_of_range);
}

TEST(Analytics, CountsStartsAlsoWhenNobodyListens) {
    MarchClock clock;
    Engine::Preferences preferences;
    Engine::Preferences::SetCurrent(&preferences);
    AnalyticsBridge(false).TrackAppLaunch();
    AnalyticsBridge(true).TrackAppLaunch();
    EXPECT_EQ(preferences.GetInteger("TRACKING_APP_LAUNCHES"), 2);
    EXPECT_NO_THROW(AnalyticsBridge(false).Track(TrackingEventArgs("")));
    EXPECT_THROW(AnalyticsBridge(true).Track(TrackingEventArgs(" ")), std::invalid_argument);
    EXPECT_EQ(TrackingNameOf({}), "activity_user_generated");
    EXPECT_EQ(TrackingNameOf(Common::Guid::New()), "");
    Engine::Preferences::SetCurrent(nullptr);
}

} // namespace
