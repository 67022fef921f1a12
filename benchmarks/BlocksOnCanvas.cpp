// A large program on the canvas, in a real window: how long one waits for it, and how long for each step of panning.
// "Time" is what passes, "CPU" what the main thread works. Needs a screen: `tests/on-screen.sh`.
#include "app/trial/CanvasTrial.h"
#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"
#include "engine/scene/World.h"
#include "engine/services/Screen.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/Pointers.h"
#include "platform/Device.h"
#include "qbe/canvas/CanvasContent.h"
#include "qbe/canvas/camera/CameraManager.h"

#include <QGuiApplication>
#include <QTimer>
#include <QWindow>
#include <benchmark/benchmark.h>

using namespace Engine;
using namespace Programming;

namespace {

// Strips of 20 blocks, of which some hold others.
PCanvas MakeProgram(int count) {
    PCanvas canvas;
    PInstruction motor("TachoMotorSpeed", {0, 75}), wait("WaitForTime", {0.5}), light("SetHubLightIndexColor", {3});
    auto choice = PInstruction("IfSwitch", {true});
    // The first branch holds two blocks and the second one, so a choice counts as four blocks. It
    // must be complete before the loop below takes it in.
    choice.innerSequences = {{{motor, wait}}, {{motor}}};
    auto loop = PInstruction("CountLoop", {4});
    loop.innerSequences = {{{wait, choice, light}}};
    // A remainder is dropped: 500 gives 25 strips, and a count below 20 gives an empty canvas.
    for (int strip = 0; strip < count / 20; ++strip) {
        // Each loop counts as seven blocks: itself, a wait, the four of the choice, and a light.
        // Two loops and six single blocks make 20.
        PSequence blocks{{PInstruction("Start"), loop, motor, wait, loop, light, motor, PInstruction("End")}};
        // Three columns, filled row by row: strip 4 is in column 1 and row 1, at (22, -3.5).
        canvas.positionedSequences.push_back(
            {blocks, {static_cast<float>(strip % 3) * 22, static_cast<float>(strip / 3) * -3.5f}});
    }
    return canvas;
}

struct Program {
    // The device is created once and kept until the process ends, for all benchmarks. The
    // arguments are static because Qt refers to them for as long as the application object exists.
    static Platform::Device& TheDevice() {
        static int argumentCount = 1;
        static char name[] = "benchmark", *arguments[] = {name, nullptr};
        static auto device = new Platform::Device(argumentCount, arguments);
        return *device;
    }

    Platform::Device& device = TheDevice();
    DeviceClock clock;
    FrameLoop loop{clock};
    Pointers pointers{loop};
    Keyboard keyboard{loop};
    World world{loop};

    Program() { Kinetra::OpenCanvasTrial(world); }
    ~Program() { world.CloseScenes(); }

    void Run(std::function<void()> measure) {
        // The timer fires once device.Run() handles events. The lambda captures by reference,
        // which works because Run() does not return before the measurement is over.
        QTimer::singleShot(0, [&] {
            auto window = QGuiApplication::topLevelWindows().front();
            window->resize(1280, 800);
            // Resizing takes effect through events, so they are handled here until the window is
            // visible and the engine knows the new height.
            while (!window->isExposed() || Screen::Current().size.y < 800)
                QCoreApplication::processEvents();
            measure();
            // Ends the event loop, so that device.Run() returns and the next benchmark can start.
            QCoreApplication::exit();
        });
        device.Run(loop, world);
    }
};

void Open(benchmark::State& state) {
    Program program;
    program.Run([&] {
        auto canvas = MakeProgram(static_cast<int>(state.range(0)));
        for (auto _ : state) {
            CanvasContent::Load(canvas);
            // The time includes the first frame after loading, not just the loading.
            program.loop.RunFrame();
        }
        state.counters["blocks"] = static_cast<double>(SnapBlockManager::Instance->GetAllSnapBlocks().size());
    });
}
BENCHMARK(Open)->Arg(500)->Arg(1000)->Unit(benchmark::kMillisecond);

// The second number is ten times the half-height of what is seen.
void Pan(benchmark::State& state) {
    Program program;
    program.Run([&] {
        CanvasContent::Load(MakeProgram(static_cast<int>(state.range(0))));
        float x = 0, step = 0.05f;
        auto& view = *CameraManager::Instance;
        view.SetCurrentZoom(static_cast<float>(state.range(1)) / 10);
        auto move = [&] {
            // Turns around once x is more than 3 from the middle, so the view swings between about
            // 17 and 23. At x = 3 it is at (23, -9.1).
            step = std::abs(x) > 3 ? -step : step;
            x += step;
            view.SetCurrentPosition({20 + x, -10 + 0.3f * x});
            program.loop.RunFrame();
        };
        // These 60 steps take the view from the middle to about x = 3 before timing starts, so the
        // first frames after loading are not counted.
        for (int i = 0; i < 60; ++i)
            move();
        for (auto _ : state)
            move();
    });
}
BENCHMARK(Pan)->ArgsProduct({{500, 1000}, {100, 40, 15}})->Unit(benchmark::kMillisecond);

} // namespace
