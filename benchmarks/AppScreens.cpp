// The app's start and its screens in a real window. A frame at the screen's rate has 16 ms: what is counted is what the
// main thread works in the worst one. Needs a screen: `tests/on-screen.sh`.
#include "DeviceWindow.h"
#include "app/pad/seasons/ChristmasSpecial.h"
#include "app/shell/FreeplayBrowser.h"
#include "app/shell/Main.h"
#include "app/shell/settings/LanguageSection.h"
#include "app/shell/settings/LegalPage.h"
#include "app/shell/settings/SettingsScreen.h"
#include "blebridge/BleFactory.h"
#include "blebridge/RadioPlugin.h"
#include "devicesdk/device/VoxaDeviceManager.h"
#include "engine/core/Clock.h"
#include "engine/draw/PictureCodec.h"
#include "engine/services/Preferences.h"
#include "engine/sound/Mixer.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/Pointers.h"
#include "hubsim/SimulatedRadio.h"

#include <QTemporaryDir>
#include <benchmark/benchmark.h>
#include <ctime>

using namespace Engine;
using namespace Kinetra;

namespace {

double Seconds(clockid_t clock) {
    timespec now;
    clock_gettime(clock, &now);
    return double(now.tv_sec) + double(now.tv_nsec) / 1e9;
}

// Since the system began with this process, to a hundredth.
double SecondsSinceStart() {
    std::string fields = ReadFile("/proc/self/stat");
    std::istringstream rest(fields.substr(fields.rfind(')') + 2));
    std::string field;
    for (int number = 3; number <= 22; ++number)
        rest >> field;
    return Seconds(CLOCK_BOOTTIME) - std::stod(field) / double(sysconf(_SC_CLK_TCK));
}

class App {
public:
    App() {
        TheDevice();
        auto path = folder.path().toStdString();
        Storage::SetCurrent({Storage::Current().package, path, path});
        Preferences::SetCurrent(&preferences);
        Ble::BleFactory::SetPlugin(
            Make<Ble::RadioPlugin>(std::make_unique<HubSim::SimulatedRadio>(loop, HubSim::UsualHubs()), loop));
    }
    ~App() {
        world.CloseScenes();
        services.reset();
        Voxa::VoxaDeviceManager::Dispose();
        Ble::BleFactory::SetPlugin(nullptr);
        Preferences::SetCurrent(nullptr);
    }

    void Measure(const std::function<void()>& measure) {
        MeasureInWindow(loop, world, [&] {
            auto& splash = Instantiate(SplashTemplate, world.OpenScene("SplashScreen"));
            services.emplace(Voxa::VoxaDeviceManager::Initialize(), std::vector<Connection::DeviceFirmware>());
            services->settings.SetIsPrivacyPolicyAccepted(true);
            root = world.OpenScene("Main").AddChild("Main").Add<Main>(*services, splash);
            Reach<LobbyPresentation>();
            loop.RunFrame();
            measure();
        });
    }

    // Each with a program and a picture of it.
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

    template <class View>
    View& Reach() {
        while (!root->GetObject().FindInChildren<View>())
            loop.RunFrame();
        return *root->GetObject().FindInChildren<View>();
    }

    // The longest of so many frames, in milliseconds.
    double Longest(int frames, const std::function<void(int frame)>& action) {
        double longest = 0;
        for (int i = 0; i < frames; ++i) {
            double begin = Seconds(CLOCK_THREAD_CPUTIME_ID);
            action(i);
            loop.RunFrame();
            longest = std::max(longest, Seconds(CLOCK_THREAD_CPUTIME_ID) - begin);
        }
        return longest * 1000;
    }

    Ref<Main> root;
    std::optional<Services> services;

private:
    QTemporaryDir folder;
    Preferences preferences;
    DeviceClock clock;
    FrameLoop loop{clock};
    Pointers pointers{loop};
    Keyboard keyboard{loop};
    World world{loop};
};

// From the process's begin on, so only the first one counts.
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
            // As a finger does it: 15 flings, each over 13 cards, and a rest after each.
            double moving = 0, resting = 0;
            for (int fling = 0; fling < 15; ++fling) {
                moving = std::max(moving, app.Longest(25, [&](int frame) {
                    cards.SetHorizontalPosition((float(fling) + float(frame + 1) / 25) / 15);
                }));
                resting = std::max(resting, app.Longest(15, [](int) {}));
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

// A policy of 100 long paragraphs, until it is whole.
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
                longest = std::max(longest, app.Longest(1, [](int) {}));
            state.counters["longest"] = longest;
        }
    });
}
BENCHMARK(LongPolicy)->Iterations(1)->Unit(benchmark::kMillisecond);

// What lights, wire and 300 flakes add to a frame, without their drawing.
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
