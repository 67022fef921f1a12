// Measures how long the app takes to start, and the longest frames of its screens, in a real window. The time of a
// frame is the CPU time of the main thread. To keep up with the screen, a frame may take up to 16 ms. On a machine
// without a screen, start it with `tests/on-screen.sh`.
#include "AppWindow.h"
#include "app/pad/seasons/ChristmasSpecial.h"
#include "app/shell/FreeplayBrowser.h"
#include "app/shell/settings/LanguageSection.h"
#include "app/shell/settings/LegalPage.h"
#include "app/shell/settings/SettingsScreen.h"
#include "engine/draw/PictureCodec.h"
#include "engine/sound/Mixer.h"

#include <benchmark/benchmark.h>

using namespace Engine;
using namespace Kinetra;

namespace {

// Returns the time since the system started this process, with a resolution of 10 ms.
double SecondsSinceStart() {
    std::string fields = ReadFile("/proc/self/stat");
    std::istringstream rest(fields.substr(fields.rfind(')') + 2));
    std::string field;
    for (int number = 3; number <= 22; ++number)
        rest >> field;
    return Milliseconds(CLOCK_BOOTTIME) / 1000 - std::stod(field) / double(sysconf(_SC_CLK_TCK));
}

struct App : AppWindow {
    // Adds activities that each have a program and a thumbnail.
    void AddActivities(int count) {
        auto& activities = services->activities;
        Picture picture{1124, 540, std::vector<Color32>(1124 * 540)};
        for (std::size_t i = 0; i < picture.pixels.size(); ++i)
            picture.pixels[i] = {std::uint8_t(i), std::uint8_t(i / 1124), 120};
        auto thumbnail = IPictureCodec::Current().EncodePng(picture);
        for (int i = 0; i < count; ++i) {
            auto made = activities.DuplicateActivity(activities.GetCustomController(), "Rover " + std::to_string(i));
            ReplaceFile(made.GetActivityDirectory()->Path() / "thumbnail.png", thumbnail);
        }
    }
};

// Measures the time from the start of the process until the lobby is visible. This benchmark must run first,
// because the time of earlier benchmarks would be counted too.
void StartToLobby(benchmark::State& state) {
    for (auto _ : state) {
        App app;
        app.Measure([&] { state.SetIterationTime(SecondsSinceStart()); });
    }
}
BENCHMARK(StartToLobby)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

void OwnActivities(benchmark::State& state) {
    App app;
    app.Measure([&] {
        app.AddActivities(200);
        for (auto _ : state) {
            auto& lobby = app.Reach<LobbyPresentation>();
            state.counters["longest to open"] =
                app.Longest(120, [&](int frame) { frame == 0 ? lobby.freeplayLobbyButton->Submit() : void(); });
            auto& cards = *app.Reach<FreeplayBrowserPresentation>().scrollView;
            // Scrolls like a finger: 15 flings over 13 cards each, with a rest after each fling.
            double moving = 0, resting = 0;
            for (int fling = 0; fling < 15; ++fling) {
                moving = std::max(moving, app.Longest(25, [&](int frame) {
                    cards.SetHorizontalPosition((float(fling) + float(frame + 1) / 25) / 15);
                }));
                resting = std::max(resting, app.Longest(15));
            }
            state.counters["longest to scroll"] = moving;
            state.counters["longest at rest"] = resting;
        }
    });
}
BENCHMARK(OwnActivities)->Iterations(1)->Unit(benchmark::kMillisecond);

void OpenSettings(benchmark::State& state) {
    App app;
    app.Measure([&] {
        for (auto _ : state) {
            state.counters["screen"] = app.Longest(
                40, [&](int frame) { frame == 0 ? app.Reach<LobbyPresentation>().infoButton->Submit() : void(); });
            auto& screen = app.Reach<SettingsPresentation>();
            for (auto [name, section] : {std::pair("preferences", 1), {"about", 2}, {"language", 0}})
                state.counters[name] =
                    app.Longest(40, [&](int frame) { frame == 0 ? screen.SetSelection(section) : void(); });
            state.counters["new language"] =
                app.Longest(40, [&](int frame) { frame == 0 ? app.services->texts.SetLanguage("de-DE") : void(); });
        }
    });
}
BENCHMARK(OpenSettings)->Iterations(1)->Unit(benchmark::kMillisecond);

// Measures how long the app takes to show a policy with 100 long paragraphs.
void LongPolicy(benchmark::State& state) {
    App app;
    app.Measure([&] {
        LegalContent policy{"Policy", {}, {}};
        for (int i = 0; i < 100; ++i) {
            std::string text = "<b>Paragraph " + std::to_string(i) + "</b>\n";
            for (int word = 0; word < 120; ++word)
                text += "word" + std::to_string(i * word) + " ";
            policy.PolicyBody.push_back(text);
        }
        auto& page = Instantiate(LegalTemplate, app.root->GetObject());
        for (auto _ : state) {
            page.UpdateContent(policy);
            double longest = 0;
            while (page.paragraphs->ChildCount() < 100)
                longest = std::max(longest, app.Longest(1));
            state.counters["longest"] = longest;
        }
    });
}
BENCHMARK(LongPolicy)->Iterations(1)->Unit(benchmark::kMillisecond);

// Measures what the Christmas lights, their wire and 300 snowflakes add to a frame, without rendering.
void Christmas(benchmark::State& state) {
    TheDevice();
    Mixer mixer;
    ManualClock clock;
    FrameLoop loop(clock);
    World world(loop);
    auto& canvas = world.Scene().AddChild("Canvas");
    canvas.Add<Canvas>();
    auto& special = Instantiate(ChristmasSpecial::Template, canvas);
    special.StartAnimation(nullptr);
    while (special.sparks->Count() < 290) {
        clock.Advance(1 / 60.0);
        loop.RunFrame();
    }
    for (auto _ : state) {
        clock.Advance(1 / 60.0);
        loop.RunFrame();
    }
    state.counters["flakes"] = double(special.sparks->Count());
}
BENCHMARK(Christmas)->Unit(benchmark::kMillisecond);

} // namespace
