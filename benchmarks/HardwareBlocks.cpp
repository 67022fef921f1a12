// Blocks that reach for hubs: how long they search, and what an endless loop of commands costs a frame.
#include "qbe/blocks/CoreBlocks.h"
#include "qbe/hardware/HardwareBlocks.h"
#include "tests/qbe/hardware/HubRun.h"

#include <benchmark/benchmark.h>

using namespace Programming;
using Voxa::DeviceType;

namespace {

void FindAServiceOnTheLastOfFourHubs(benchmark::State& state) {
    HubRun run{DeviceType::Hub64, DeviceType::Hub65, DeviceType::Hub65, DeviceType::Hub128};
    for (auto _ : state)
        benchmark::DoNotOptimize(VoxaDeviceServiceLocator::GetService(303));
}
BENCHMARK(FindAServiceOnTheLastOfFourHubs);

void SendCommandsInAnEndlessLoop(benchmark::State& state) {
    HubRun run{DeviceType::Hub65};
    AddCoreBlocks();
    AddMotorBlocks();
    Engine::DeviceClock clock;
    Engine::Clock::SetCurrent(&clock);
    std::int64_t steps = 0;
    auto shown = run.Runner.InstructionExecutionHook.Connect(
        [&](ExecutionType, const BlockEvents::Execution& event) { steps += event.Executing; });
    run.Write("Start LoopForever[TachoMotorAdvancedSpeedPosition(0, 50, 90, 1, false)]");
    run.Manager.GlobalStart();
    for (auto _ : state)
        run.Frames(1);
    state.SetItemsProcessed(steps);
}
BENCHMARK(SendCommandsInAnEndlessLoop)->Unit(benchmark::kMillisecond);

} // namespace
