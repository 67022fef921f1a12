/*
 * Saves 30 equal recordings under the names 0 to 29 in a temporary project folder, then times
 * loading all of them by name. Saving beforehand and deleting the project afterwards are outside
 * the timed loop.
 */
#include "qbe/files/ProjectFolder.h"
#include "qbe/records/SerializedAudioClip.h"

#include <benchmark/benchmark.h>
#include <unistd.h>

using namespace Programming;

namespace {

// Measures how long it takes to load 30 recordings of six seconds.
void LoadRecordings(benchmark::State& state) {
    ProjectFolder folder(std::filesystem::temp_directory_path() / ("kinetra-sounds-" + std::to_string(getpid())),
                         SaveStrategy::NormalSave);
    // The fields have to agree: 6 seconds at 28,000 samples per second on one channel make 168,000
    // samples.
    SerializedAudioClip recording{.creationDate = {},
                                  .Samples = std::vector<float>(6 * 28000, 0.5f),
                                  .Frequency = 28000,
                                  .Channels = 1,
                                  .ClipEndTime = 6,
                                  .FilterName = {}};
    for (int i = 0; i < 30; ++i)
        SaveRecordedSound(folder, &recording, std::to_string(i));
    for (auto _ : state) {
        // Created anew in each iteration, so this list doesn't hold the clips of earlier
        // iterations.
        std::vector<std::shared_ptr<SerializedAudioClip>> loaded;
        for (int i = 0; i < 30; ++i)
            loaded.push_back(LoadRecordedSound(folder, std::to_string(i)));
        benchmark::DoNotOptimize(loaded);
    }
    folder.DeleteProject();
}
BENCHMARK(LoadRecordings)->Unit(benchmark::kMillisecond);

} // namespace
