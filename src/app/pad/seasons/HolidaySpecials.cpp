#include "HolidaySpecials.h"

#include "ChristmasSpecial.h"
#include "NewYearSpecial.h"
#include "app/activities/DevelopmentSettings.h"

namespace Kinetra {

using namespace Engine;
using namespace std::chrono;

namespace {

template <class TSpecial>
HolidaySpecial& Make(Object& parent) {
    return Instantiate(TSpecial::Template, parent);
}

struct Holiday {
    month_day first, last;
    bool onSplashScreen, inCustomController;
    const char* icon;
    HolidaySpecial& (*make)(Object& parent);
    bool (*isForced)() = [] { return false; };
};
// On the splash screen the music would hold up every start.
const Holiday holidays[]{
    {December / 1, December / 26, false, true, "ui/icons/season.svg", Make<ChristmasSpecial>,
     [] { return DevelopmentSettingsProvider::GetSettings().ChristmasEnabled; }},
    {December / 31, January / 1, true, true, "ui/icons/fireworks.svg", Make<NewYearSpecial>},
};

bool IsWithin(month_day day, month_day first, month_day last) {
    return first <= last ? first <= day && day <= last : first <= day || day <= last;
}

} // namespace

HolidaySpecial* MakeHolidaySpecial(HolidayPlace place, Object& parent, LocalTime day) {
    year_month_day date(floor<days>(day));
    for (auto& holiday : holidays)
        if ((place == HolidayPlace::SplashScreen ? holiday.onSplashScreen : holiday.inCustomController) &&
            (IsWithin(date.month() / date.day(), holiday.first, holiday.last) || holiday.isForced())) {
            auto& special = holiday.make(parent);
            special.icon = holiday.icon;
            return &special;
        }
    return nullptr;
}

} // namespace Kinetra
