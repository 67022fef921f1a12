// Blocks that reach for hubs: how long they search, and what an endless loop of commands costs a frame.
#include "qbe/hardware/HardwareBlocks.h"
#include "devicesdk/ModeNumbers.h"
#include "qbe/blocks/CoreBlocks.h"
#include "tests/qbe/hardware/HubRun.h"

#include <benchmark/benchmark.h>

using namespace Programming;
using Voxa::DeviceType;

namespace {

void ReadAMotor(benchmark::State& state, const char* reporter) {
    HubRun run{DeviceType::Hub64, DeviceType::Hub65, DeviceType::Hub65, DeviceType::Hub128};
    AddMotorBlocks();
    for (int port : {0, 300}) {
        auto motor = VoxaDeviceServiceLocator::GetService(port);
        motor->AddCombinedMode(Voxa::MotorWithTachoMode::Position, 1);
        motor->ActivateCombinedModes();
    }
    run.Frames(100);
    auto block = std::dynamic_pointer_cast<DataBlock>(ProgramText::Read(reporter).at(0));
    auto value = block->ParameterValueProvider();
    if (IsNone(value->Evaluate(*run.Runner.RootScope())))
        state.SkipWithError("The motor tells nothing");
    for (auto _ : state)
        benchmark::DoNotOptimize(value->Evaluate(*run.Runner.RootScope()));
}
BENCHMARK_CAPTURE(ReadAMotor, OnAPort, "TachoMotorGetPosition(300)");
BENCHMARK_CAPTURE(ReadAMotor, OnAnyHub, "DrivebasePortAGetPosition");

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
