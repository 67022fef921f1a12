// Measures how long it takes to define all blocks, to pick blocks up, to preview a drop, and to connect the blocks of a
// stored program. Nothing is drawn.
#include "qbe/model/BlockDefinitionManager.h"
#include "tests/qbe/HeadlessView.h"

#include <benchmark/benchmark.h>

using namespace Programming;

namespace {

std::shared_ptr<Block> Make(std::string_view name) {
    static const auto definitions = BuiltinBlockDefinitions();
    auto found = std::ranges::find(definitions, name, [](auto& view) { return std::string_view(view->TypeName()); });
    return BlockModelFactory::CreateBlock((*found)->GetBlockDefinition());
}

SnapPoint& Point(Block& block, std::string_view name) {
    return *block.GetSnapPointByName(name);
}

void Attach(Block& block, std::string_view point, Block& placed, std::string_view at) {
    SnapSystemFacade::AttachSnapPoint(Point(block, point), Point(placed, at));
}

std::shared_ptr<Block> MakeStrip(std::int64_t length) {
    auto first = Make("Start"), last = first;
    while (--length > 0) {
        auto block = Make("TachoMotorSpeed");
        Attach(*block, "flow_in", *last, "flow_out");
        last = block;
    }
    return first;
}

void DefineAllBlocks(benchmark::State& state) {
    for (auto _ : state)
        benchmark::DoNotOptimize(BuiltinBlockDefinitions());
}
BENCHMARK(DefineAllBlocks)->Unit(benchmark::kMicrosecond);

// Measures the preview of a drop: the user holds 25 nested sums over the input of a block, and the preview calculates
// how wide the input would become.
void PreviewNestedReporters(benchmark::State& state) {
    HeadlessCanvas canvas;
    auto outermost = Make("PlusOperator"), innermost = outermost;
    for (int i = 1; i < 25; ++i) {
        auto next = Make("PlusOperator");
        Attach(*next, "output", *innermost, i % 2 ? "parameter_0" : "parameter_1");
        innermost = next;
    }
    canvas.Show(*outermost);
    auto wait = Make("WaitForTime"), next = Make("InterruptOthers");
    Attach(*next, "flow_in", *wait, "flow_out");
    canvas.Show(*wait);
    auto& parameter = Point(*wait, "parameter_0");
    float width = 0;
    for (auto _ : state) {
        auto candidate = SnapModelLogic::ValidateSnapCandidate(Point(*outermost, "output"), parameter, true);
        auto plan = SnapModelLogic::CalculateBlocksToPosition(*candidate);
        HypotheticalFormulaEnvironment environment(*candidate);
        SnapEngineUtil::RedimensionSnapPoints(plan.SnapPointsToRedimension, environment, true);
        width = environment.Evaluate(parameter).Total();
    }
    state.counters["width"] = width;
}
BENCHMARK(PreviewNestedReporters)->Unit(benchmark::kMicrosecond);

// Measures how long it takes to pick up blocks from the middle of one of ten strips, and to find all places where they
// can be dropped.
void PickUpAmongThousand(benchmark::State& state) {
    HeadlessCanvas canvas;
    std::vector<std::shared_ptr<Block>> strips;
    for (int i = 0; i < 10; ++i) {
        strips.push_back(MakeStrip(100));
        canvas.Show(*strips.back());
    }
    auto held = strips[0];
    for (int i = 0; i < 50; ++i)
        held = std::static_pointer_cast<Block>(Point(*held, "flow_out").ConnectedTo()->SnapBlock.Share());
    auto& place = *Point(*held, "flow_in").ConnectedTo();
    std::size_t places = 0;
    for (auto _ : state) {
        places = canvas.PlacesFor(SnapModelLogic::PickUp(*held)).size();
        state.PauseTiming();
        canvas.Drop(*SnapModelLogic::ValidateSnapCandidate(Point(*held, "flow_in"), place, true));
        state.ResumeTiming();
    }
    state.counters["places"] = static_cast<double>(places);
}
BENCHMARK(PickUpAmongThousand)->Unit(benchmark::kMillisecond);

// Measures how long it takes to pick up an empty loop, and to find all places where it can be dropped. This is slow,
// because the loop could enclose any part of the long strip, and each search walks to both ends of the strip.
void PickUpALoopBesideAThousand(benchmark::State& state) {
    SnapSystemConfiguration::Current().SpecialCaseStripEndsWhenAroundSnapping = true;
    HeadlessCanvas canvas;
    canvas.Show(*MakeStrip(1000));
    auto loop = Make("CountLoop");
    canvas.Show(*loop);
    std::size_t places = 0;
    for (auto _ : state)
        places = canvas.PlacesFor(SnapModelLogic::PickUp(*loop)).size();
    state.counters["places"] = static_cast<double>(places);
}
BENCHMARK(PickUpALoopBesideAThousand)->Unit(benchmark::kMillisecond);

// Measures the preview of a drop near the start of a long strip, where all following blocks have to move.
void PreviewInAThousand(benchmark::State& state) {
    HeadlessCanvas canvas;
    auto first = MakeStrip(1000), block = Make("CountLoop");
    canvas.Show(*first);
    canvas.Show(*block);
    auto candidate = SnapModelLogic::ValidateSnapCandidate(Point(*block, "flow_in"), Point(*first, "flow_out"), true);
    for (auto _ : state) {
        auto plan = SnapModelLogic::CalculateBlocksToPosition(*candidate);
        HypotheticalFormulaEnvironment environment(*candidate);
        SnapEngineUtil::RedimensionSnapPoints(plan.SnapPointsToRedimension, environment, true);
        SnapEngineUtil::PositionBlocks(plan.PlacedBlocksToPush, true);
    }
}
BENCHMARK(PreviewInAThousand)->Unit(benchmark::kMillisecond);

// Measures how long it takes to connect the blocks of a strip and to show them afterwards, as happens when a project is
// opened.
void LoadStrip(benchmark::State& state) {
    for (auto _ : state) {
        HeadlessCanvas canvas;
        canvas.Show(*MakeStrip(state.range(0)));
    }
}
BENCHMARK(LoadStrip)->Arg(200)->Arg(400)->Arg(800)->Unit(benchmark::kMillisecond);

} // namespace
