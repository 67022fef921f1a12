/*
 * Chooses the decoration for a place and a day from a table and creates it under the given parent.
 * Each row holds its dates, places, icons and a function that builds the component, so the search
 * itself knows no concrete decoration.
 */
#include "HolidaySpecials.h"

#include "ChristmasSpecial.h"
#include "NewYearSpecial.h"
#include "app/activities/DevelopmentSettings.h"
#include "app/services/Dates.h"

namespace Kinetra {

using namespace Engine;
using namespace std::chrono;

namespace {

// Returns the base class, so that the table can hold plain function pointers for different types.
template <class TSpecial>
HolidaySpecial& Make(Object& parent) {
    return Instantiate(TSpecial::Template, parent);
}

struct Holiday {
    month_day first, last;
    bool onSplashScreen, inCustomController;
    const char *icon, *activeIcon;
    HolidaySpecial& (*make)(Object& parent);
    bool (*isForced)() = [] { return false; };
};
// Christmas is not shown on the splash screen, because the app would start later: it would have to wait until the music
// has faded in.
const Holiday holidays[]{
    {December / 1, December / 26, false, true, "ui/icons/season.svg", "ui/icons/season-on.svg", Make<ChristmasSpecial>,
     [] { return DevelopmentSettingsProvider::GetSettings().ChristmasEnabled; }},
    {December / 31, January / 1, true, true, "ui/icons/fireworks.svg", "ui/icons/fireworks-on.svg",
     Make<NewYearSpecial>},
};

} // namespace

// The first matching row wins. If Christmas is forced on December 31, the custom controller
// therefore gets Christmas, while the splash screen still gets the fireworks.
HolidaySpecial* MakeHolidaySpecial(HolidayPlace place, Object& parent, LocalTime day) {
    for (auto& holiday : holidays)
        if ((place == HolidayPlace::SplashScreen ? holiday.onSplashScreen : holiday.inCustomController) &&
            (IsDateTimeBetweenDates(day, holiday.first, holiday.last) || holiday.isForced())) {
            auto& special = holiday.make(parent);
            special.icon = holiday.icon;
            special.activeIcon = holiday.activeIcon;
            return &special;
        }
    return nullptr;
}

} // namespace Kinetra
