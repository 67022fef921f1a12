// Measures the whole app in a real window, with an activity of 100 blocks and 20 widgets: how long it takes to open,
// the longest frame after that, and how long the app needs when the system pauses it. On a machine without a screen,
// start it with `tests/on-screen.sh`.
#include "app/activity/ActivityScreen.h"

#include "AppWindow.h"
#include "app/grid/WidgetId.h"

#include <benchmark/benchmark.h>

using namespace Engine;
using namespace Kinetra;
using namespace Programming;
using EntryCanvas = ActivityMetaData::Canvas;

namespace {

double Milliseconds(const std::function<void()>& action) {
    double began = ::Milliseconds(CLOCK_MONOTONIC);
    action();
    return ::Milliseconds(CLOCK_MONOTONIC) - began;
}

struct App : AppWindow {
    double Rest() { return Longest(40); }
    Activity MakeActivity(EntryCanvas entry) const {
        auto& activities = services->activities;
        auto activity = activities.DuplicateActivity(activities.GetCustomController(), "Large",
                                                     [entry](auto& metaData) { metaData.EntryCanvas = entry; });
        auto project = activity.GetInternalQbeProjectHandle();
        project.program->mainCanvas = {};
        for (int strip = 0; strip < 5; ++strip) {
            PSequence sequence{{PInstruction("Start")}};
            for (int i = 1; i < 20; ++i)
                sequence.instructions.push_back(i % 2 ? PInstruction("TachoMotorSpeed", {0, 75})
                                                      : PInstruction("WaitForTime", {0.5}));
            project.program->mainCanvas.positionedSequences.push_back({sequence, {-20, 3.0f * float(2 - strip)}});
        }
        PersistenceManager::SaveProjectToDisk(project);
        std::vector<WidgetItem> widgets;
        for (int i = 0; i < 20; ++i) {
            WidgetItem item;
            item.ChannelId = i;
            item.WidgetId = i % 2 ? WidgetId::Button : WidgetId::WideButton;
            item.Position = {float(i % 5 * 4 - 9), float(i / 5 * 4 - 7)};
            item.Origin = {0.5f, 0.5f};
            widgets.push_back(item);
        }
        WidgetMapWriter::Write(widgets, *activity.GetActivityDirectory());
        return activity;
    }
    ActivityPresentation* View() const { return root->GetObject().FindInChildren<ActivityPresentation>(); }
    // Opens the activity, and runs frames until the user can touch the program or the control pad.
    void Open(const Activity& activity) {
        root->Notify(EventPtr(std::make_shared<ActivityBrowserEvents::ActivitySelected>(activity)));
        do
            loop.RunFrame();
        while (!pointers.IsOn() || !View());
    }
    void Leave() {
        View()->backButton->Submit();
        Reach<LobbyPresentation>();
        Rest();
    }
    // Closes the lobby, as happens when the user picks an activity there.
    void CloseLobby() {
        if (auto lobby = root->GetObject().FindInChildren<LobbyControl>())
            lobby->Dispose();
    }
};

void OpenActivity(benchmark::State& state) {
    App app;
    app.Measure([&] {
        auto activity = app.MakeActivity(EntryCanvas(state.range(0)));
        double longest = 0, toOther = 0;
        for (auto _ : state) {
            app.CloseLobby();
            state.SetIterationTime(Milliseconds([&] { app.Open(activity); }) / 1000);
            longest = std::max(longest, app.Rest());
            for (int i = 0; i < 2; ++i) {
                auto& view = *app.View();
                auto& other = view.playCanvasButton->IsRunning() ? view.playCanvasButton : view.codeCanvasButton;
                double before = ::Milliseconds(CLOCK_THREAD_CPUTIME_ID);
                other->Submit();
                toOther = std::max({toOther, ::Milliseconds(CLOCK_THREAD_CPUTIME_ID) - before, app.Rest()});
            }
            app.Leave();
        }
        state.counters["longest frame"] = longest;
        state.counters["to the other canvas"] = toOther;
    });
}
BENCHMARK(OpenActivity)->Arg(0)->Arg(1)->Iterations(5)->UseManualTime()->Unit(benchmark::kMillisecond);

// Measures how long the app needs when the system pauses it. After that, the program must have stopped and everything
// must be saved, because the system may end the app.
void Pause(benchmark::State& state) {
    App app;
    app.Measure([&] {
        app.CloseLobby();
        app.Open(app.MakeActivity(EntryCanvas(state.range(0))));
        for (auto _ : state) {
            if (state.range(0) == 0)
                app.View()->startButton->Submit();
            app.Rest();
            state.SetIterationTime(Milliseconds([&] { app.world.NotifyPause(true); }) / 1000);
            if (auto run = ExecutionEngine::Instance->CurrentExecution(); run && run->IsExecuting())
                state.SkipWithError("The program still runs");
            app.world.NotifyPause(false);
        }
    });
}
BENCHMARK(Pause)->Arg(0)->Arg(1)->Iterations(5)->UseManualTime()->Unit(benchmark::kMillisecond);

} // namespace
