// Measures whole frames, without rendering, while a list of 1,000 rows is scrolled or one of its rows is dragged.
#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"
#include "engine/scene/World.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Pointers.h"
#include "foundation/ui/lists/DraggableScrollRect.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace {

// Both benchmarks build the same list and then act as the finger themselves: each round calls a
// drag method directly and runs one frame. The clock advances only in `Frame`, by 16 ms each time,
// so the steps in time do not depend on the speed of the machine.
constexpr int rowCount = 1000;

struct Scene {
    ManualClock clock;
    FrameLoop loop{clock};
    Pointers pointers{loop};
    World world{loop};
    Object& root = world.Scene().AddChild("canvas");
    Common::DraggableScrollRect* list = nullptr;

    Scene() {
        root.Add<Canvas>();
        auto& view = root.AddChild("list");
        view.Rect().Stretch();
        auto& content = view.AddChild("content");
        // Anchors and pivot lie on the upper edge, so the content grows downwards as rows are
        // added.
        content.Rect().SetAnchors({0, 1}, {1, 1});
        content.Rect().SetPivot({0.5f, 1});
        content.Add<Column>(LineStyle{.expandWidth = true});
        list = &view.Add<Common::DraggableScrollRect>();
        list->SetContent(&content);
        list->SetMaxDraggableIndex(rowCount);
        for (int i = 0; i < rowCount; ++i) {
            auto& row = world.Scene().AddChild("row");
            row.Add<LayoutElement>(LayoutSizes{.minimumHeight = 100});
            row.AddChild("icon");
            row.AddChild("label");
            list->AddElement(row.Add<Common::DraggableView>());
        }
        // Runs a first frame with the new rows, so that the benchmarks do not time it.
        Frame();
    }
    void Frame() {
        clock.Advance(0.016);
        loop.RunFrame();
    }
};

void Scroll(benchmark::State& state) {
    Scene scene;
    auto finger = std::make_shared<Pointer>();
    finger->isDown = true;
    scene.list->BeginDrag(*finger);
    int step = 0;
    for (auto _ : state) {
        // Moves the finger by 30 in each round, up to 2999 * 30 = 89,970. Then it jumps back to 0.
        // The rows are at least 100,000 high together.
        finger->position.y = static_cast<float>(step++ % 3000) * 30;
        scene.list->Drag(*finger);
        scene.Frame();
    }
}
BENCHMARK(Scroll)->Unit(benchmark::kMicrosecond);

void DragRow(benchmark::State& state) {
    Scene scene;
    auto& row = *scene.list->GetElements().front();
    row.OnViewBeginsDrag(row);
    int step = 0;
    for (auto _ : state) {
        // The height falls from 1000 to 100 in steps of 100, the minimum height of a row, and then
        // starts again.
        row.OnViewDrag(row, {500, 1000 - 100 * static_cast<float>(step++ % 10)});
        scene.Frame();
    }
}
BENCHMARK(DragRow)->Unit(benchmark::kMicrosecond);

} // namespace
