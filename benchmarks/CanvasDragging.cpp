// Measures how long it takes on a full canvas to pick up blocks, to move them, to preview a drop, and to undo a change.
#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"
#include "engine/ui/Pointers.h"
#include "qbe/canvas/undo/UndoRedoListener.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/qbe/canvas/OpenCanvas.h"

#include <benchmark/benchmark.h>
#include <malloc.h>
#include <random>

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
    // Builds the draw lists, but renders nothing, so that no graphics card is needed.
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

// Returns a program of 500 blocks, in ten strips. Most of the blocks have inputs for numbers.
std::string FiveHundred() {
    return Repeat("Start " + Repeat("TachoMotorSpeed(0, 75) WaitForTime(1:TimerRead) ", 16) + "End; ", 9) + "Start " +
           Repeat("WaitForTime(1) ", 49);
}

// Measures how long it takes to handle the first movement of the finger, which picks up the blocks.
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

// Measures undo and redo. Each of them creates all 500 blocks again.
void UndoAndRedoFiveHundred(benchmark::State& state) {
    FullCanvas canvas(FiveHundred());
    auto& steps = *UndoRedoListener::Instance;
    CanvasContent::Current().RecordStep();
    for (auto _ : state) {
        if (steps.HasUndoActions())
            steps.Undo();
        else
            steps.Redo();
        canvas.Draw();
        state.PauseTiming();
        canvas.Frame();
        state.ResumeTiming();
    }
}
BENCHMARK(UndoAndRedoFiveHundred)->Unit(benchmark::kMillisecond);

// Measures the memory of 1,000 undo steps for a program with random numbers.
void KeepThousandSteps(benchmark::State& state) {
    std::mt19937 random(1);
    auto number = [&](int below) { return std::to_string(random() % below); };
    std::string program;
    for (int strip = 0; strip < 300; ++strip) {
        program += strip ? "; Start" : "Start";
        for (int i = 0; i < 6; ++i)
            program += " TachoMotorSpeed(" + number(100) + ", " + number(100) + ") WaitForTime(" + number(100) + "." +
                       number(10) + ":PlusOperator(" + number(1000) + ", " + number(1000) + "))";
    }
    FullCanvas canvas(program);
    for (auto _ : state) {
        auto before = mallinfo2().uordblks;
        for (int i = 0; i < 1000; ++i)
            CanvasContent::Current().RecordStep();
        state.counters["megabytes"] = static_cast<double>(mallinfo2().uordblks - before) / 1e6;
    }
    state.counters["characters"] = static_cast<double>(CanvasContent::Current().GetCanvasAsJson().size());
}
BENCHMARK(KeepThousandSteps)->Iterations(1)->Unit(benchmark::kMillisecond);

// A finger that holds 200 blocks, on a canvas with 500 others.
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

// Measures the preview of a drop while the finger moves back and forth between two gaps of a strip. Each time, the
// blocks of the strip make room for all blocks that the finger holds.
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
