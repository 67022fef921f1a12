// Measures how long it takes to build a canvas with 10,000 images, as many as a large program has, and to change a
// small part of the canvas.
#include "tests/engine/FixedWidthShaper.h"

#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"
#include "engine/scene/World.h"
#include "engine/ui/Template.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace {

// Each benchmark makes its own scene and times one operation on it: building, destroying or
// copying the whole tree, or asking the canvas for its draw list after one change or none. `List`
// puts a column of rows into the same kind of scene, and its benchmarks time layout passes
// instead. Work that only prepares or clears a scene comes before the loop or while the timing is
// paused.
constexpr int nodeCount = 500, imageCount = 20;

// The order of the members matters: the loop refers to the clock, the world to the loop, and
// `root` lives in the world. They are destroyed in reverse order.
struct Scene {
    ManualClock clock;
    FrameLoop loop{clock};
    World world{loop};
    FixedWidthShaper shaper;
    Object& root = world.Scene().AddChild("canvas");
    Canvas& canvas = root.Add<Canvas>();
    SpritePtr sprite = [] {
        auto made = std::make_shared<Sprite>();
        made->size = {64, 64};
        // The borders take 20 of the 64 units on each side, which leaves 24 × 24 in the middle.
        made->border = {20, 20, 20, 20};
        return made;
    }();

    // The node belongs to no canvas until the caller passes it on to `AddChild`.
    std::unique_ptr<Object> MakeNode(int number) {
        auto node = std::make_unique<Object>("node");
        node->Rect().SetSize({400, 160});
        for (int i = 0; i < imageCount; ++i) {
            auto& part = node->AddChild("part");
            part.Rect().Stretch(static_cast<float>(i), 2, 3, 4);
            auto& image = part.Add<Image>(ImageLook{.sprite = sprite});
            // The blue part rises from 0 for the first image to 19 / 20 = 0.95 for the last, so no
            // two images of a node have the same color.
            image.SetColor({1, 0.5f, static_cast<float>(i) / imageCount, 1});
        }
        node->AddChild("label").Add<Text>("Node " + std::to_string(number));
        return node;
    }

    void Fill() {
        for (int i = 0; i < nodeCount; ++i) {
            auto& node = root.AddChild(MakeNode(i));
            // Places the nodes in 20 lines of 25, with gaps of 10. Node 27, for example, has 27 %
            // 25 = 2 and 27 / 25 = 1, which gives (820, 170).
            node.Rect().SetAnchoredPosition({static_cast<float>(i % 25) * 410, static_cast<float>(i / 25) * 170});
        }
    }
};

void BuildEverything(benchmark::State& state) {
    Scene scene;
    for (auto _ : state) {
        scene.Fill();
        benchmark::DoNotOptimize(scene.canvas.GetDrawList().items.size());
        state.PauseTiming();
        // The loop ends only because `Destroy` lowers the child count at once. `Fill` adds to what
        // is there, so the canvas must be empty before the next round.
        while (scene.root.ChildCount() > 0)
            scene.root.Child(scene.root.ChildCount() - 1).Destroy();
        scene.loop.RunFrame();
        state.ResumeTiming();
    }
}
BENCHMARK(BuildEverything)->Unit(benchmark::kMillisecond);

void DestroyEverything(benchmark::State& state) {
    Scene scene;
    for (auto _ : state) {
        state.PauseTiming();
        scene.Fill();
        state.ResumeTiming();
        while (scene.root.ChildCount() > 0)
            scene.root.Child(scene.root.ChildCount() - 1).Destroy();
        // The clean-up is part of the measured time here, unlike in `BuildEverything`.
        scene.loop.CleanUp();
    }
}
BENCHMARK(DestroyEverything)->Unit(benchmark::kMillisecond);

void CopyEverything(benchmark::State& state) {
    Scene scene;
    scene.Fill();
    for (auto _ : state)
        benchmark::DoNotOptimize(scene.root.Copy());
}
BENCHMARK(CopyEverything)->Unit(benchmark::kMillisecond);

void ChangeOneNode(benchmark::State& state) {
    Scene scene;
    scene.Fill();
    float width = 400;
    for (auto _ : state) {
        // The width grows in each round, to 401, 402 and so on, so that each round really changes
        // the node.
        scene.root.Child(7).Rect().SetSize({++width, 160});
        benchmark::DoNotOptimize(scene.canvas.GetDrawList().items.size());
    }
}
BENCHMARK(ChangeOneNode)->Unit(benchmark::kMillisecond);

void ChangeNothing(benchmark::State& state) {
    Scene scene;
    // Nothing asks for the draw list before the loop, so the first round also pays for building
    // it.
    scene.Fill();
    for (auto _ : state)
        benchmark::DoNotOptimize(scene.canvas.GetDrawList().items.size());
}
BENCHMARK(ChangeNothing);

// A long list whose rows have a picture and two texts.
struct List : Scene {
    Object& rows = root.AddChild("rows");

    List() {
        rows.Rect().SetSize({800, 0});
        rows.Add<Column>(LineStyle{.spacing = 10, .expandWidth = true});
        rows.Add<SizeFitter>(FittedAxes{.height = true});
        for (int i = 0; i < nodeCount; ++i)
            rows.AddChild(Node{
                "row",
                Row({.spacing = 10}),
                Node{"icon", Image({.sprite = sprite}), LayoutElement({.minimumWidth = 60})},
                Node{
                    "texts",
                    Column(),
                    Node{"name", Text("Row " + std::to_string(i))},
                    Node{"state", Text("as it was made")},
                },
            }
                              .Take());
    }
};

void SettleList(benchmark::State& state) {
    List list;
    for (auto _ : state) {
        // Marks the groups again in each round, because the previous layout pass has already
        // settled them.
        for (auto group : list.root.FindAllInChildren<LayoutGroup>())
            group->MarkStale();
        list.loop.Layout();
    }
}
BENCHMARK(SettleList)->Unit(benchmark::kMillisecond);

void ChangeOneRow(benchmark::State& state) {
    List list;
    // Settles the new list before the timing starts. Otherwise the first round would include the
    // layout of all 500 rows.
    list.loop.Layout();
    auto text = list.rows.Child(7).FindInChildren<Text>();
    int number = 0;
    for (auto _ : state) {
        text->SetText(std::to_string(++number));
        list.loop.Layout();
    }
}
BENCHMARK(ChangeOneRow)->Unit(benchmark::kMillisecond);

} // namespace
