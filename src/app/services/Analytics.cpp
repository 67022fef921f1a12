/*
 * Turns user actions into lines of the debug log and stores the few facts about earlier runs that
 * these lines need. `TrackAppLaunch` updates the stored launch count and day, then passes three
 * events to `Track`, which drops them if tracking is disabled. `SetHasEverBeenConnected` only
 * stores its flag, and the next call of `TrackAppLaunch` reports it. The two functions for names
 * share `Find`, which looks up a GUID in a fixed table.
 */
#include "Analytics.h"

#include "AppVersion.h"
#include "engine/core/Clock.h"
#include "engine/core/Text.h"
#include "engine/services/Preferences.h"
#include "foundation/logging/LogFactory.h"

#include <span>

namespace Kinetra {

static Logging::ILog& logger = Logging::LogFactory::Create("Kinetra.AnalyticsBridge");

// The launch count, the last day and the connection flag are stored under these keys. After
// renaming one, the app would no longer find the value stored before.
constexpr const char *appLaunches = "TRACKING_APP_LAUNCHES", *everConnected = "TRACKING_HAS_EVER_BEEN_CONNECTED",
                     *lastLaunch = "TRACKING_LAST_APP_LAUNCH_DAY";

void AnalyticsBridge::Track(const TrackingEventArgs& event) const {
    // This comes before the check of the name, so an event without a name throws only while
    // tracking is enabled.
    if (!isTrackingEnabled)
        return;
    if (Engine::Trim(event.Name).empty())
        throw std::invalid_argument("Tracking 'eventName' is either null, empty, or whitespace.");
    // Parameters exist only in `EventTrackingEventArgs`. Any other event is logged as navigation,
    // by its name alone.
    auto custom = dynamic_cast<const EventTrackingEventArgs*>(&event);
    if (!custom)
        return logger.Debug("TrackNavigation: " + event.Name);
    auto text = "TrackEvent: " + event.Name + " ";
    if (!custom->Parameters.empty())
        text += "\nParameters: \n";
    for (auto& [name, value] : custom->Parameters) {
        auto number = std::get_if<int>(&value);
        auto truth = std::get_if<bool>(&value);
        // Both pointers are null if the value has another type. The last branch then expects a
        // text, and `std::get` throws if it is something else.
        text += "Name: " + name + " value: " +
                (number  ? std::to_string(*number)
                 : truth ? *truth ? "True" : "False"
                         : std::get<std::string>(value)) +
                "\n";
    }
    logger.Debug(text);
}

// Returns the number of starts for tracking. Large numbers are grouped: 11 stands for 11 to 100, and 101 for all above.
static int LaunchesBucket(int launches) {
    // For example, 7 stays 7, 50 is clamped to 11, and 0 would become 1.
    return launches > 100 ? 101 : std::clamp(launches, 1, 11);
}

void AnalyticsBridge::TrackAppLaunch() const {
    auto& preferences = Engine::Preferences::Current();
    std::chrono::year_month_day date(std::chrono::floor<std::chrono::days>(Engine::Clock::Current().Local()));
    auto today = std::to_string(unsigned(date.month())) + "/" + std::to_string(unsigned(date.day())) + "/" +
                 std::to_string(int(date.year()));
    int launches = preferences.GetInteger(appLaunches) + 1;
    // Must be read before the next line overwrites the stored day. On the very first start the
    // default of 1970 differs from today, so this start counts as the first of the day.
    bool isFirstOfTheDay = preferences.GetText(lastLaunch, "1/1/1970") != today;
    preferences.SetText(lastLaunch, today);
    preferences.SetInteger(appLaunches, launches);
    // Saves the count before tracking, so that the start stays counted even if
    // `GetBundleIdentifierCode` throws below.
    preferences.Flush();

    Track(EventTrackingEventArgs("build_id", {{"build_id", GetBundleIdentifierCode(AppVersion())}}));
    Track(EventTrackingEventArgs("build_variant", {{"build_variant", std::string("kinetra")}}));
    Track(EventTrackingEventArgs("app_launch", {{"launch_number", LaunchesBucket(launches)},
                                                {"has_ever_been_connected", preferences.GetInteger(everConnected) == 1},
                                                {"first_launch_of_the_day", isFirstOfTheDay}}));
}

void PersistenceTracker::SetHasEverBeenConnected() {
    Engine::Preferences::Current().SetInteger(everConnected, 1);
    Engine::Preferences::Current().Flush();
}

using Names = std::span<const std::pair<std::string_view, std::string_view>>; // pairs of GUID and name

// Compares GUIDs as texts, so the tables must spell them exactly as `ToText` does, including the
// case of the letters. The returned name refers to a string literal and stays valid.
static std::string_view Find(Names names, const Common::Guid& id, const char* failure) {
    auto text = ToText(id);
    for (auto& [known, name] : names)
        if (known == text)
            return name;
    logger.Warn(failure, text);
    return {};
}

std::string_view TrackingNameOf(const Common::Guid& activity) {
    static constexpr std::pair<std::string_view, std::string_view> names[]{
        {"00000000-0000-0000-0000-000000000000", "activity_user_generated"},
        {"73e9efc3-b000-42b1-aace-72149468a3d0", "activity_48385_freightRunner"},
        {"e11d9170-c4c4-4378-82a9-5a3b7d41a8a1", "activity_48386_coachRunner"},
        {"37556a6d-c0d0-404b-ab90-88dd954ecae4", "activity_48273_passenger"},
        {"dcc5f3b0-4d4e-49f2-8404-2942c27aec85", "activity_487230_Drubb"},
        {"12214eb4-4f11-471a-ad1a-6817e98d3719", "activity_48619_battle"},
        {"d19c9786-741c-49f6-8606-a6bd5a75898c", "activity_48162_play"},
        {"f00dbeef-4b1d-0000-ab1e-fee1dead3720", "activity_00000_mudlark"},
        {"4d1ea102-c9d1-433b-82f4-e9c8140f6ec4", "activity_48508_winter"},
        {"6eb7c828-6d1b-4e5a-91e0-45196eb9d0f3", "activity_48162_enjoy"},
        {"13555554-aebe-4870-b559-09310e2d7da7", "activity_48508_summer"},
        {"4c850c00-5a9f-45f9-b158-7a8b9d6aa24e", "activity_487230_k7t4"},
        {"ad20e3eb-73f8-40ed-83de-e08aab876865", "activity_48274_cargo"},
        {"0aeef1f0-77f4-4182-b44f-65940a1a21d0", "activity_48497_gondola"},
        {"99b6c5c1-aa6b-4f01-b7eb-f2d681926f3a", "activity_48051_gloom"},
        {"7c27f4f2-42ff-4bc3-bace-27bd27862b0c", "activity_48619_speed"},
        {"efecf161-d659-4c0f-96e5-902c3ccacd3b", "activity_487230_Skivvet"}};
    return Find(names, activity, "Received unknown activity id for product specific activity: ");
}

// A GUID of zeros is a known entry here and gives "None" without a warning, whereas an unknown
// GUID gives an empty name.
std::string_view TrackingNameOfController(const Common::Guid& controller) {
    static constexpr std::pair<std::string_view, std::string_view> names[]{
        {"00000000-0000-0000-0000-000000000000", "None"},
        {"234cf77d-cc8f-46bf-8f05-1d374906003e", "None"},
        {"4770f413-f076-4808-8cd2-949e99ab92f6", "classic_car"},
        {"e6145b0c-8bad-485b-a061-25ab88a213e3", "race_car"},
        {"cc3656e8-d872-4f7b-997b-2b57ed87d12e", "custom_controller"}};
    return Find(names, controller, "Received unknown controller id for controller: ");
}

} // namespace Kinetra
