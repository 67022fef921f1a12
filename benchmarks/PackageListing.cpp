#include "foundation/logging/Log.h"
#include "foundation/util/AndroidNativeUtil.h"
#include "tests/engine/FakeAndroid.h"

#include <benchmark/benchmark.h>

// Measures how long it takes to look up a file, and to list a folder, in an app package with 20,000 files in 200
// folders.
namespace {

class Package : public benchmark::Fixture {
public:
    void SetUp(benchmark::State&) override {
        Logger::LogManager::SetRootLevel(Logger::LogLevel::WARN);
        std::string files;
        for (int i = 0; i < 20000; ++i)
            files += (i ? ",\"" : "\"") + std::string("assets/folder") + std::to_string(i % 200) + "/file" +
                     std::to_string(i) + ".json\"";
        android.values["Util.getInstance.listAllFilesInZip"] = "{\"files\": [" + files + "]}";
    }

protected:
    FakeAndroid android;
    Common::AndroidNativeUtil util{android};
};

BENCHMARK_F(Package, FileExists)(benchmark::State& state) {
    for (auto _ : state)
        benchmark::DoNotOptimize(util.FileExistsInZipFile("app.apk", "assets/folder77/file10077.json"));
}

BENCHMARK_F(Package, ListFolder)(benchmark::State& state) {
    for (auto _ : state)
        benchmark::DoNotOptimize(util.ListFilesInZipFile("app.apk", "assets/folder77"));
}

} // namespace
