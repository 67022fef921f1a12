// Measures how long it takes to pass values from the running program to most kinds of widgets and back, and to
// search for a free place on a full pad. On a machine without a screen, start it with `tests/on-screen.sh`.
#include "DeviceWindow.h"
#include "app/grid/DiscreteGrid.h"
#include "app/pad/widgets/WidgetKinds.h"
#include "engine/core/Clock.h"
#include "engine/ui/Canvas.h"
#include "qbe/execution/EventSubscriber.h"

#include <benchmark/benchmark.h>

using namespace Kinetra;

static std::int64_t allocations = 0;

void* operator new(std::size_t size) {
    ++allocations;
    if (auto memory = std::malloc(size))
        return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
void operator delete(void* memory, std::size_t /*size*/) noexcept {
    std::free(memory);
}

namespace {

// Measures a frame in which the program sends a thousand values to a widget.
template <class Value>
void ShowValues(benchmark::State& state, int kind, const Value& one, const Value& other) {
    TheDevice();
    Engine::ManualClock clock;
    Engine::FrameLoop loop(clock);
    Engine::World world(loop);
    auto& canvas = world.Scene().AddChild("Canvas").Add<Engine::Canvas>();
    WidgetFactory factory(canvas.GetObject());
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
    std::int64_t allocated = 0;
    for (auto _ : state) {
        auto before = allocations;
        // Sends two values in turn. Their total number is odd, so each frame ends with a different value than the one
        // before. Otherwise the widget would not have to change, and drawing it would not be measured.
        for (int i = 0; i <= 1000; ++i)
            trigger.TriggerEvent((isOne = !isOne) ? one : other);
        allocated += allocations - before;
        clock.Advance(0.02);
        loop.RunFrame();
        auto& drawn = canvas.GetDrawList();
        benchmark::DoNotOptimize(drawn);
    }
    state.counters["allocations a frame"] = double(allocated) / double(state.iterations());
    if (heard < std::int64_t(state.iterations()) * 1000)
        state.SkipWithError("The program hears nothing");
}

template <class Value>
void Add(std::initializer_list<int> kinds, const Value& one, const Value& other) {
    for (int kind : kinds)
        benchmark::RegisterBenchmark(("ShowValues/" + std::to_string(kind)).c_str(), ShowValues<Value>, kind, one,
                                     other)
            ->Unit(benchmark::kMicrosecond);
}

const int added = [] {
    using namespace WidgetId;
    using Pair = std::pair<int, float>;
    Add({Button, WideButton, Toggle, RandomLamps, Charge, Cup}, true, false);
    Add({Slider, HorizontalSlider, PlusMinus, MultiStateButton, SmallDial, Dial, Gauge, GaugeWithLights, Bar,
         NumberDisplay, Odometer, Lamp, LitSticker, Digit, Elevator, GearBox, Radio, HauntedWindow},
        70.0f, 1.0f);
    Add({Joystick, LandscapeJoystick}, Engine::Vector2{50, 20}, Engine::Vector2{-50, 0});
    Add({Speedometer, RunningLights, TwoBars, Windshield, Door, Fog, Mud}, Pair(0, 1.0f), Pair(1, 3.0f));
    return 0;
}();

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
