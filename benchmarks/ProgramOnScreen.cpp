// A large program on the app's canvas in a real window, up to the shown picture: how long one waits for it, and for
// each step of panning and zooming. "Time" is what passes, "CPU" what the main thread works. Needs a screen:
// `tests/on-screen.sh`.
#include "app/trial/CanvasTrial.h"
#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"
#include "engine/core/Guard.h"
#include "engine/scene/World.h"
#include "engine/services/Screen.h"
#include "engine/services/Storage.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/Pointers.h"
#include "platform/Device.h"
#include "qbe/canvas/CanvasContent.h"
#include "qbe/canvas/pictures/ThumbnailGenerator.h"

#include <QGuiApplication>
#include <QTimer>
#include <QWindow>
#include <benchmark/benchmark.h>

#include <thread>

using namespace Engine;
using namespace Programming;

namespace {

Platform::Device& TheDevice() {
    static int argumentCount = 1;
    static char name[] = "benchmark", *arguments[] = {name, nullptr};
    static auto device = [] {
        auto made = new Platform::Device(argumentCount, arguments);
        auto storage = Storage::Current();
        storage.package =
            std::make_shared<FolderPackage>(QCoreApplication::applicationDirPath().toStdString() + "/../assets");
        Storage::SetCurrent(storage);
        return made;
    }();
    return *device;
}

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

struct OpenCanvas {
    DeviceClock clock;
    FrameLoop loop{clock};
    Pointers pointers{loop};
    Keyboard keyboard{loop};
    World world{loop};

    OpenCanvas() {
        TheDevice();
        Kinetra::OpenCanvasTrial(world);
    }
    ~OpenCanvas() { world.CloseScenes(); }

    // While the window is open.
    void Measure(const std::function<void()>& measure) {
        QTimer::singleShot(0, [&] {
            auto window = QGuiApplication::topLevelWindows().front();
            window->resize(1280, 800);
            while (!window->isExposed() || Screen::Current().size.y < 800)
                QCoreApplication::processEvents();
            measure();
            QCoreApplication::exit();
        });
        TheDevice().Run(loop, world);
    }
};

void Load(benchmark::State& state) {
    OpenCanvas canvas;
    auto program = MakeProgram(state.range(0));
    canvas.Measure([&] {
        for (auto _ : state) {
            CanvasContent::Load(program);
            canvas.loop.RunFrame();
            state.PauseTiming();
            CanvasContent::Load({});
            canvas.loop.RunFrame();
            state.ResumeTiming();
        }
    });
}
BENCHMARK(Load)->Arg(500)->Arg(1000)->Arg(2000)->Unit(benchmark::kMillisecond);

// The second number is ten times the half-height of what is seen.
void Pan(benchmark::State& state) {
    OpenCanvas canvas;
    CanvasContent::Load(MakeProgram(state.range(0)));
    canvas.Measure([&] {
        auto& camera = CameraManager::Instance->ProgrammingCamera();
        camera.SetOrthographicSize(static_cast<float>(state.range(1)) / 10);
        float x = 0, step = 0.05f;
        auto move = [&] {
            step = std::abs(x) > 3 ? -step : step;
            x += step;
            camera.Rect().SetWorldPosition({x, 0.3f * x});
            canvas.loop.RunFrame();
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
    OpenCanvas canvas;
    CanvasContent::Load(MakeProgram(state.range(0)));
    canvas.Measure([&] {
        int step = 0;
        for (auto _ : state) {
            float closeness = static_cast<float>(std::abs(++step % 120 - 60)) / 60;
            CameraManager::Instance->ProgrammingCamera().SetOrthographicSize(10 * std::pow(0.15f, closeness));
            canvas.loop.RunFrame();
        }
    });
}
BENCHMARK(Zoom)->Arg(500)->Arg(1000)->Arg(2000)->Unit(benchmark::kMillisecond);

// From the request to the file's content, with all frames between.
void Thumbnail(benchmark::State& state) {
    OpenCanvas canvas;
    CanvasContent::Load(MakeProgram(state.range(0)));
    canvas.Measure([&] {
        auto& generator = *ThumbnailGenerator::Instance;
        for (int i = 0; i < 60; ++i)
            canvas.loop.RunFrame();
        for (auto _ : state) {
            ThumbnailView view{.CullingMask = CameraManager::Instance->ProgrammingCamera().LayerMask(),
                               .Dimensions = Vector2{1124, 540}};
            generator.GeneratePng(view, [](auto& png) { benchmark::DoNotOptimize(png); });
            while (generator.GeneratingThumbnail())
                canvas.loop.RunFrame();
        }
    });
}
BENCHMARK(Thumbnail)->Arg(20)->Arg(500)->Unit(benchmark::kMillisecond);

// Nothing moves, 60 times a second; without and with what developers see.
void Rest(benchmark::State& state) {
    SetDebugBuild(state.range(0));
    OpenCanvas canvas;
    canvas.Measure([&] {
        for (auto _ : state) {
            canvas.loop.RunFrame();
            std::this_thread::sleep_for(std::chrono::microseconds(16'000));
        }
    });
    SetDebugBuild(false);
}
BENCHMARK(Rest)->Arg(0)->Arg(1)->Iterations(600)->Unit(benchmark::kMillisecond);

} // namespace
