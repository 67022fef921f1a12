/*
 * Fills a temporary project folder with 30 small text files and 30 large binary files, then times
 * saving the same texts again and reading all binary files. Both benchmarks share the fixture's
 * folder and names; the folder is written before and deleted after each run, outside the timing.
 */
#include "qbe/files/ProjectFolder.h"

#include <benchmark/benchmark.h>
#include <unistd.h>

// Measures how long it takes to save 30 unchanged text files of a project, and to read its 30 recordings.
namespace {

using namespace Programming;

class Project : public benchmark::Fixture {
public:
    void SetUp(benchmark::State&) override {
        std::filesystem::create_directories(folder.DebugName() + "/RecordedAudio");
        // The library may set up the same fixture object several times. Without this, a second run
        // would work with 60 names instead of 30.
        names.clear();
        for (int i = 0; i < 30; ++i) {
            names.push_back(std::to_string(i) + ".json");
            folder.SaveText(names.back(), text);
            folder.SaveBinaryData("RecordedAudio/" + names.back(), std::string(672'000, 's'));
        }
    }
    void TearDown(benchmark::State&) override { std::filesystem::remove_all(folder.DebugName()); }

protected:
    std::string text = std::string(5000, 't');
    std::vector<std::string> names;
    // The process id keeps processes that run at the same time out of each other's folder.
    ProjectFolder folder{std::filesystem::temp_directory_path() / ("kinetra-project-" + std::to_string(getpid())),
                         SaveStrategy::NormalSave};
};

BENCHMARK_F(Project, SaveUnchanged)(benchmark::State& state) {
    for (auto _ : state)
        for (auto& name : names)
            folder.SaveText(name, text);
}

// Each iteration reads 30 times 672,000 bytes, about 20 MB, and keeps all of it in memory until
// the iteration ends.
BENCHMARK_F(Project, ReadRecordings)(benchmark::State& state) {
    for (auto _ : state) {
        std::vector<std::string> recordings;
        for (auto& name : names)
            recordings.push_back(*folder.LoadBinaryData("RecordedAudio/" + name, Required::Yes));
        benchmark::DoNotOptimize(recordings);
    }
}

} // namespace
