// The largest category of the large picker in a real window: from the tap to the first step of its slide. A frame at
// the screen's rate has 16 ms. Now and then the graphics card needs more room for pictures: that frame is longer. Needs
// a screen: `tests/on-screen.sh`.
#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"
#include "engine/scene/World.h"
#include "engine/services/Screen.h"
#include "engine/services/Storage.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/Pointers.h"
#include "foundation/managers/AppManagers.h"
#include "platform/Device.h"
#include "qbe/canvas/controls/GlobalBackButton.h"
#include "qbe/panels/libraries/VariableIconLibrary.h"
#include "qbe/panels/picker/BigLibCategoryIndicator.h"

#include <QGuiApplication>
#include <QTimer>
#include <QWindow>
#include <benchmark/benchmark.h>

using namespace Engine;
using namespace Programming;

namespace {

Platform::Device& TheDevice() {
    static int argumentCount = 1;
    static char name[] = "benchmark", *arguments[] = {name, nullptr};
    static auto device = [] {
        auto made = new Platform::Device(argumentCount, arguments);
        auto storage = Storage::Current();
        storage.package =
            std::make_shared<FolderPackage>(QCoreApplication::applicationDirPath().toStdString() + "/../assets");
        Storage::SetCurrent(storage);
        return made;
    }();
    return *device;
}

// Once for each world: later its pictures are known.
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
        auto window = QGuiApplication::topLevelWindows().front();
        window->resize(1280, 800);
        while (!window->isExposed() || Screen::Current().size.y < 800)
            QCoreApplication::processEvents();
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
        QCoreApplication::exit();
    };
    QTimer::singleShot(0, measure);
    TheDevice().Run(loop, world);
    managers.Dispose();
    world.CloseScenes();
}
BENCHMARK(OpenLargestCategory)->Iterations(1)->Repetitions(10)->Unit(benchmark::kMillisecond);

} // namespace
