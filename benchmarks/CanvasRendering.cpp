// Measures the renderer with a canvas of 10,000 images, as many as a large program has. The benchmarks change nothing,
// one node or everything before each frame. The camera shows none of the images, so that the times do not include the
// work of the graphics card. On a machine without a screen, start them with `tests/on-screen.sh`.
#include "DeviceWindow.h"
#include "engine/core/Clock.h"
#include "engine/draw/Assets.h"
#include "engine/draw/Renderer.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace {

constexpr int nodeCount = 500, imageCount = 20;

struct Scene {
    Platform::Device& device = TheDevice();
    ManualClock clock;
    FrameLoop loop{clock};
    World world{loop};
    Object* root = nullptr;
    Camera* camera = nullptr;

    Scene() {
        camera = &world.Scene().AddChild("camera").Add<Camera>();
        camera->SetLayerMask(0);
        root = &world.Scene().AddChild("canvas");
        root->Add<Canvas>(camera);
        root->Rect().SetLocalScale(0.01f);
        auto sprite = MakeSprite({64, 64, std::vector<Color32>(64 * 64)});
        sprite->border = {20, 20, 20, 20};
        for (int i = 0; i < nodeCount; ++i) {
            auto node = std::make_unique<Object>("node");
            node->Rect().SetSize({400, 160});
            node->Rect().SetAnchoredPosition(
                {static_cast<float>(i % 25 - 12) * 410, static_cast<float>(i / 25 - 10) * 170});
            for (int part = 0; part < imageCount; ++part) {
                auto& image = node->AddChild("part");
                image.Rect().Stretch(static_cast<float>(part), 2, 3, 4);
                image.Add<Image>(ImageLook{.sprite = SpritePtr(sprite),
                                           .color = {1, 0.5f, static_cast<float>(part) / imageCount, 1}});
            }
            node->AddChild("label").Add<Text>("Node " + std::to_string(i));
            root->AddChild(std::move(node));
        }
    }
    void Draw() { benchmark::DoNotOptimize(IRenderer::Current().Render(*camera, 16, 9)); }
};

void ChangeNothing(benchmark::State& state) {
    Scene scene;
    for (auto _ : state)
        scene.Draw();
}
BENCHMARK(ChangeNothing)->Unit(benchmark::kMillisecond);

void ChangeOneNode(benchmark::State& state) {
    Scene scene;
    float width = 400;
    for (auto _ : state) {
        scene.root->Child(7).Rect().SetSize({++width, 160});
        scene.Draw();
    }
}
BENCHMARK(ChangeOneNode)->Unit(benchmark::kMillisecond);

void MoveEverything(benchmark::State& state) {
    Scene scene;
    for (auto _ : state) {
        scene.root->Rect().SetAnchoredPosition(scene.root->Rect().AnchoredPosition() + Vector2{1, 0});
        scene.Draw();
    }
}
BENCHMARK(MoveEverything)->Unit(benchmark::kMillisecond);

} // namespace
