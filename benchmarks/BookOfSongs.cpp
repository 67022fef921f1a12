// Measures a book of songs on a control pad: what it costs to send its values to the program in each frame, to open
// it, and to turn its pages. On a machine without a screen, start it with `tests/on-screen.sh`.
#include "DeviceWindow.h"
#include "app/pad/widgets/WidgetKinds.h"
#include "app/pad/widgets/book/NoteBookWidget.h"
#include "engine/core/Clock.h"
#include "engine/ui/Canvas.h"

#include <benchmark/benchmark.h>

#include <map>
#include <thread>

using namespace Engine;
using namespace Kinetra;

namespace {

struct Pad {
    DeviceClock clock;
    FrameLoop loop{clock};
    Pointers pointers{loop};
    World world{loop};
    Object& canvas = world.Scene().AddChild("Pad");
    WidgetFactory factory{canvas};

    Pad() {
        TheDevice();
        canvas.Add<Canvas>();
    }
    ~Pad() { world.CloseScenes(); }

    NoteBookWidget& Open(int songs, int tempos = 1) {
        auto& book = dynamic_cast<NoteBookWidget&>(*factory.Create(WidgetId::SongBookToListen));
        for (int i = 1; i <= songs; ++i)
            book.musicSheets.push_back({"Song " + std::to_string(i), "Composer", 36,
                                        std::vector<float>(std::size_t(tempos), 120),
                                        std::vector<int>(std::size_t(tempos), i), "", 0});
        book.BindToChannel(1);
        book.ApplyConfiguration({});
        book.Initialize();
        return book;
    }
};

// Measures how long the book takes to send its values to the program. The argument is the number of blocks that receive
// the values.
void TellTheProgram(benchmark::State& state) {
    Pad pad;
    auto& book = pad.Open(2, 20);
    std::vector<std::map<int, float>> heard(std::size_t(state.range(0)));
    std::vector<Programming::EventSubscriber<KeyChannel::Pair>> blocks;
    for (auto& values : heard)
        blocks.emplace_back(1, [&values](const KeyChannel::Pair& pair) { values[pair.first] = pair.second; });
    Programming::EventTrigger<KeyChannel::Pair>(1).TriggerEvent(
        KeyChannel::Pair(NoteBookWidget::CommandKey, BookCommand::QueueAllSongs));
    Programming::EventTrigger<KeyChannel::Pair>(1).TriggerEvent(
        KeyChannel::Pair(NoteBookWidget::CommandKey, BookCommand::TurnToNextSong));
    while (book.pages->IsPageTurning()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        pad.loop.RunFrame();
    }
    for (auto _ : state)
        book.Publish();
    if (heard[0].size() != 48)
        state.SkipWithError("The blocks hear something else");
}
BENCHMARK(TellTheProgram)->Arg(1)->Arg(40)->Unit(benchmark::kMicrosecond);

void Open(benchmark::State& state) {
    Pad pad;
    for (auto _ : state) {
        auto& book = pad.Open(30);
        state.PauseTiming();
        book.Dispose();
        pad.loop.RunFrame();
        state.ResumeTiming();
    }
}
BENCHMARK(Open)->Unit(benchmark::kMillisecond);

// Measures the frames while the book turns from its first page to the given double page and back, with rendering. To
// keep up with the screen, a frame may take up to 16 ms.
void TurnPages(benchmark::State& state) {
    Pad pad;
    MeasureInWindow(pad.loop, pad.world, [&] {
        auto& book = pad.Open(30);
        for (int i = 0; i < 30; ++i)
            pad.loop.RunFrame();
        double longest = 0, sum = 0;
        int frames = 0, target = int(state.range(0));
        for (auto _ : state) {
            book.pages->TurnToIndex(book.pages->CurrentDoublePageIndex() == 0 ? target : 0);
            while (book.pages->IsPageTurning()) {
                double begin = Milliseconds(CLOCK_THREAD_CPUTIME_ID);
                pad.loop.RunFrame();
                double frame = Milliseconds(CLOCK_THREAD_CPUTIME_ID) - begin;
                longest = std::max(longest, frame);
                sum += frame;
                ++frames;
            }
        }
        state.counters["ms a frame"] = sum / frames;
        state.counters["longest ms"] = longest;
    });
}
BENCHMARK(TurnPages)->Arg(1)->Arg(5)->Arg(32)->Iterations(4)->Unit(benchmark::kMillisecond);

} // namespace
