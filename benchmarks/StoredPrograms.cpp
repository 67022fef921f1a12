/*
 * Builds programs in memory and times turning them into JSON and back. `ProgramOf` supplies the
 * programs for all three benchmarks, and both reading benchmarks prepare their text before the
 * timed loop, so that only parsing counts.
 */
#include "foundation/util/Json.h"
#include "qbe/records/PProject.h"

#include <benchmark/benchmark.h>

using namespace Programming;

namespace {

// Makes strips of ten blocks. In each strip, some blocks have a reporter in an input, and the last block is a loop that
// contains a block.
PProgram ProgramOf(int blocks) {
    PProgram program;
    // Only whole strips are made, so `blocks` should be a multiple of ten: 500 makes 50 strips,
    // and 505 does too.
    for (int strip = 0; strip < blocks / 10; ++strip) {
        auto number = static_cast<float>(strip);
        PSequence sequence{{PInstruction("Start")}};
        // `Start`, eight motors and the loop add up to ten. The reporters and the block inside the
        // loop are not counted.
        for (int i = 1; i < 9; ++i) {
            PInstruction motor("MotorSpeedForTime", {number * 0.1f, 50, i % 2 == 0});
            // Applies to blocks 3 and 6 of each strip, which get an empty parameter followed by
            // one that holds the reporter.
            if (i % 3 == 0)
                motor.AddParameter(std::nullopt).AddParameter(PDataBlock("ColorSensor", {i}));
            sequence.instructions.push_back(std::move(motor));
        }
        PInstruction loop("LoopForever");
        loop.innerSequences = {PSequence{{PInstruction("Wait", {1.5f})}}};
        sequence.instructions.push_back(std::move(loop));
        program.mainCanvas.positionedSequences.push_back({std::move(sequence), {number * 3.7f, -120.25f}});
    }
    return program;
}

void Write(benchmark::State& state) {
    auto program = ProgramOf(500);
    for (auto _ : state)
        benchmark::DoNotOptimize(Common::SerializeToJson(program));
}
BENCHMARK(Write)->Unit(benchmark::kMillisecond);

void Read(benchmark::State& state) {
    auto text = Common::SerializeToJson(ProgramOf(500));
    for (auto _ : state)
        benchmark::DoNotOptimize(Common::DeserializeJson<PProgram>(text));
}
BENCHMARK(Read)->Unit(benchmark::kMillisecond);

void ReadMegabyte(benchmark::State& state) {
    int blocks = 500;
    std::string text;
    // Adds 500 before each attempt, so the first program has 1000 blocks, the next 1500, until the
    // text has at least 1,000,000 bytes. `blocks` then holds the size for the label.
    while (text.size() < 1'000'000)
        text = Common::SerializeToJson(ProgramOf(blocks += 500));
    for (auto _ : state)
        benchmark::DoNotOptimize(Common::DeserializeJson<PProgram>(text));
    state.SetLabel(std::to_string(text.size()) + " bytes, " + std::to_string(blocks) + " blocks");
}
BENCHMARK(ReadMegabyte)->Unit(benchmark::kMillisecond);

} // namespace
