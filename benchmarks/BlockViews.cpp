// Views of a large program's blocks: what they cost from nothing.
#include "tests/engine/FixedWidthShaper.h"

#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"
#include "engine/scene/World.h"
#include "engine/ui/Canvas.h"
#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/model/BlockModelFactory.h"
#include "qbe/snap/SnapSystemFacade.h"
#include "qbe/views/BlockViewFactory.h"
#include "qbe/views/CanvasLinks.h"

#include <benchmark/benchmark.h>

using namespace Engine;
using namespace Programming;

namespace {

// Times the creation of views for connected blocks and the placing of their strips, with one
// sprite and one material standing in for all block skins. Scene holds the world, the canvas and
// the managers. MakeProgram() connects blocks that have no views yet, and Show() then creates the
// views and positions the strips. BuildViews() repeats this in one Scene, and deletes the blocks
// after each pass while the timer is paused, so that the passes do not add up.
class Skins final : public IBlockSkinFactory {
public:
    SpritePtr GetBlockSkinSprite(BlockSkinSpriteID) override { return sprite; }
    MaterialPtr GetAtomicBlockSkinMaterial(BlockSkinSpriteID, std::string_view, BlockCategory) override {
        return material;
    }
    MaterialPtr GetCompositeBlockSkinMaterial(BlockSkinSpriteID, std::string_view) override { return material; }
    Color GetBlockSkinColor(BlockSkinSpriteID) override { return {0, 0, 0, 1}; }

private:
    SpritePtr sprite = [] {
        auto made = std::make_shared<Sprite>();
        made->size = {64, 154};
        made->border = {20, 112, 20, 22};
        return made;
    }();
    MaterialPtr material = std::make_shared<Material>(Material{Material::Kind::Block, {}, {}});
};

struct Scene {
    // The order of these members matters: the loop refers to the clock, the world to the loop, and
    // the canvas lives in a scene of the world.
    ManualClock clock;
    FrameLoop loop{clock};
    World world{loop};
    FixedWidthShaper shaper;
    Skins skins;
    BlockDefinitionManager definitions;
    SnapBlockManager blocks;
    SnapSystemFacade snapping;
    BlockViewFactory views;
    Object& root = world.Scene().AddChild("canvas");
    Canvas& canvas = root.Add<Canvas>();

    Scene() {
        CanvasLinks::Current().BlockSkinFactory = &skins;
        definitions.Initialize(nullptr);
        blocks.Initialize(nullptr);
        snapping.Initialize(nullptr);
        views.Initialize(nullptr);
        SnapSystemConfiguration::Current().ProgrammingParentTransform = root;
    }
    ~Scene() {
        // The blocks are deleted first, while the scene with the canvas still exists.
        blocks.DeleteAllSnapBlocks();
        world.CloseScenes();
    }

    // Strips of 20, every fourth block with a reporter.
    std::vector<std::shared_ptr<Block>> MakeProgram(int count) {
        constexpr const char* types[]{"WaitForTime", "TachoMotorSpeed", "MotorBrake", "SetHubLightIndexColor"};
        std::vector<std::shared_ptr<Block>> made;
        // The count is checked only between strips, so it is rounded up to a multiple of 20: 500
        // gives 25 strips, and 510 would give 26 strips with 520 blocks.
        while (static_cast<int>(made.size()) < count) {
            auto last = BlockModelFactory::CreateBlock("Start");
            made.push_back(last);
            for (int i = 0; i < 15; ++i) {
                auto next = BlockModelFactory::CreateBlock(types[i % 4]);
                SnapSystemFacade::AttachSnapPoint(*next->AnchorSnapPoint, *last->GetSnapPointByName("flow_out"));
                made.push_back(next);
                last = next;
                // True for i = 0, 4, 8 and 12, which are the WaitForTime blocks. These four
                // reporters, the start block and the 15 blocks of the loop make 20.
                if (i % 4 == 0) {
                    made.push_back(BlockModelFactory::CreateBlock("TimerRead"));
                    SnapSystemFacade::AttachSnapPoint(*made.back()->AnchorSnapPoint, *next->Parameters()[0]->Socket);
                }
            }
        }
        return made;
    }

    void Show(const std::vector<std::shared_ptr<Block>>& program) {
        for (auto& block : program)
            BlockViewFactory::CreateView(block, blocks);
        float y = 0;
        // A block without an anchor heads a strip, and the blocks connected to it are placed with
        // it. The first strip is at y = -300, the second at -600.
        for (auto& block : program)
            if (!block->AnchorSnapPoint)
                blocks.PositionAndPlaceStrip(*block->View, {0, y -= 300});
    }
};

void BuildViews(benchmark::State& state) {
    Scene scene;
    for (auto _ : state) {
        state.PauseTiming();
        auto program = scene.MakeProgram(static_cast<int>(state.range(0)));
        state.ResumeTiming();
        scene.Show(program);
        // The timer still runs here, so fetching the draw list counts too.
        state.counters["pieces"] = static_cast<double>(scene.canvas.GetDrawList().items.size());
        state.PauseTiming();
        scene.blocks.DeleteAllSnapBlocks();
        // The vector shares ownership of the blocks, so it has to let go of them as well. The
        // frame after it runs untimed, to keep work left over from the deletion out of the next
        // pass.
        program.clear();
        scene.loop.RunFrame();
        state.ResumeTiming();
    }
}
BENCHMARK(BuildViews)->Arg(500)->Arg(1000)->Unit(benchmark::kMillisecond);

} // namespace
