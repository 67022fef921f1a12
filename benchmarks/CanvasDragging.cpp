// A finger on a full canvas: what it costs to take hold of blocks, to move them, and to show where they would go.
#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"
#include "engine/ui/Pointers.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/qbe/canvas/OpenCanvas.h"

#include <benchmark/benchmark.h>

using namespace Programming;
using namespace Engine;

namespace {

struct FullCanvas {
    ManualClock clock;
    FrameLoop loop{clock};
    World world{loop};
    Pointers pointers{loop};
    FixedWidthShaper shaper;
    OpenCanvas canvas{world};

    explicit FullCanvas(std::string_view program) {
        OpenCanvas::Load(program);
        Frame();
        Draw();
    }
    ~FullCanvas() {
        canvas.Close();
        world.CloseScenes();
    }

    void Frame() {
        clock.Advance(0.016);
        loop.RunFrame();
    }
    // As far as it goes without a graphics card.
    static void Draw() {
        for (auto shown : Canvas::InDrawingOrder())
            benchmark::DoNotOptimize(shown->GetDrawList().items.size());
    }
    static void Touch(DeviceInput::Phase phase, Vector2 place) {
        DeviceInput::Current().Touch(0, phase, CameraManager::Instance->WorldToScreenPoint(place));
    }
};

std::string Repeat(std::string_view text, int count) {
    std::string repeated;
    while (count-- > 0)
        repeated += text;
    return repeated;
}

// Ten strips of 50 blocks, with numbers to change.
std::string FiveHundred() {
    return Repeat("Start " + Repeat("TachoMotorSpeed(0, 75) WaitForTime(1:TimerRead) ", 16) + "End; ", 9) + "Start " +
           Repeat("WaitForTime(1) ", 49);
}

// From the finger's first movement to the end of that frame.
void BeginDrag(benchmark::State& state, const std::string& program, std::string_view held) {
    FullCanvas canvas(program);
    state.counters["blocks"] = static_cast<double>(SnapBlockManager::Instance->GetAllSnapBlocks().size());
    for (auto _ : state) {
        state.PauseTiming();
        auto hand = OpenCanvas::Find(held).View->GetWorldPosition() + Vector2{0.3f, -0.3f};
        CameraManager::Instance->SetCurrentPosition(hand);
        canvas.Touch(DeviceInput::Phase::Down, hand);
        canvas.Frame();
        canvas.Draw();
        canvas.Touch(DeviceInput::Phase::Move, hand + Vector2{0, -0.2f});
        state.ResumeTiming();
        canvas.loop.Input();
        state.PauseTiming();
        if (!SnapBlockManager::Instance->AnyBlocksDragged())
            state.SkipWithError("The finger holds nothing.");
        canvas.Frame();
        canvas.Touch(DeviceInput::Phase::Up, hand);
        canvas.Frame();
        canvas.Draw();
        state.ResumeTiming();
    }
}
void TakeHoldAmongFiveHundred(benchmark::State& state) {
    BeginDrag(state, FiveHundred(), "End");
}
BENCHMARK(TakeHoldAmongFiveHundred)->Unit(benchmark::kMillisecond);
void TakeHoldOfAnEmptyLoop(benchmark::State& state) {
    BeginDrag(state, FiveHundred() + "; CountLoop(3)[]", "CountLoop");
}
BENCHMARK(TakeHoldOfAnEmptyLoop)->Unit(benchmark::kMillisecond);

// What a step back needs: the canvas as text, and blocks from it, drawn.
void StoreFiveHundred(benchmark::State& state) {
    FullCanvas canvas(FiveHundred());
    std::size_t length = 0;
    for (auto _ : state)
        length = CanvasContent::Current().GetCanvasAsJson().size();
    state.counters["characters"] = static_cast<double>(length);
}
BENCHMARK(StoreFiveHundred)->Unit(benchmark::kMillisecond);
void BringBackFiveHundred(benchmark::State& state) {
    FullCanvas canvas(FiveHundred());
    auto stored = CanvasContent::Current().GetCanvasAsJson();
    for (auto _ : state) {
        CanvasContent::Current().LoadCanvas(stored, "");
        canvas.Draw();
        state.PauseTiming();
        canvas.Frame();
        state.ResumeTiming();
    }
}
BENCHMARK(BringBackFiveHundred)->Unit(benchmark::kMillisecond);

// With 200 blocks in hand, among 500.
struct Held : FullCanvas {
    Vector2 hand = OpenCanvas::Find("CountLoop").View->GetWorldPosition() + Vector2{0.3f, -0.3f};

    Held() : FullCanvas("CountLoop(3)[] " + Repeat("WaitForTime(1) ", 199) + "; " + FiveHundred()) {
        CameraManager::Instance->SetCurrentPosition(hand);
        Touch(DeviceInput::Phase::Down, hand);
        Frame();
    }
    void MoveTo(Vector2 place) {
        Touch(DeviceInput::Phase::Move, place);
        loop.Input();
        if (!SnapBlockManager::Instance->AnyBlocksDragged())
            throw std::logic_error("The finger holds nothing.");
    }
};

void MoveTwoHundred(benchmark::State& state) {
    Held canvas;
    Vector2 far = canvas.hand + Vector2{0, 5};
    float way = 0;
    for (auto _ : state)
        canvas.MoveTo(far + Vector2{0, way += 0.001f});
}
BENCHMARK(MoveTwoHundred)->Unit(benchmark::kMillisecond);

void DrawTwoHundredMoved(benchmark::State& state) {
    Held canvas;
    Vector2 far = canvas.hand + Vector2{0, 5};
    float way = 0;
    for (auto _ : state) {
        state.PauseTiming();
        canvas.MoveTo(far + Vector2{0, way += 0.001f});
        state.ResumeTiming();
        canvas.Draw();
    }
}
BENCHMARK(DrawTwoHundredMoved)->Unit(benchmark::kMillisecond);

// From one gap to the next and back: each time the blocks there make room for all that is held.
void PreviewTwoHundred(benchmark::State& state) {
    Held canvas;
    auto& start = OpenCanvas::Find("Start");
    Vector2 gap = start.View->GetWorldPosition() + Vector2{1.86f, 0} + Vector2{0.3f, -0.3f};
    bool first = true;
    for (auto _ : state)
        canvas.MoveTo(gap + Vector2{(first = !first) ? 0.0f : 3.0f, 0});
}
BENCHMARK(PreviewTwoHundred)->Unit(benchmark::kMillisecond);

} // namespace
