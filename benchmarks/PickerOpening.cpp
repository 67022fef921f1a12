// Measures how long the largest category of the large picker takes to open in a real window, from the tap to the
// first frame in which its panel moves. To keep up with the screen, a frame may take up to 16 ms. Occasionally, a
// frame takes longer because the renderer needs more texture memory. On a machine without a screen, start it with
// `tests/on-screen.sh`.
#include "DeviceWindow.h"
#include "engine/core/Clock.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/Pointers.h"
#include "foundation/managers/AppManagers.h"
#include "qbe/canvas/controls/GlobalBackButton.h"
#include "qbe/panels/libraries/VariableIconLibrary.h"
#include "qbe/panels/picker/BigLibCategoryIndicator.h"

#include <benchmark/benchmark.h>

using namespace Engine;
using namespace Programming;

namespace {

// Measures how long the category takes to open for the first time in a `World`. A second time would be faster, because
// the pictures are then in the cache.
void OpenLargestCategory(benchmark::State& state) {
    TheDevice();
    DeviceClock clock;
    FrameLoop loop(clock);
    Pointers pointers(loop);
    Keyboard keyboard(loop);
    World world(loop);
    Common::ManagerFactories factories;
    factories.Add<VariableIconLibrary>();
    factories.Add<Common::InteractionLocker>();
    factories.Add<Common::KeyboardInputManager>();
    factories.Add<GlobalBackButtonManager>();
    factories.AddTemplate(BigLibView::Create);
    factories.Add<BigLibCategoryIndicatorManager>();
    auto& managers = world.Scene().AddChild("Managers").Add<Common::AppManagers>();
    managers.Initialize({}, factories);

    auto& picker = *BigLibView::Instance;
    auto measure = [&] {
        picker.Show(VariableIconLibrary::Instance->BigLibrary(), {}, [](int) {}, {}, {});
        for (int i = 0; i < 120; ++i)
            loop.RunFrame();

        using Milliseconds = std::chrono::duration<double, std::milli>;
        double longest = 0, frames = 0;
        for (auto _ : state) {
            auto began = std::chrono::steady_clock::now();
            loop.Post([&] { picker.categories->Content()->Child(1).Get<Button>().Submit(); });
            while (picker.MovingPanel->Rect().AnchoredPosition().x == 0) {
                loop.RunFrame();
                auto now = std::chrono::steady_clock::now();
                longest = std::max(longest, Milliseconds(now - std::exchange(began, now)).count());
                ++frames;
            }
        }
        state.counters["frames"] = frames;
        state.counters["longest"] = longest;
    };
    MeasureInWindow(loop, world, measure);
    managers.Dispose();
    world.CloseScenes();
}
BENCHMARK(OpenLargestCategory)->Iterations(1)->Repetitions(10)->Unit(benchmark::kMillisecond);

} // namespace
