// Measures a frame of each ready-made activity while it is played with a hub: its program, channels and widgets, but no
// rendering.
#include "app/activities/ActivityPersistence.h"
#include "app/activity/ActivityScreen.h"
#include "app/agents/Root.h"
#include "app/dialogs/NotificationViews.h"
#include "app/hubs/ConnectionCenterButton.h"
#include "tests/qbe/bridge/BridgeTest.h"

#include <benchmark/benchmark.h>

using namespace Kinetra;

namespace {

// Passes events on to `Root`, except requests for the connection center button, touch input and
// tracking events, which are dropped here.
struct PlainRoot final : Root {
    void Notify(const EventPtr& event) override {
        if (auto request = As<CreateControlEventArgs>(event); request && request->Is<ConnectionCenterButtonControl>())
            return;
        if (!As<TouchInputEvents::TouchInputEvent>(event) && !As<TrackingEventArgs>(event))
            Root::Notify(event);
    }
};

// Uses the test fixture without a test runner: the constructor prepares the screen and connects a
// hub, and the destructor does the clean-up that a runner would otherwise start.
struct Playing final : Programming::BridgeTest {
    PlainRoot& root = NewObject("Root").Add<PlainRoot>();
    // Needs `root`, so it must stay declared after it.
    Common::NotificationPresenter notifications{std::make_shared<KinetraNotificationViewFactory>(root.wayBack)};
    SettingsProvider settings;

    Playing() : BridgeTest({Voxa::DeviceType::Hub64}) {
        AddActivityScreen(root.agents, *bridge, settings, notifications);
        RefreshPredefinedActivities();
        ConnectHub();
    }
    ~Playing() override { TearDown(); }
    // Googletest declares this as pure virtual, so it must exist for the type to be created.
    // `Measure` does the work instead.
    void TestBody() override {}

    void Measure(benchmark::State& state) {
        auto activities = ActivityPersistence().GetActivities();
        // Leaves out the control pad to which users add widgets themselves, because it has no program.
        std::erase_if(activities, [](auto& each) { return each.GetID() == CustomControllerGuid; });
        // An index past the end is reported as an error before anything is opened. The erased
        // control pad doesn't count, so 18 remaining activities allow 0 to 17.
        if (std::size_t(state.range(0)) >= activities.size())
            return state.SkipWithError("There is no such activity");
        auto activity = std::make_shared<Activity>(activities[std::size_t(state.range(0))]);
        state.SetLabel(activity->GetName());
        root.Open<ActivityControl>({activity, {}});
        // Lets the activity open and its program start before the timing begins.
        Frames(120);
        for (auto _ : state)
            Frame();
        // Errors and a stopped program are checked after the loop, because a frame in which
        // nothing runs would give a misleadingly short time.
        if (!errors.empty())
            state.SkipWithError(errors.front().c_str());
        if (!Programming::ExecutionEngine::Instance->CurrentExecution()->IsExecuting())
            state.SkipWithError("It does not play");
    }
};

void Play(benchmark::State& state) {
    Playing().Measure(state);
}
// The range is fixed, so it has to grow along with the number of activities; otherwise the ones
// past index 17 are not measured.
BENCHMARK(Play)->DenseRange(0, 17)->Unit(benchmark::kMicrosecond);

} // namespace
