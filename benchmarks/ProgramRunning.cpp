// Measures a frame of programs that never pause or mostly wait. Also measures the run of a custom block that contains
// itself twice, until it reaches the limit of 10,000 copies.
#include "tests/qbe/blocks/CoreBlockRun.h"

#include <benchmark/benchmark.h>

using namespace Programming;

namespace {

void StepThroughAnEndlessLoop(benchmark::State& state) {
    // The blocks of `run` read the time from this clock, so the clock must outlive `run`.
    Engine::DeviceClock clock;
    CoreBlockRun run;
    Engine::Clock::SetCurrent(&clock);
    std::int64_t steps = 0;
    auto shown = run.Runner.InstructionExecutionHook.Connect(
        [&](ExecutionType, const BlockEvents::Execution& event) { steps += event.Executing; });
    run.Write("Start LoopForever[GlobalVariableStore(1, PlusOperator(GlobalVariableFetch(1), 1)) TimerStop"
              " LocalVariableStore(2, 1)]");
    run.Manager.GlobalStart();
    for (auto _ : state)
        run.Frames(1);
    state.SetItemsProcessed(steps);
}
BENCHMARK(StepThroughAnEndlessLoop)->Unit(benchmark::kMillisecond);

void WaitInManyPlaces(benchmark::State& state) {
    CoreBlockRun run;
    PCompositeBlockDefinition record;
    record.blockType = BlockType::Trigger;
    run.Define("WhenInside", "StartOnTrue(Flag(1))", record);
    for (int i = 0; i < 20; ++i)
        run.Write("StartOnTrue(Flag(1)) Say(1)");
    for (int i = 0; i < 10; ++i)
        run.Write("WhenInside Say(1)");
    for (int i = 0; i < 50; ++i)
        run.Write("Start WaitForTrue(Flag(1))");
    run.Manager.GlobalStart();
    for (auto _ : state)
        run.Frames(1);
}
BENCHMARK(WaitInManyPlaces)->Unit(benchmark::kMicrosecond);

void MakeTenThousandBodies(benchmark::State& state) {
    for (auto _ : state) {
        ProgramRun run;
        run.Define("Wide", "Start Wide Wide");
        run.Write("Start Wide Say(1)");
        run.Manager.GlobalStart();
        while (run.Frames(1).empty())
            ;
    }
}
BENCHMARK(MakeTenThousandBodies)->Unit(benchmark::kMillisecond);

} // namespace
