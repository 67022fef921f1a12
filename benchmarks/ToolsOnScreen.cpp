// Measures the tools around a program in a real window: the longest frame after a tap, in milliseconds. To keep up
// with the screen, a frame may take up to 16 ms. `DrawAgain` shows how much of a frame is rendering. On a machine
// without a screen, start it with `tests/on-screen.sh`.
#include "ProgramWindow.h"
#include "app/activity/ActivityScreen.h"
#include "app/agents/Root.h"
#include "app/blocks/pickers/AdornerControl.h"
#include "app/dialogs/NotificationViews.h"
#include "app/hubs/ConnectionCenterButton.h"
#include "qbe/canvas/CanvasContent.h"
#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/views/BlockViewFactory.h"
#include "qbe/views/inputs/LiteralInput.h"

#include <benchmark/benchmark.h>

#include <thread>

using namespace Engine;
using namespace Programming;

namespace {

struct ToolsRoot final : Kinetra::Root {
    void Notify(const Kinetra::EventPtr& event) override {
        auto request = Kinetra::As<Kinetra::CreateControlEventArgs>(event);
        if (!request || !request->Is<Kinetra::ConnectionCenterButtonControl>())
            Root::Notify(event);
    }
};

// Opens an activity with a program of 20 blocks and a palette with all blocks. Only two `WaitForTime` blocks may be on
// the canvas, so that the palette has to count these blocks, which takes time.
struct OpenTools : OpenWindow {
    ToolsRoot* root = nullptr;
    std::optional<Common::NotificationPresenter> notifications;
    Kinetra::SettingsProvider settings;

    void MeasureTools(const std::function<void(QBEBridge& programs)>& measure) {
        Measure([&](QBEBridge& programs) {
            root = &world.Scene().AddChild("Agents").Add<ToolsRoot>();
            notifications.emplace(std::make_shared<Kinetra::KinetraNotificationViewFactory>(root->wayBack));
            Kinetra::AddActivityScreen(root->agents, programs, settings, *notifications);
            auto activity = std::make_shared<Kinetra::ActivityDirectory>(folder.filePath("activity").toStdString(),
                                                                         Common::Guid::New());
            activity->SetSaveStrategy(SaveStrategy::NormalSave);
            PProject project;
            project.metaData = std::make_shared<PMetaData>();
            project.program = std::make_shared<PProgram>();
            project.program->mainCanvas = MakeProgram(20);
            project.ProjectLocation = activity;
            PersistenceManager::SaveProjectToDisk(project);
            Kinetra::ActivityMetaData metaData;
            metaData.ExpertiseLevel = Kinetra::ExpertiseLevel::Advanced;
            activity->SaveActivityMetaData(metaData);
            activity->SaveText("paletteDefinition.json", R"({"ConsumableBlocksToInclude":
                [{"name": "WaitForTime", "group": "Flow", "level": 0, "Count": 2}]})");
            root->Open<Kinetra::ActivityControl>({std::make_shared<Kinetra::Activity>(activity), {}});
            for (int i = 0; i < 60; ++i)
                loop.RunFrame();
            measure(programs);
        });
    }
    template <class T>
    T& Find() {
        return *root->GetObject().FindInChildren<T>(Inactive::Include);
    }
    // Runs frames at the screen's rate. Reports the longest time of a frame, and as "work" the longest CPU time of the
    // main thread. The difference is mostly rendering, which a graphics card would do in parallel.
    void WatchFrames(
        int frames, benchmark::State& state, const std::function<void(int)>& act = [](int) {}) {
        double longest = 0, work = 0;
        for (; frames > 0; --frames) {
            auto began = std::chrono::steady_clock::now();
            double worked = Milliseconds(CLOCK_THREAD_CPUTIME_ID);
            act(frames);
            loop.RunFrame();
            work = std::max(work, Milliseconds(CLOCK_THREAD_CPUTIME_ID) - worked);
            longest = std::max(
                longest, std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - began).count());
            std::this_thread::sleep_until(began + std::chrono::milliseconds(16));
        }
        state.counters["longest"] = longest;
        state.counters["work"] = work;
    }
};

void DrawAgain(benchmark::State& state) {
    OpenTools window;
    window.MeasureTools([&](QBEBridge&) {
        for (auto _ : state)
            window.WatchFrames(30, state, [](int frame) {
                CameraManager::Instance->SetCurrentPosition({static_cast<float>(frame) / 10, 0});
            });
    });
}
BENCHMARK(DrawAgain)->Iterations(1)->Unit(benchmark::kMillisecond);

// Measures the frames after the first tap on an input, while the picker for its value opens. The argument selects the
// kind of value.
void OpenPicker(benchmark::State& state) {
    OpenTools window;
    window.MeasureTools([&](QBEBridge&) {
        constexpr std::pair<const char*, std::size_t> values[]{{"TachoMotorSpeed", 0},
                                                               {"TachoMotorSpeed", 1},
                                                               {"TachoMotorSpeedDegrees", 2},
                                                               {"WaitForTime", 0},
                                                               {"LocalVariableStore", 0}};
        auto [typeName, parameter] = values[state.range(0)];
        auto& block = BlockViewFactory::CreateBlockViewOnCanvas(
                          BlockDefinitionManager::Instance->GetBlockDefinition(typeName), *SnapBlockManager::Instance)
                          ->Block();
        window.WatchFrames(30, state);
        for (auto _ : state) {
            Pointer tap;
            block.Parameters()[parameter]->Socket->AttachPoint->FindInChildren<LiteralInput>()->PointerClick(tap);
            window.WatchFrames(30, state);
        }
        if (!window.Find<Kinetra::AdornerPresentation>().IsActive())
            state.SkipWithError("No picker has opened");
    });
}
BENCHMARK(OpenPicker)->DenseRange(0, 4)->Iterations(1)->Unit(benchmark::kMillisecond);

// Measures how long each group of the palette takes to appear for the first time.
void ChooseGroup(benchmark::State& state) {
    OpenTools window;
    window.MeasureTools([&](QBEBridge&) {
        auto tabs = window.root->GetObject().FindAllInChildren<Kinetra::GroupToggle>();
        for (auto _ : state) {
            tabs.at(state.range(0))->Submit();
            window.WatchFrames(10, state);
        }
    });
}
BENCHMARK(ChooseGroup)->DenseRange(1, 6)->Iterations(1)->Unit(benchmark::kMillisecond);

// Measures the frames after a tap on a custom block in the palette, while the preview of the block's program opens. The
// argument is the number of blocks in that program.
void LookIntoBlock(benchmark::State& state) {
    OpenTools window;
    window.MeasureTools([&](QBEBridge& programs) {
        auto made = programs.ProjectHandler.ActiveProjectHandle()->CreateNewLocalCompositeBlock();
        dynamic_cast<ICompositeBlockDefinition&>(*made).SerializableBlockDefinition->canvas =
            MakeProgram(state.range(0));
        window.Find<Kinetra::PaletteControl>().ForceUpdatePaletteView();
        window.root->GetObject().FindAllInChildren<Kinetra::GroupToggle>().at(5)->Submit();
        window.WatchFrames(30, state);
        auto& palette = window.Find<Kinetra::PalettePresentation>();
        for (auto cell : palette.paletteContainer->FindAllInChildren<DisplayBlock>())
            if (cell->BlockDefinition() == made)
                palette.OnCompositeBlockClicked(*cell);
        for (auto _ : state)
            window.WatchFrames(30, state);
        if (!window.Find<Kinetra::CompositeBlockPreviewPresentation>().IsActive())
            state.SkipWithError("No bubble has opened");
    });
}
BENCHMARK(LookIntoBlock)->Arg(20)->Arg(100)->Iterations(1)->Unit(benchmark::kMillisecond);

// Measures how long it takes to delete all blocks at once, including the next frame. In that frame, the palette counts
// the `WaitForTime` blocks, because only two of them may be used.
void DeleteBlocks(benchmark::State& state) {
    OpenTools window;
    window.MeasureTools([&](QBEBridge&) {
        auto program = MakeProgram(state.range(0));
        for (auto _ : state) {
            state.PauseTiming();
            auto& canvas = *ProgrammingCanvasPropertyManager::Instance->MainCanvasView;
            CanvasContent::CreateProgrammingCanvasContent(program, canvas);
            window.loop.RunFrame();
            state.ResumeTiming();
            canvas.ClearCanvas();
            window.loop.RunFrame();
        }
    });
}
BENCHMARK(DeleteBlocks)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);

} // namespace
