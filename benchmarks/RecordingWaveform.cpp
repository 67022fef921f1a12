#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"
#include "engine/scene/World.h"
#include "qbe/panels/recorder/DrawWaveform.h"

#include <benchmark/benchmark.h>

namespace {

// Measures how long it takes to draw the waveform of a recording of six seconds.
void DrawRecording(benchmark::State& state) {
    Engine::ManualClock clock;
    Engine::FrameLoop loop(clock);
    Engine::World world(loop);
    auto& waveform = world.Scene().AddChild("Waveform").Add<Programming::DrawWaveform>();
    auto texture = waveform.Initialize(313, 102);
    auto clip = std::make_shared<Engine::Clip>();
    for (int i = 0; i < 6 * 28000; ++i)
        clip->samples.push_back(std::sin(0.1f * static_cast<float>(i)));
    waveform.DrawWaveformToTexture(clip);
    for (auto _ : state)
        waveform.Refresh();
}
BENCHMARK(DrawRecording)->Unit(benchmark::kMicrosecond);

} // namespace
