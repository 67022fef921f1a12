// Measures the longest frame while a dialog, card or panel opens in a real window, for the first and for the second
// time. "first work" and "second work" count only the CPU time of the main thread. To keep up with the screen, a
// frame may take up to 16 ms. On a machine without a screen, start it with `tests/on-screen.sh`.
#include "AppWindow.h"
#include "app/activity/BlockHelp.h"
#include "app/activity/CompositeBlock.h"
#include "app/agents/ParentalGate.h"
#include "app/dialogs/ConfirmationDialog.h"
#include "app/dialogs/Naming.h"
#include "app/dialogs/NotificationViews.h"
#include "app/dialogs/OptionRow.h"
#include "app/dialogs/SelectionDialog.h"
#include "app/grid/WidgetId.h"
#include "app/pad/editor/WidgetEditor.h"
#include "app/pad/library/WidgetLibrary.h"

#include <benchmark/benchmark.h>

using namespace Engine;
using namespace Kinetra;

namespace {

// Opens one kind of dialog, card or panel twice in a running app and keeps the longest of the 40
// frames that follow each opening. `Open` picks an entry of `openers` by the benchmark's argument
// and calls it inside `Measure`, which has to create `cards` first because some openers use it.
// The results go into counters, since the time that the benchmark itself reports covers both
// openings together. `RowOfOptions` needs no app: it builds its row on a bare canvas and times the
// building and the layout.
struct OpenApp : AppWindow {
    std::optional<Common::NotificationPresenter> cards;

    // Hides the method of the base class and adds to it. `cards` can be filled only in here,
    // because its factory takes `wayBack` from `root`.
    void Measure(const std::function<void()>& measure) {
        AppWindow::Measure([&] {
            cards.emplace(std::make_shared<KinetraNotificationViewFactory>(root->wayBack));
            Longest(60);
            measure();
        });
    }
    // Returns the options with which the widget editor opens. All properties of the widget can be edited.
    CreateWidgetEditorOptions Widget() const {
        auto directory = std::make_shared<ActivityDirectory>(path / "Pad");
        auto widget = WidgetPersistence({}).Create(WidgetId::WideButton, {});
        WidgetConfiguration all;
        all.IsColorCustomizable = all.IsAddressEditable = all.IsGraphicCustomizable = all.IsValueTypeCustomizable =
            all.IsReturnToZeroCustomizable = all.IsInstantResetCustomizable = true;
        // Two color sets and two graphics give the editor more than one entry to show for each.
        // Both color sets are copies of the same one.
        all.ColorSets.resize(2, WidgetProperties::WidgetColorSets.front().second);
        all.Graphics.resize(2);
        // The editor receives the directory and the widget, but not `all`. The configuration must
        // therefore be stored under the GUID of the widget before the editor opens.
        directory->SaveWidgetConfiguration(widget->GetGuid(), all);
        return {directory, widget, {widget}};
    }
};

// `open` is a plain function pointer, so the lambdas in the table cannot capture anything. They
// reach what they need through `app`.
struct Opener {
    const char* name;
    void (*open)(OpenApp& app);
};
// The position in this table is the argument of the benchmark: 0 opens the question and 10 the
// widget library. A new entry is measured without further changes, because the registration takes
// its range from the size of the table.
constexpr Opener openers[]{
    {"question",
     [](OpenApp& app) {
         app.root->Open<ConfirmationDialogControl>({.Header = "Sure?", .BodyText = "Text", .Yes = "Yes", .No = "No"});
     }},
    {"card",
     [](OpenApp& app) {
         app.cards->Show<NotificationView>(std::make_shared<NotificationData>(NotificationData{.ShowCloseButton = true,
                                                                                               .HeaderText = "Sure?",
                                                                                               .BodyText = "Text",
                                                                                               .OkButtonText = "Yes",
                                                                                               .CancelButtonText = "No",
                                                                                               .IsDeleting = true}),
                                           false);
     }},
    {"failure", [](OpenApp& app) { ShowFailure(*app.cards, "It did not work"); }},
    {"legal card",
     [](OpenApp& app) {
         PolicyTexts texts(app.services->texts);
         LegalContent content{
             "Terms", {}, {texts.GetContentFor(Policy::TermsOfUse), texts.GetContentFor(Policy::Privacy)}};
         app.cards->Show<LegalConsentView>(std::make_shared<LegalConsentData>(LegalConsentData{{}, content, "Yes"}),
                                           false);
     }},
    {"gate", [](OpenApp& app) { ParentalGate::Request(*app.root, [] {}); }},
    {"selection",
     [](OpenApp& app) {
         app.root->Open<SelectionDialogControl>({.Selectables = {{"One", {}, 1}, {"Two", {}, 2}}, .Header = "Level"});
     }},
    {"name",
     [](OpenApp& app) {
         app.root->Open<WidgetNamingControl>({"Crane", true});
     }},
    {"help", [](OpenApp& app) { app.root->Open<BlockHelpControl>()->ShowHelpForBlock("WaitForTime"); }},
    {"own block",
     [](OpenApp& app) {
         // The callbacks do nothing, because the benchmark only opens the editor and never
         // completes it.
         app.root->Open<CompositeBlockEditorControl>({"Flow", {}, true, [](auto&) {}, [](auto) {}});
     }},
    {"widget editor", [](OpenApp& app) { app.root->Open<WidgetEditorControl>(app.Widget()); }},
    {"widget library",
     [](OpenApp& app) {
         auto grid = std::make_shared<DiscreteGrid>(1);
         grid->ResizeGrid(40, 24);
         app.root->Open<WidgetLibraryControl>({grid, 48});
     }},
};

void Open(benchmark::State& state) {
    OpenApp app;
    auto& opener = openers[state.range(0)];
    state.SetLabel(opener.name);
    auto measure = [&](const std::string& time) {
        // Both clocks start before the opener is called, so its own work counts towards the first
        // frame.
        double began = Milliseconds(CLOCK_MONOTONIC), workBegan = Milliseconds(CLOCK_THREAD_CPUTIME_ID);
        opener.open(app);
        for (int i = 0; i < 40; ++i) {
            app.loop.RunFrame();
            auto keep = [&](const std::string& name, double& before, clockid_t clock) {
                // A new counter starts at 0, and `longest` refers to its value directly. If
                // `before` is 118 and `now` is 130, the frame took 12 ms, and `before` becomes 130
                // for the next frame. The counter changes only if 12 exceeds the longest frame so
                // far.
                double now = Milliseconds(clock), &longest = state.counters[name].value;
                longest = std::max(longest, now - std::exchange(before, now));
            };
            // This clock also runs while the thread waits, so this counter can be much higher than
            // the one for the work.
            keep(time, began, CLOCK_MONOTONIC);
            keep(time + " work", workBegan, CLOCK_THREAD_CPUTIME_ID);
        }
    };
    // The whole benchmark loop runs inside the callback, because the openers need the open window
    // and the cards.
    app.Measure([&] {
        for (auto _ : state) {
            measure("first");
            measure("second");
        }
    });
}
// One iteration is essential: in a second one, "first" would measure something that had already
// been opened twice.
BENCHMARK(Open)->DenseRange(0, std::size(openers) - 1)->Iterations(1)->Unit(benchmark::kMillisecond);

// Measures how long it takes to build a row of 100 options, like the row in which users choose the channel number of a
// widget.
void RowOfOptions(benchmark::State& state) {
    TheDevice();
    DeviceClock clock;
    FrameLoop loop(clock);
    World world(loop);
    auto& canvas = world.Scene().AddChild("Canvas");
    canvas.Add<Canvas>();
    for (auto _ : state) {
        auto built = OptionStrip();
        // `row` is used after `Take` has handed the object to the canvas, which then keeps the row
        // alive until it is destroyed below.
        auto& row = built.view;
        canvas.AddChild(built.Take());
        for (int address = 0; address < 100; ++address) {
            auto text = std::to_string(address);
            row.Add(text, TextOption(text), {});
        }
        row.Choose("50");
        // The options get their places only in the layout, so it belongs to the measured time and
        // must come before the check.
        SettleLayout(canvas);
        state.PauseTiming();
        // There are 99 options before the last one, so it must start at least 99 times
        // `OptionSize` from the left. Gaps between the options only move it further.
        if (row.OptionOf("99")->Rect().AnchoredPosition().x < 99 * OptionSize)
            state.SkipWithError("The last one is not in its place");
        // Removes the row outside the timing, so that the next round does not lay out two rows.
        row.GetObject().Destroy();
        loop.RunFrame();
        state.ResumeTiming();
    }
}
BENCHMARK(RowOfOptions)->Unit(benchmark::kMicrosecond);

} // namespace
