#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"
#include "engine/core/Guard.h"
#include "engine/scene/World.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/Text.h"
#include "platform/Device.h"

#include <string_view>

namespace {

void OpenFirstScene(Engine::World& world) {
    using namespace Engine;
    auto& screen = world.OpenScene("First").AddChild("Screen");
    screen.Add<Canvas>().SetReferenceSize({1280, 720}, 1);
    auto& background = screen.AddChild("Background");
    background.Rect().Stretch();
    background.Add<Image>().SetColor({0.96f, 0.97f, 1, 1});
    auto& title = screen.AddChild("Title");
    title.Rect().Stretch();
    title
        .Add<Text>(
            "Kinetra",
            TextStyle{.size = 72, .bold = true, .across = TextStyle::Across::Center, .up = TextStyle::Up::Middle})
        .SetColor({0.15f, 0.2f, 0.35f, 1});
}

} // namespace

int main(int argc, char** argv) {
    Platform::Device device(argc, argv);
    for (int i = 1; i < argc; ++i) {
        std::string_view flag = argv[i];
        if (flag == "--debug")
            Engine::SetDebugBuild(true);
        else if (flag == "--save-first-picture" && i + 1 < argc)
            device.SaveFirstPicture(argv[++i]);
    }

    Engine::DeviceClock clock;
    Engine::FrameLoop loop(clock);
    Engine::World world(loop);
    Engine::Pointers pointers(loop);
    Engine::Keyboard keyboard(loop);
    OpenFirstScene(world);
    return device.Run(loop, world);
}
