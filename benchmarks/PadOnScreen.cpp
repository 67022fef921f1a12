// Measures a control pad with 60 widgets: how long it takes to open the pad, to drag a widget, to go to the next widget
// in the widget editor, to create the background, and to open the widget library. Only the times of the library include
// rendering. On a machine without a screen, start it with `tests/on-screen.sh`.
#include "DeviceWindow.h"
#include "app/agents/Root.h"
#include "app/pad/PlaySpace.h"
#include "app/pad/layout/Background.h"
#include "engine/core/Clock.h"
#include "engine/services/Input.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/Pointers.h"
#include "qbe/bridge/QBEBridge.h"

#include <benchmark/benchmark.h>

#include <fstream>

using namespace Engine;
using namespace Kinetra;

namespace {

namespace fs = std::filesystem;

constexpr int widgetCount = 60;

// Holds a complete app around one stored activity. The order of the members matters: the loop
// needs the clock, the world needs the loop, and `factory` needs the world, because its argument
// comes from Nursery().
struct Pad {
    DeviceClock clock;
    FrameLoop loop{clock};
    Pointers pointers{loop};
    Keyboard keyboard{loop};
    World world{loop};
    Root& root = world.Scene().AddChild("Root").Add<Root>();
    fs::path folder = fs::temp_directory_path() / "kinetra-pad-benchmark";
    std::shared_ptr<ActivityDirectory> directory;
    std::shared_ptr<Activity> activity;
    WidgetFactory factory;
    Ref<LayoutSpace> pad;

    Pad() : factory(Nursery()) {
        // Removes what an interrupted run may have left, so that the activity starts empty.
        fs::remove_all(folder);
        directory = std::make_shared<ActivityDirectory>(folder / "activity", Common::Guid::New());
        directory->SetSaveStrategy(Programming::SaveStrategy::NormalSave);
        ActivityMetaData data;
        data.LayoutType = LayoutType::Snapping;
        data.IsControllerEditingAllowed = true;
        // The metadata is stored before the Activity is created from the same directory.
        directory->SaveActivityMetaData(data);
        activity = std::make_shared<Activity>(directory);
    }
    ~Pad() {
        // Closes the scenes while the folder and the other members still exist.
        world.CloseScenes();
        fs::remove_all(folder);
    }
    // Runs while the members are being initialized, so it may only use those declared before
    // `factory`. It also sets a fixed screen size, which makes the layout independent of the
    // machine. The disabled canvas is on the object that the factory receives.
    Object& Nursery() {
        TheDevice();
        Screen::Current().size = {2800, 1600};
        auto& nursery = world.Scene().AddChild("New widgets");
        nursery.Add<Canvas>().SetEnabled(false);
        return nursery;
    }

    // Stores widgets of all kinds that the library offers, in rows. With `isOld`, their configurations have the format
    // of older versions of the app.
    void Store(bool isOld) {
        auto variants = GeneratePermutationData(LoadPropertySets());
        std::vector<WidgetItem> items;
        for (int i = 0; i < widgetCount; ++i) {
            // Starts again with the first variant when there are fewer than 60.
            auto& variant = variants[std::size_t(i) % variants.size()];
            WidgetItem item;
            item.WidgetId = variant.WidgetId;
            item.ChannelId = i;
            // Ten widgets a row, 9 units apart, with rows 7 units apart. Widget 23 is in column 3
            // of row 2, at (-17, -6).
            item.Position = {float(i % 10 * 9 - 44), float(i / 10 * 7 - 20), 0};
            items.push_back(item);
            // Either format is stored under the Guid of the item, which links the configuration to
            // its entry in the widget map.
            if (isOld)
                directory->SaveText(WidgetConstants::FileName(WidgetConstants::ConfigurationsFolder, item.Guid),
                                    R"({"color-set": {"primary": "#FFD500", "secondary": "#EDBA00"},
                                        "graphic": {"identifier": "plus"}})");
            else
                WidgetConfigurationWriter::Save(*directory, item.Guid, variant.Configuration);
        }
        WidgetMapWriter::Write(items, *directory);
    }
    // Creates the layout space first, because the handle puts its widgets there. The returned
    // handle is valid until it is passed to Close.
    WidgetsProjectHandle& Open() {
        pad = Instantiate(LayoutSpaceTemplate, world.Scene());
        pad->Open(*activity, {});
        auto& handle = world.Scene().AddChild("Open activity").Add<WidgetsProjectHandle>();
        handle.Open(directory, *pad, factory);
        return handle;
    }
    // Clears the widgets while their layout space still exists. The frame at the end takes up work
    // left over from the destruction, so that it does not count in the next measured round.
    void Close(WidgetsProjectHandle& handle) {
        handle.ClearWidgets();
        handle.GetObject().Destroy();
        pad->GetObject().Destroy();
        loop.RunFrame();
    }
};

void OpenWidgets(benchmark::State& state) {
    Pad pad;
    pad.Store(false);
    pad.Close(pad.Open()); // loads the pictures into the cache, so that the first round is not slower
    for (auto _ : state) {
        state.PauseTiming();
        // Stores the old format again before each round, so that a round does not depend on what
        // an earlier opening did with the files.
        if (state.range(0))
            pad.Store(true);
        state.ResumeTiming();
        auto& handle = pad.Open();
        state.PauseTiming();
        // Checked while the timer is paused. An incomplete pad would give a time that looks too
        // good.
        if (pad.pad->Widgets().size() != widgetCount)
            state.SkipWithError("Widgets are missing");
        pad.Close(handle);
        state.ResumeTiming();
    }
}
BENCHMARK(OpenWidgets)->ArgName("old")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void DragAWidget(benchmark::State& state) {
    Pad pad;
    pad.Store(false);
    auto& handle = pad.Open();
    pad.pad->SetEditMode(true, true);
    for (int i = 0; i < 30; ++i)
        pad.loop.RunFrame();
    auto& widget = *pad.pad->Widgets()[0];
    // Copies the area before anything moves. All later touches are relative to this fixed center,
    // not to the moving widget.
    Area before = widget.Rect().WorldArea();
    Vector2 place = before.Center();
    // Each touch is followed by a frame, so a measured round contains the input and everything
    // that the frame does in response.
    auto touch = [&](DeviceInput::Phase phase, Vector2 where) {
        DeviceInput::Current().Touch(0, phase, where);
        pad.loop.RunFrame();
    };
    // Presses and pulls the widget 60 units to the side before the measurement, so that the start
    // of the drag is not part of it.
    touch(DeviceInput::Phase::Down, place);
    touch(DeviceInput::Phase::Move, place + Vector2{60, 0});
    for (int i = 0; i < 30; ++i)
        pad.loop.RunFrame();
    float way = 0;
    // The finger moves 7 units a round, up to 903, the first value above 900, and then jumps back
    // to 0. Thus the position differs in each round.
    for (auto _ : state)
        touch(DeviceInput::Phase::Move, place + Vector2{way = way > 900 ? 0 : way + 7, 0});
    if (widget.Rect().WorldArea().x == before.x)
        state.SkipWithError("It does not move");
    touch(DeviceInput::Phase::Up, place);
    pad.Close(handle);
}
BENCHMARK(DragAWidget)->Unit(benchmark::kMicrosecond);

void ShowTheNextWidgetInTheEditor(benchmark::State& state) {
    Pad pad;
    pad.Store(false);
    auto& handle = pad.Open();
    // The editor has to be added to the agents before the root can open it below.
    AddWidgetEditor(pad.root.agents);
    std::vector<WidgetDefinitionPtr> definitions;
    for (auto& widget : pad.pad->Widgets())
        definitions.push_back(widget->Definition);
    // Receives all definitions besides the first, so that the button has other widgets to go to.
    pad.root.Open<WidgetEditorControl>({pad.directory, definitions[0], definitions});
    auto& view = *pad.root.GetObject().FindInChildren<WidgetEditorPresentation>();
    for (int i = 0; i < 60; ++i)
        pad.loop.RunFrame();
    // Times only the press of the button. The frame after it runs while the timer is paused, so
    // that each press finds the previous change processed.
    for (auto _ : state) {
        view.rightCycleButton->Submit();
        state.PauseTiming();
        pad.loop.RunFrame();
        state.ResumeTiming();
    }
    pad.Close(handle);
}
BENCHMARK(ShowTheNextWidgetInTheEditor)->Unit(benchmark::kMicrosecond);

void LayTheBackground(benchmark::State& state) {
    Pad pad;
    auto& content = pad.world.Scene().AddChild("Content");
    content.Add<Canvas>();
    CellMatrix free(90, 52, false);
    for (auto _ : state) {
        if (!AddBackgroundTiles(content, "meadow", free))
            state.SkipWithError("There is no background");
        state.PauseTiming();
        // Removes the new tiles, so that each round starts with an empty object. This relies on
        // the tiles being the first child, so nothing else may be added to `content` before them.
        content.Child(0).Destroy();
        pad.loop.RunFrame();
        state.ResumeTiming();
    }
}
BENCHMARK(LayTheBackground)->Unit(benchmark::kMicrosecond);

// Replaces the packaged content by a copy that offers at least `count` widgets in the library.
struct MoreVariants {
    // A copy of the settings at the time of construction, which the destructor puts back.
    Storage usual = Storage::Current();
    fs::path folder = fs::temp_directory_path() / "kinetra-many-variants";

    // Builds the copy from symbolic links, which avoids copying the assets. Only `pad` is a real
    // folder, because its list of widgets is replaced. If it were a link, the new list would be
    // written into the original package.
    explicit MoreVariants(std::size_t count) {
        fs::remove_all(folder);
        fs::create_directories(folder / "pad");
        fs::path assets = usual.package->Location();
        for (auto& entry : fs::directory_iterator(assets))
            if (entry.path().filename() != "pad")
                fs::create_symlink(entry.path(), folder / entry.path().filename());
        std::string list = "custom-controller-widget-overview.json";
        for (auto& entry : fs::directory_iterator(assets / "pad"))
            if (entry.path().filename() != list)
                fs::create_symlink(entry.path(), folder / "pad" / entry.path().filename());
        // Has to read the list before the storage is switched below, while the original package is
        // still current.
        auto sets = LoadPropertySets();
        // Appends copies of the sets from the start of the list until there are enough variants.
        // Each round adds one set, so `i` stays within the list, provided that it is not empty at
        // first.
        for (std::size_t i = 0; GeneratePermutationData(sets).size() < count; ++i)
            sets.push_back(WidgetPropertySet(sets[i]));
        struct List {
            std::vector<WidgetPropertySet> sets;
            void Members(Common::JsonMembers& json) { json("widget-property-sets", sets); }
        };
        // The temporary stream is closed at the end of this statement, so the file is complete
        // before the package is used.
        std::ofstream(folder / "pad" / list) << Common::SerializeToJson(List{sets});
        // Exchanges only the package. The other parts of the storage stay as they were.
        auto storage = usual;
        storage.package = std::make_shared<FolderPackage>(folder);
        Storage::SetCurrent(storage);
    }
    ~MoreVariants() {
        // Switches back before the folder disappears. Deleting the folder removes the links, not
        // the files they point to.
        Storage::SetCurrent(usual);
        fs::remove_all(folder);
    }
};

// Measures the frames while the widget library opens, including rendering. To keep up with the screen, a frame may take
// up to 16 ms.
void OpenTheLibrary(benchmark::State& state) {
    Pad pad;
    MoreVariants more(120);
    AddWidgetLibrary(pad.root.agents);
    MeasureInWindow(pad.loop, pad.world, [&] {
        for (int i = 0; i < 30; ++i)
            pad.loop.RunFrame();
        auto grid = std::make_shared<DiscreteGrid>(1.0f);
        grid->ResizeGrid(26, 16);
        double longest = 0, sum = 0;
        int frames = 0;
        for (auto _ : state) {
            // Opens the library from the loop, so that the work of opening falls into the measured
            // frames.
            pad.loop.Post([&] { pad.root.Open<WidgetLibraryControl>({grid, 48}); });
            for (int i = 0; i < 180; ++i, ++frames) {
                // Takes the CPU time of this thread, so time in which the thread sleeps, such as
                // waiting for the screen, does not count.
                double begin = Milliseconds(CLOCK_THREAD_CPUTIME_ID);
                pad.loop.RunFrame();
                double frame = Milliseconds(CLOCK_THREAD_CPUTIME_ID) - begin;
                longest = std::max(longest, frame);
                sum += frame;
            }
        }
        // 120 is the number requested from MoreVariants above. With fewer widgets, the frame times
        // would not show a full library.
        if (pad.root.GetObject().FindAllInChildren<AbstractWidget>().size() < 120)
            state.SkipWithError("The library is not full");
        state.counters["ms a frame"] = sum / frames;
        state.counters["longest ms"] = longest;
    });
}
// One opening per run, because a second one in the same world could profit from what the first has
// loaded. The five repetitions each build a new pad.
BENCHMARK(OpenTheLibrary)->Iterations(1)->Repetitions(5)->Unit(benchmark::kMillisecond);

} // namespace
