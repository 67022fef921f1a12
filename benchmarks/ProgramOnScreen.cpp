// A large program in a real window, up to the shown picture: how long one waits for it, and how long for each step of
// panning and zooming. "Time" is what passes, "CPU" what the main thread works. Needs a screen: `tests/on-screen.sh`.
#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"
#include "engine/scene/World.h"
#include "engine/services/Screen.h"
#include "engine/services/Storage.h"
#include "engine/ui/Template.h"
#include "platform/Device.h"

#include <QGuiApplication>
#include <QTimer>
#include <QWindow>
#include <benchmark/benchmark.h>

using namespace Engine;

namespace {

// The pieces of blocks: white faces with a black lower edge.
struct Skins : IPackage {
    static std::string Svg(int width, int height, const std::string& shape) {
        auto size = std::to_string(width) + " " + std::to_string(height);
        return "<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 " + size + "'><g>" + shape +
               "</g><g fill='#fff' transform='scale(1 .954)'>" + shape + "</g></svg>";
    }
    std::optional<std::string> Read(std::string_view path) const override {
        if (path == "catalogue.txt")
            return "border=4,30,4,22 filler.svg\nborder=22,30,8,22 left.svg\nborder=22 tab.svg\n";
        if (path == "left.svg")
            return Svg(45, 152,
                       "<path d='M20 0H45V152H20A20 20 0 0 1 0 132V98A22 22 0 0 0 0 56V20A20 20 0 0 1 20 0'/>");
        if (path == "filler.svg")
            return Svg(20, 152, "<path d='M0 0H20V152H0Z'/>");
        if (path == "socket.svg")
            return Svg(60, 152, "<path d='M0 0H60V152H52A22 22 0 0 0 8 152H0Z'/>");
        if (path == "end.svg")
            return Svg(54, 152,
                       "<path d='M0 0H18A20 20 0 0 1 38 20V57.4A20 20 0 0 1 38 96.6V132A20 20 0 0 1 18 152H0Z'/>");
        if (path == "tab.svg")
            return Svg(120, 76,
                       "<path d='M18 14H41A20 20 0 0 1 79 14H102A18 18 0 0 1 120 32V58A18 18 0 0 1 102 76H18"
                       "A18 18 0 0 1 0 58V32A18 18 0 0 1 18 14'/>");
        // Icons differ by their numbers.
        return Svg(92, 92, "<circle cx='46' cy='46' r='" + std::string(path.substr(4, 2)) + "'/>");
    }
    std::vector<std::string> List(std::string_view) const override { return {}; }
};

Placement At(float x, float y, float width, float height) {
    return Anchored(Place::TopLeft, width, height, x, y);
}

struct Program {
    static Platform::Device& TheDevice() {
        static int argumentCount = 1;
        static char name[] = "benchmark", *arguments[] = {name, nullptr};
        static auto device = new Platform::Device(argumentCount, arguments);
        static bool prepared = [] {
            auto storage = Storage::Current();
            storage.package = std::make_shared<Skins>();
            Storage::SetCurrent(storage);
            return true;
        }();
        benchmark::DoNotOptimize(prepared);
        return *device;
    }

    Platform::Device& device = TheDevice();
    DeviceClock clock;
    FrameLoop loop{clock};
    World world{loop};
    Camera& camera = world.Scene().AddChild("camera").Add<Camera>();
    std::vector<MaterialPtr> materials;

    Program() {
        camera.SetBackground({0.31f, 0.455f, 0.5f, 1});
        for (Color color : {Color{1, 0.945f, 0.592f, 1}, {0.737f, 0.765f, 0.545f, 1}, {0.404f, 0.588f, 0.96f, 1}}) {
            materials.push_back(std::make_shared<Material>(
                Material(Material::Kind::Block, {},
                         {{"_ColorPrimary", color}, {"_ColorSecondary", color * Color{0.7f, 0.7f, 0.7f, 1}}})));
        }
    }

    // With one to four values, of which some are texts: 10 to 25 graphics.
    std::unique_ptr<Object> MakeBlock(int number, int values) const {
        auto& material = materials[number % materials.size()];
        auto piece = [&](const char* skin, float x, float width) {
            Node node{"piece", At(x, 0, width, 152), Image({.sprite = skin, .color = {0, 0, 0, 1}})};
            node.Get().Find<Image>()->SetMaterial(material);
            return node;
        };
        auto icon = "icon" + std::to_string(20 + number % 24) + ".svg";
        float width = 150 * static_cast<float>(values);
        Node block{"block", At(0, 0, width, 239), piece("left.svg", 0, 45), piece("end.svg", width - 40, 54),
                   Node{"icon", At(width / 2 - 46, 30, 92, 92), Image(icon.c_str())}};
        for (int i = 0; i < values; ++i) {
            float x = 150 * static_cast<float>(i);
            block.Add(piece("socket.svg", x + 45, 60));
            block.Add(piece("filler.svg", x + 105, i + 1 < values ? 90 : 5));
            block.Add(Node{"plate", At(x + 60, 20, 30, 4), Image({.color = {1, 1, 1, 0.2f}})});
            block.Add(Node{"tab", At(x + 15, 140, 120, 76), Image("tab.svg")});
            if ((number + i) % 3 == 0)
                block.Add(Node{"value", At(x + 53, 160, 44, 44), Image(icon.c_str())});
            else
                block.Add(Node{"value", At(x + 15, 154, 120, 55),
                               Text(std::to_string(number * 7 % 1000), {.size = 32, .align = Place::Center},
                                    {0.1f, 0.17f, 0.2f, 1})});
        }
        return block.Take();
    }

    // In strips of 20 around the camera.
    Object& Load(int count) {
        auto& canvas = world.Scene().AddChild("canvas");
        canvas.Add<Canvas>(&camera);
        canvas.Rect().SetLocalScale(0.01f);
        float x = 0;
        for (int i = 0; i < count; ++i) {
            int values = std::array{1, 2, 1, 3, 1, 1, 2, 4}[i % 8];
            auto& block = canvas.AddChild(MakeBlock(i, values));
            x = i % 20 ? x : -3000;
            block.Rect().SetAnchoredPosition({x, 260 * static_cast<float>(count / 40 - i / 20)});
            x += 150 * static_cast<float>(values);
        }
        return canvas;
    }

    // With the window open.
    void Run(std::function<void()> measure) {
        QTimer::singleShot(0, [&] {
            auto window = QGuiApplication::topLevelWindows().front();
            window->resize(1280, 800);
            while (!window->isExposed() || Screen::Current().size.y < 800)
                QCoreApplication::processEvents();
            measure();
            QCoreApplication::exit();
        });
        device.Run(loop, world);
    }
};

void Load(benchmark::State& state) {
    Program program;
    program.camera.SetOrthographicSize(10);
    program.Run([&] {
        for (auto _ : state) {
            auto& canvas = program.Load(static_cast<int>(state.range(0)));
            program.loop.RunFrame();
            state.PauseTiming();
            canvas.Destroy();
            program.loop.RunFrame();
            state.ResumeTiming();
        }
    });
}
BENCHMARK(Load)->Arg(500)->Arg(1000)->Arg(2000)->Unit(benchmark::kMillisecond);

constexpr int restFrames = 60; // until pictures have their size

// The second number is ten times the half-height of what is seen.
void Pan(benchmark::State& state) {
    Program program;
    program.Load(static_cast<int>(state.range(0)));
    program.camera.SetOrthographicSize(static_cast<float>(state.range(1)) / 10);
    program.Run([&] {
        float x = 0, step = 0.05f;
        auto move = [&] {
            step = std::abs(x) > 3 ? -step : step;
            x += step;
            program.camera.Rect().SetWorldPosition({x, 0.3f * x});
            program.loop.RunFrame();
        };
        for (int i = 0; i < restFrames; ++i)
            move();
        for (auto _ : state)
            move();
    });
}
BENCHMARK(Pan)->ArgsProduct({{500, 1000, 2000}, {100, 40, 15}})->Unit(benchmark::kMillisecond);

// From the farthest to the closest view and back, in 60 steps each.
void Zoom(benchmark::State& state) {
    Program program;
    program.Load(static_cast<int>(state.range(0)));
    program.Run([&] {
        int step = 0;
        for (auto _ : state) {
            float closeness = static_cast<float>(std::abs(++step % 120 - 60)) / 60;
            program.camera.SetOrthographicSize(10 * std::pow(0.15f, closeness));
            program.loop.RunFrame();
        }
    });
}
BENCHMARK(Zoom)->Arg(500)->Arg(1000)->Arg(2000)->Unit(benchmark::kMillisecond);

} // namespace
