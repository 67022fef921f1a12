// A value on its way from the running program to a widget of the control pad and back, and the search for a free place
// on a full pad.
#include "app/grid/DiscreteGrid.h"
#include "app/pad/widgets/WidgetKinds.h"
#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"
#include "engine/scene/World.h"
#include "engine/services/Storage.h"
#include "engine/ui/Canvas.h"
#include "qbe/execution/EventSubscriber.h"
#include "tests/engine/PlainPictureCodec.h"

#include <benchmark/benchmark.h>

using namespace Kinetra;

namespace {

struct Pictures final : PlainPictureCodec {
    std::optional<Engine::Vector2> SizeOf(std::string_view) override { return Engine::Vector2{64, 64}; }
};

template <class Value>
void ShowAValue(benchmark::State& state, int kind, Value one, Value other) {
    Engine::Storage::SetCurrent({std::make_shared<Engine::FolderPackage>(ASSETS), {}, {}});
    Pictures pictures;
    Engine::ManualClock clock;
    Engine::FrameLoop loop(clock);
    Engine::World world(loop);
    auto& canvas = world.Scene().AddChild("Canvas");
    canvas.Add<Engine::Canvas>();
    WidgetFactory factory(canvas);
    auto& widget = *factory.Create(kind);
    widget.BindToChannel(1);
    widget.ApplyConfiguration({});
    widget.Initialize();
    loop.RunFrame();

    std::int64_t heard = 0;
    Programming::EventSubscriber<Value> program(1, [&](const Value&) { ++heard; });
    heard = 0;
    Programming::EventTrigger<Value> trigger(1);
    bool isOne = false;
    for (auto _ : state)
        trigger.TriggerEvent((isOne = !isOne) ? one : other);
    if (heard < std::int64_t(state.iterations()))
        state.SkipWithError("The program hears nothing");
}
BENCHMARK_CAPTURE(ShowAValue, OnAButton, 503, true, false);
BENCHMARK_CAPTURE(ShowAValue, OnASlider, 505, 70.0f, -70.0f);

void SearchAFullPad(benchmark::State& state) {
    DiscreteGrid grid(1);
    grid.ResizeGrid(140, 68);
    MockGridItem everything(CellMatrix(140, 68));
    grid.Place(everything, {-70, -34});
    CellMatrix widget(3, 3);
    for (auto _ : state)
        if (TrySpiralPlace(grid, widget))
            state.SkipWithError("There is no place");
}
BENCHMARK(SearchAFullPad);

} // namespace
