// Measures how long it takes to start and mix the sounds of programs. `PlayWithAllEffects` mixes one second of sound at
// a time, so that 10 ms mean 1 % of a CPU core.
#include "engine/core/FrameLoop.h"
#include "engine/scene/World.h"
#include "engine/services/Storage.h"
#include "qbe/sound/ConfigurableAudioBank.h"

#include <benchmark/benchmark.h>

using namespace Programming;

namespace {

// Sets up an engine and a bank on a clock that moves only when told to. It also changes the
// current storage and the current mixer, which are shared, so two of these should not exist at
// once.
struct Sounds {
    Engine::ManualClock clock;
    Engine::FrameLoop loop{clock};
    Engine::World world{loop};
    AudioPlaybackEngine& engine = world.Scene().AddChild("Sounds").Add<AudioPlaybackEngine>();
    ConfigurableAudioBank bank;

    Sounds() {
        // The storage must point to the packaged assets before the engine and the bank are
        // initialized.
        Engine::Storage::SetCurrent(
            {std::make_shared<Engine::FolderPackage>(ASSETS), std::filesystem::temp_directory_path() / "nothing", {}});
        engine.Initialize(nullptr);
        bank.Initialize(nullptr);
        Engine::Mixer::Current().SetDevicePresent(true);
    }
    ~Sounds() { Engine::Storage::SetCurrent({}); }
};

void PlayWithAllEffects(benchmark::State& state) {
    Sounds sounds;
    auto ids = sounds.bank.GetAudioClipIds();
    for (int i = 0; i < state.range(0); ++i) {
        // Spreads the sounds over the channels -1 to 9: sound 0 gets -1, sound 10 gets 9, and
        // sound 11 gets -1 again.
        int channel = i % 11 - 1;
        for (auto effect : {"Pitch", "Echo", "Distortion", "Kaoss"})
            sounds.engine.UseEffect(effect, 0.7f, channel);
        // Looping keeps every sound playing however many seconds are rendered, so that each
        // iteration mixes the same number of sounds. The bank needs at least as many ids as the
        // argument asks for.
        sounds.engine.PlayAudioClip(
            {.audioClip = sounds.bank.GetAudioClip(ids[std::size_t(i)]), .filterChannel = channel, .loop = true});
    }
    // Holds two values for each step of the mixer's frequency, which makes one second.
    std::vector<float> second(2 * Engine::Mixer::Frequency);
    for (auto _ : state)
        Engine::Mixer::Current().Render(second);
}
// The run without sounds shows the cost of the mixer alone, to compare with 32 sounds.
BENCHMARK(PlayWithAllEffects)->Arg(0)->Arg(32)->Unit(benchmark::kMillisecond);

// Measures how long it takes to start the longest packaged sound and to mix its first samples.
void StartSound(benchmark::State& state) {
    Sounds sounds;
    // Compares the clips by their length and yields the id, not the length.
    int longest = std::ranges::max(sounds.bank.GetAudioClipIds(), {},
                                   [&](int id) { return sounds.bank.GetAudioClip(id)->Seconds(); });
    std::vector<float> moment(2 * Engine::Mixer::Frequency / 1000);
    for (auto _ : state) {
        // Finding the longest sound and earlier iterations have already asked the bank for this
        // clip, so the cache is emptied to time a fresh start.
        sounds.bank.ClearCache();
        auto job = sounds.engine.PlayAudioClip({.audioClip = sounds.bank.GetAudioClip(longest)});
        Engine::Mixer::Current().Render(moment);
        // Stops the sound outside the timing. The extra renders, the 20 ms on the clock and the
        // frame give the mixer and the engine a chance to finish with it before the next
        // iteration.
        state.PauseTiming();
        job->StopPlayback(true);
        for (int i = 0; i < 10; ++i)
            Engine::Mixer::Current().Render(moment);
        sounds.clock.Advance(0.02);
        sounds.loop.RunFrame();
        state.ResumeTiming();
    }
    state.SetLabel(Engine::ShortestText(sounds.bank.GetAudioClip(longest)->Seconds()) + " seconds of sound");
}
BENCHMARK(StartSound)->Unit(benchmark::kMillisecond);

} // namespace
