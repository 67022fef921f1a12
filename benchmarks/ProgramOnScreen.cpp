// Measures how long it takes to open a large program in a real window, and each step of panning and zooming,
// including rendering. "Time" is the elapsed time, "CPU" the CPU time of the main thread. On a machine without a
// screen, start it with `tests/on-screen.sh`.
#include "ProgramWindow.h"
#include "app/blocks/ExecutionHighlighter.h"

#include <benchmark/benchmark.h>

#include <thread>

using namespace Engine;
using namespace Programming;

namespace {

// Measures how long it takes to open a project and to show the first frame with all blocks. The second argument says
// whether the blocks have icons and values.
void OpenProject(benchmark::State& state) {
    OpenWindow window;
    if (!state.range(1))
        window.overlays.reset();
    window.Measure([&](QBEBridge& programs) {
        auto& projects = programs.ProjectHandler;
        auto info = OpenWindow::NewProject(MakeProgram(state.range(0)));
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

// Measures the frames while the camera moves over the program. The second argument is ten times the camera's
// orthographic size, which is half the height of the visible area.
void Pan(benchmark::State& state) {
    OpenWindow window;
    window.Measure([&](QBEBridge& programs) {
        programs.ProjectHandler.OpenProject(OpenWindow::NewProject(MakeProgram(state.range(0))), {}, false);
        auto& camera = CameraManager::Instance->ProgrammingCamera();
        camera.SetOrthographicSize(static_cast<float>(state.range(1)) / 10);
        float x = 0, step = 0.05f;
        auto move = [&] {
            step = std::abs(x) > 3 ? -step : step;
            x += step;
            camera.Rect().SetWorldPosition({x, 0.3f * x});
            window.loop.RunFrame();
        };
        // Moves the camera for 60 frames that are not measured. In this time, the renderer draws all pictures in the
        // size that this zoom needs.
        for (int i = 0; i < 60; ++i)
            move();
        for (auto _ : state)
            move();
    });
}
BENCHMARK(Pan)->ArgsProduct({{500, 1000, 2000}, {100, 40, 15}})->Unit(benchmark::kMillisecond);

// Zooms from the farthest to the closest view in 60 steps, and back in 60 steps. Measures each step.
void Zoom(benchmark::State& state) {
    OpenWindow window;
    window.Measure([&](QBEBridge& programs) {
        programs.ProjectHandler.OpenProject(OpenWindow::NewProject(MakeProgram(state.range(0))), {}, false);
        int step = 0;
        for (auto _ : state) {
            float closeness = static_cast<float>(std::abs(++step % 120 - 60)) / 60;
            CameraManager::Instance->ProgrammingCamera().SetOrthographicSize(10 * std::pow(0.15f, closeness));
            window.loop.RunFrame();
        }
    });
}
BENCHMARK(Zoom)->Arg(500)->Arg(1000)->Arg(2000)->Unit(benchmark::kMillisecond);

// Measures frames in which nothing changes. The argument says whether the app is a debug build.
void Rest(benchmark::State& state) {
    SetDebugBuild(state.range(0));
    OpenWindow window;
    window.Measure([&](QBEBridge& programs) {
        programs.ProjectHandler.OpenProject(OpenWindow::NewProject(MakeProgram(500)), {}, false);
        for (auto _ : state) {
            window.loop.RunFrame();
            std::this_thread::sleep_for(std::chrono::milliseconds(16));
        }
    });
    SetDebugBuild(false);
}
BENCHMARK(Rest)->Arg(0)->Arg(1)->Iterations(600)->Unit(benchmark::kMillisecond);

// Measures the frames while a loop runs without a pause and uses all the time that a program may take in a frame. The
// argument says whether running blocks are highlighted.
void RunWithoutPause(benchmark::State& state) {
    OpenWindow window;
    window.Measure([&](QBEBridge& programs) {
        std::optional<Kinetra::ExecutionHighlighter> highlights;
        if (state.range(0))
            highlights.emplace();
        PInstruction loop("LoopForever");
        loop.innerSequences.emplace(1, PSequence{std::vector(20, PInstruction("LocalVariableStore", {0, 1}))});
        PCanvas program;
        program.positionedSequences.push_back({PSequence{{PInstruction("Start"), loop}}, {-5, 0}});
        programs.ProjectHandler.OpenProject(OpenWindow::NewProject(program), {}, false);
        programs.ProjectHandler.ActiveProjectHandle()->StartExecution();
        std::int64_t steps = 0;
        auto counting = programs.BlockHandling->OnInstructionExecutionStartedOrEnded().Connect(
            [&](auto, const BlockEvents::Execution& execution) { steps += execution.Executing; });
        for (int i = 0; i < 30; ++i)
            window.loop.RunFrame();
        steps = 0;
        for (auto _ : state)
            window.loop.RunFrame();
        state.counters["steps a frame"] = static_cast<double>(steps) / static_cast<double>(state.iterations());
        programs.ProjectHandler.ActiveProjectHandle()->StopExecution();
    });
}
BENCHMARK(RunWithoutPause)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

} // namespace
