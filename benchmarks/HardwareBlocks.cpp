// Measures the blocks for motors and sensors: how long they take to find a motor or sensor and read its value, and how
// much time an endless loop of motor commands adds to a frame.
#include "qbe/hardware/HardwareBlocks.h"
#include "devicesdk/ModeNumbers.h"
#include "qbe/blocks/CoreBlocks.h"
#include "tests/qbe/hardware/HubRun.h"

#include <benchmark/benchmark.h>

using namespace Programming;
using Voxa::DeviceType;

namespace {

void ReadAValue(benchmark::State& state, const char* reporter) {
    HubRun run{DeviceType::Hub64, DeviceType::Hub65, DeviceType::Hub65, DeviceType::Hub128};
    AddMotorBlocks();
    AddSensorBlocks();
    for (int hub : {0, 3})
        run.Hubs[hub]->At(0).SetReading(Voxa::MotorWithTachoMode::Position, {5});
    run.Hubs[0]->At(2).SetReading(Voxa::VQGlintSensorMode::Spec1, {5, 0, 0, 0});
    run.Hubs[3]->At(3).SetReading(0, {5});
    SensorController::Instance->UpdateActiveSensors({{Voxa::IOType::VQIOTypeGantrixDistanceSensor, {}}});
    run.Frames(100);
    auto block = std::dynamic_pointer_cast<DataBlock>(ProgramText::Read(reporter).at(0));
    auto value = block->ParameterValueProvider();
    if (AsNumberValue(value->Evaluate(*run.Runner.RootScope())) != 5)
        state.SkipWithError("It reads something else");
    for (auto _ : state)
        benchmark::DoNotOptimize(value->Evaluate(*run.Runner.RootScope()));
}
BENCHMARK_CAPTURE(ReadAValue, OfAMotorOnAPort, "TachoMotorGetPosition(300)");
BENCHMARK_CAPTURE(ReadAValue, OfAMotorOnAnyHub, "DrivebasePortAGetPosition");
BENCHMARK_CAPTURE(ReadAValue, OfASensorOnAPort, "GenericDistanceSensor(303)");
BENCHMARK_CAPTURE(ReadAValue, OfASensorOnAnyHub, "GlintColorIDSensor");

// Measures how long it takes to store a new reading of a sensor for the blocks.
void KeepAReading(benchmark::State& state) {
    HubRun run{DeviceType::Hub64, DeviceType::Hub65, DeviceType::Hub65, DeviceType::Hub128};
    auto service = VoxaDeviceServiceLocator::GetService(303);
    Voxa::VoxaValue value;
    value.ModeName = "DISTANCE";
    value.RawValues = value.PctValues = value.SIValues = {120};
    value.RawData = {120, 0};
    for (auto _ : state)
        service->OnValueDataUpdated(*service, nullptr, value);
    if (!SensorController::Instance->LatestReading(service, 0))
        state.SkipWithError("It is not kept");
}
BENCHMARK(KeepAReading);

void SendCommandsInAnEndlessLoop(benchmark::State& state) {
    // The blocks of `run` read the time from this clock, so the clock must outlive `run`.
    Engine::DeviceClock clock;
    HubRun run{DeviceType::Hub65};
    AddCoreBlocks();
    AddMotorBlocks();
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
