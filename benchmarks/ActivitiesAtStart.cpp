// Measures what the app does with the activities when it starts, and how long it takes to list them. The user has 200
// activities, each with 200 blocks and two custom blocks.
#include "app/activities/ActivityUpgrader.h"
#include "engine/services/Preferences.h"
#include "engine/services/Storage.h"
#include "qbe/model/BlockDefinitionManager.h"
#include "tests/qbe/HeadlessView.h"
#include "tests/qbe/persistence/CanvasText.h"

#include <benchmark/benchmark.h>
#include <unistd.h>

using namespace Kinetra;
using namespace Programming;
namespace fs = std::filesystem;

namespace {

// Prepares a folder of 200 stored activities, then times the startup work on it and the listing of
// the activities with names and dates. The constructor saves one activity through the persistence
// classes, then copies its folder 199 times. Both benchmarks call Get() before their timed loops,
// so they share one folder, and the first to run does the setup without it being counted. The
// preferences and storage set here stay current for both.
struct UsedApp {
    Engine::Preferences preferences;
    BlockDefinitionManager registry;
    const fs::path folder = fs::temp_directory_path() / ("kinetra-start-" + std::to_string(getpid()));

    UsedApp() {
        Engine::Preferences::SetCurrent(&preferences);
        Engine::Storage::SetCurrent(
            {std::make_shared<Engine::FolderPackage>(ASSETS), folder / "data", folder / "cache"});
        registry.Initialize(nullptr);
        Start();
        ActivityMetaData metaData;
        metaData.Controller = CustomControllerGuid;
        auto first = std::make_shared<ActivityDirectory>(PathOf(metaData));
        first->SetSaveStrategy(SaveStrategy::NormalSave);
        PProject project{std::make_shared<PMetaData>(), first, std::make_shared<PProgram>(), {}};
        std::string program = "Start";
        // The start block and 199 waits make the 200 blocks of the main canvas.
        for (int i = 0; i < 199; ++i)
            program += " WaitForTime(1)";
        project.program->mainCanvas = CanvasText::Read(program);
        for (auto name : {"Own1", "Own2"}) {
            auto block = PCompositeBlockDefinition::New();
            block->typeName = name;
            block->canvas = CanvasText::Read("Start CountLoop(2)[WaitForTime(1)] End");
            project.compositeBlockDefinitions.push_back(block);
        }
        PersistenceManager::SaveProjectToDisk(project);
        first->SaveActivityMetaData(metaData);
        // Counting starts at 1 because the activity saved above is the first of the 200.
        for (int i = 1; i < 200; ++i) {
            // The ID has to change before PathOf() is called, because the folder name is derived
            // from it.
            metaData.ID = Guid::New();
            fs::copy(first->Path(), PathOf(metaData), fs::copy_options::recursive);
            // The copied folder still holds the metadata of the first activity, so it is saved
            // again with the new ID.
            ActivityDirectory(PathOf(metaData)).SaveActivityMetaData(metaData);
        }
        // Runs once with all activities in place, so that work needed only the first time is not
        // part of the measurement.
        Start();
    }
    ~UsedApp() { fs::remove_all(folder); }

    static fs::path PathOf(const ActivityMetaData& metaData) {
        return ActivityPaths::UserActivitiesPath() / ToText(metaData.ID);
    }
    static void Start() {
        ActivityPersistence activities;
        RefreshPredefinedActivities();
        UpgradeActivities(activities, [](int) { return Engine::Vector2(1, 1); });
    }
    static UsedApp& Get() {
        static UsedApp app;
        return app;
    }
};

void Start(benchmark::State& state) {
    UsedApp::Get();
    for (auto _ : state)
        UsedApp::Start();
}
BENCHMARK(Start)->Unit(benchmark::kMillisecond);

void ListWithNamesAndDates(benchmark::State& state) {
    UsedApp::Get();
    ActivityPersistence activities;
    std::size_t count = 0;
    for (auto _ : state) {
        auto own = activities.GetActivities(InternalModel::Read().FreeplayActivityGroup);
        count = own.size();
        for (auto& activity : own) {
            // The project info is loaded anew for each activity in every pass, so this cost is
            // part of the result.
            auto info = activity.GetActivityDirectory()->LoadProjectInfo();
            benchmark::DoNotOptimize(info->Name() + info->ModificationDate());
        }
    }
    state.counters["activities"] = double(count);
}
BENCHMARK(ListWithNamesAndDates)->Unit(benchmark::kMillisecond);

} // namespace
