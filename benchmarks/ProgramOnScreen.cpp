// A large program in a real window, up to the shown picture: how long one waits for it, and for each step of panning
// and zooming. "Time" is what passes, "CPU" what the main thread works. Needs a screen: `tests/on-screen.sh`.
#include "DeviceWindow.h"
#include "app/agents/Root.h"
#include "app/blocks/DefaultBlockSkinFactory.h"
#include "app/blocks/KinetraBlockOverlayHandler.h"
#include "app/blocks/pickers/AdornerControl.h"
#include "blebridge/BleFactory.h"
#include "blebridge/RadioPlugin.h"
#include "devicesdk/device/DeviceAddressLookup.h"
#include "devicesdk/device/VoxaDeviceManager.h"
#include "engine/core/Clock.h"
#include "engine/core/Guard.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/Pointers.h"
#include "hubsim/SimulatedRadio.h"
#include "qbe/bridge/QBEBridge.h"
#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/views/BlockViewFactory.h"
#include "qbe/views/inputs/LiteralInput.h"

#include <QTemporaryDir>
#include <benchmark/benchmark.h>

#include <thread>

using namespace Engine;
using namespace Programming;

namespace {

// Strips of 20 blocks around the camera.
PCanvas MakeProgram(std::int64_t count) {
    PInstruction blocks[]{
        PInstruction("TachoMotorSpeed", {0, 75}),
        PInstruction("WaitForTime", {0.5}),
        PInstruction("CountLoop", {4}),
        PInstruction("TachoMotorSpeedDegrees", {0, 75, 90}),
    };
    blocks[2].innerSequences.emplace(1);
    PCanvas program;
    for (std::int64_t strip = 0; strip < count / 20; ++strip) {
        PSequence sequence{{PInstruction("Start")}};
        for (int i = 1; i < 20; ++i)
            sequence.instructions.push_back(blocks[(i + strip) % 4]);
        program.positionedSequences.push_back({sequence, {-20, 3 * static_cast<float>(count / 40 - strip)}});
    }
    return program;
}

// The block programs as the app has them, in an open window.
struct OpenWindow {
    QTemporaryDir folder;
    DeviceClock clock;
    FrameLoop loop{clock};
    Pointers pointers{loop};
    Keyboard keyboard{loop};
    World world{loop};
    std::optional<Voxa::DeviceAddressLookup> addresses;
    std::optional<Kinetra::DefaultBlockSkinFactory> skins;
    std::shared_ptr<Kinetra::KinetraParameterLookProvider> looks =
        std::make_shared<Kinetra::KinetraParameterLookProvider>();
    std::optional<Kinetra::KinetraBlockOverlayHandler> overlays{looks};
    double secondsToReady = 0;

    OpenWindow() {
        TheDevice();
        Storage::SetCurrent({Storage::Current().package, folder.path().toStdString(), folder.path().toStdString()});
        skins.emplace();
        Ble::BleFactory::SetPlugin(Make<Ble::RadioPlugin>(
            std::make_unique<HubSim::SimulatedRadio>(loop, std::vector<std::shared_ptr<HubSim::SimulatedHub>>()),
            loop));
        addresses.emplace(Voxa::VoxaDeviceManager::Initialize(), 4);
    }
    ~OpenWindow() {
        world.CloseScenes();
        Voxa::VoxaDeviceManager::Dispose();
        Ble::BleFactory::SetPlugin(nullptr);
    }

    void Measure(const std::function<void(QBEBridge& programs)>& measure) {
        MeasureInWindow(loop, world, [&] {
            auto begin = clock.UnscaledTime();
            bool isReady = false;
            CreateQBE({std::make_shared<DefaultPersistence>(), std::make_shared<const Common::PlatformSettings>(),
                       &*addresses, &*skins},
                      [&](QBEBridge&) { isReady = true; }, {});
            while (!isReady)
                loop.RunFrame();
            loop.RunFrame();
            secondsToReady = clock.UnscaledTime() - begin;
            measure(*QBEBridge::Instance);
        });
    }

    // One with that program.
    ProjectInfo NewProject(std::int64_t count) const {
        auto info = QBEBridge::Instance->ProjectHandler.CreateProject();
        auto project = PersistenceManager::LoadProject(info.ProjectLocation, {});
        project.program->mainCanvas = MakeProgram(count);
        PersistenceManager::SaveProjectToDisk(project);
        return info;
    }
};

// From the call to the first picture with all blocks. The second number says whether they have icons and values.
void OpenProject(benchmark::State& state) {
    OpenWindow window;
    if (!state.range(1))
        window.overlays.reset();
    window.Measure([&](QBEBridge& programs) {
        auto& projects = programs.ProjectHandler;
        auto info = window.NewProject(state.range(0));
        for (auto _ : state) {
            projects.OpenProject(info, {}, false);
            window.loop.RunFrame();
            state.PauseTiming();
            projects.ActiveProjectHandle()->Close();
            while (programs.CanvasHandling().IsClosingProject())
                window.loop.RunFrame();
            window.loop.RunFrame();
            state.ResumeTiming();
        }
        state.counters["ms to ready"] = window.secondsToReady * 1000;
    });
}
BENCHMARK(OpenProject)->ArgsProduct({{20, 500, 1000, 2000}, {1}})->Args({1000, 0})->Unit(benchmark::kMillisecond);

// The first tap on a value of each kind: a frame at the screen's rate has 16 ms.
void OpenPicker(benchmark::State& state) {
    OpenWindow window;
    window.Measure([&](QBEBridge& programs) {
        auto& agents = window.world.Scene().AddChild("Agents").Add<Kinetra::Root>();
        agents.agents.Add<Kinetra::AdornerControl>(Kinetra::AdornerTemplate,
                                                   [&] { return Kinetra::AdornerControl(window.looks); });
        agents.Open<Kinetra::AdornerControl>();
        programs.ProjectHandler.OpenProject(window.NewProject(20), {}, false);
        constexpr std::pair<const char*, std::size_t> values[]{{"TachoMotorSpeed", 0},
                                                               {"TachoMotorSpeed", 1},
                                                               {"TachoMotorSpeedDegrees", 2},
                                                               {"WaitForTime", 0},
                                                               {"LocalVariableStore", 0}};
        auto [typeName, parameter] = values[state.range(0)];
        auto& block = BlockViewFactory::CreateBlockViewOnCanvas(
                          BlockDefinitionManager::Instance->GetBlockDefinition(typeName), *SnapBlockManager::Instance)
                          ->Block();
        for (int i = 0; i < 60; ++i)
            window.loop.RunFrame();
        using Milliseconds = std::chrono::duration<double, std::milli>;
        double longest = 0;
        for (auto _ : state) {
            auto began = std::chrono::steady_clock::now();
            Pointer tap;
            block.Parameters()[parameter]->Socket->AttachPoint->FindInChildren<LiteralInput>()->PointerClick(tap);
            for (int i = 0; i < 30; ++i) {
                window.loop.RunFrame();
                auto now = std::chrono::steady_clock::now();
                longest = std::max(longest, Milliseconds(now - std::exchange(began, now)).count());
            }
        }
        state.counters["longest"] = longest;
    });
}
BENCHMARK(OpenPicker)->DenseRange(0, 4)->Iterations(1)->Unit(benchmark::kMillisecond);

// The second number is ten times the half-height of what is seen.
void Pan(benchmark::State& state) {
    OpenWindow window;
    window.Measure([&](QBEBridge& programs) {
        programs.ProjectHandler.OpenProject(window.NewProject(state.range(0)), {}, false);
        auto& camera = CameraManager::Instance->ProgrammingCamera();
        camera.SetOrthographicSize(static_cast<float>(state.range(1)) / 10);
        float x = 0, step = 0.05f;
        auto move = [&] {
            step = std::abs(x) > 3 ? -step : step;
            x += step;
            camera.Rect().SetWorldPosition({x, 0.3f * x});
            window.loop.RunFrame();
        };
        // Until all pictures have their size.
        for (int i = 0; i < 60; ++i)
            move();
        for (auto _ : state)
            move();
    });
}
BENCHMARK(Pan)->ArgsProduct({{500, 1000, 2000}, {100, 40, 15}})->Unit(benchmark::kMillisecond);

// From the farthest to the closest view and back, in 60 steps each.
void Zoom(benchmark::State& state) {
    OpenWindow window;
    window.Measure([&](QBEBridge& programs) {
        programs.ProjectHandler.OpenProject(window.NewProject(state.range(0)), {}, false);
        int step = 0;
        for (auto _ : state) {
            float closeness = static_cast<float>(std::abs(++step % 120 - 60)) / 60;
            CameraManager::Instance->ProgrammingCamera().SetOrthographicSize(10 * std::pow(0.15f, closeness));
            window.loop.RunFrame();
        }
    });
}
BENCHMARK(Zoom)->Arg(500)->Arg(1000)->Arg(2000)->Unit(benchmark::kMillisecond);

// Nothing moves, 60 times a second; without and with what developers see.
void Rest(benchmark::State& state) {
    SetDebugBuild(state.range(0));
    OpenWindow window;
    window.Measure([&](QBEBridge& programs) {
        programs.ProjectHandler.OpenProject(window.NewProject(500), {}, false);
        for (auto _ : state) {
            window.loop.RunFrame();
            std::this_thread::sleep_for(std::chrono::milliseconds(16));
        }
    });
    SetDebugBuild(false);
}
BENCHMARK(Rest)->Arg(0)->Arg(1)->Iterations(600)->Unit(benchmark::kMillisecond);

} // namespace
