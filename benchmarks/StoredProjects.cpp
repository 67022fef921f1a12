// Measures how long it takes to open a project with 500 blocks on its canvas and 30 custom blocks, to visit all blocks,
// and to update the flavours of their values. Nothing is drawn.
#include "qbe/files/ProjectFolder.h"
#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/model/CompositeBlocks.h"
#include "qbe/persistence/PersistenceManager.h"
#include "qbe/persistence/RecordVisitors.h"
#include "qbe/persistence/canvas/ProjectDeserializer.h"
#include "qbe/persistence/canvas/ValueFlavours.h"
#include "tests/qbe/HeadlessView.h"
#include "tests/qbe/persistence/CanvasText.h"

#include <benchmark/benchmark.h>
#include <unistd.h>

using namespace Programming;

namespace {

// Saves a project with 30 custom blocks and one strip for each of them. `Open` reads it from the
// disk, while the other benchmarks use the copy in `project`.
class StoredProject : public benchmark::Fixture {
public:
    void SetUp(benchmark::State&) override {
        registry.Initialize(nullptr);
        folder = std::make_shared<ProjectFolder>(std::filesystem::temp_directory_path() /
                                                     ("kinetra-stored-" + std::to_string(getpid())),
                                                 SaveStrategy::NormalSave);
        // Replaces the whole project, so that a repeated set-up begins without the custom blocks
        // of the previous one.
        project = {nullptr, folder, std::make_shared<PProgram>(), {}};
        std::string program;
        for (int i = 0; i < 30; ++i) {
            auto block = PCompositeBlockDefinition::New();
            block->typeName = "Own" + std::to_string(i);
            block->parameters->emplace_back().type = PDataType::Dec;
            // The custom block's program has a sum that uses the block's own parameter, inside a
            // loop.
            block->canvas = CanvasText::Read("Start CountLoop(2)[WaitForTime(0:PlusOperator(1, 0:Parameter-N1)) End]");
            project.compositeBlockDefinitions.push_back(block);
            // Each strip has `Start` and four pairs of a custom block and a `PlaySound`, whose
            // input is a sum with a timer reporter. That makes 17 blocks with the reporters, and
            // 510 in 30 strips.
            program += "Start";
            for (int j = 0; j < 4; ++j)
                program += " " + block->typeName + "(5) PlaySound(1:PlusOperator(0:TimerRead, 2))";
            program += "; ";
        }
        project.program->mainCanvas = CanvasText::Read(program);
        PersistenceManager::SaveProjectToDisk(project);
    }
    void TearDown(benchmark::State&) override { std::filesystem::remove_all(folder->DebugName()); }

protected:
    BlockDefinitionManager registry;
    PProject project;
    ProjectFolderPtr folder;
};

// Times the whole way from the files to the strips: loading the records, making definitions of the
// custom blocks, registering them and creating the sequences.
BENCHMARK_F(StoredProject, Open)(benchmark::State& state) {
    std::size_t strips = 0;
    for (auto _ : state) {
        auto opened = PersistenceManager::LoadProject(folder, {.FailOnValidationError = true});
        BlockDefinitionManager::MetadataViews blocks;
        for (auto& definition : opened.compositeBlockDefinitions)
            blocks.push_back(CreateCompositeBlockDefinition(definition));
        // Has to come before the sequences are created, because the strips contain the blocks
        // `Own0` to `Own29`, which the registry knows only from here.
        registry.SetCustomBlockSet(std::move(blocks));
        strips = ProjectDeserializer::CreateSequences(opened.program->mainCanvas).size();
    }
    int blocks = 0;
    // Counts the blocks in the fixture's own copy, after the timing, since the opened projects are
    // gone by then.
    ForEachBlock(project.program->mainCanvas, [&](auto&) { ++blocks; });
    state.SetLabel(std::to_string(blocks) + " blocks in " + std::to_string(strips) + " strips");
}

struct Counter final : PBlockVisitor {
    int count = 0;
    void VisitBlock(PBlock&) override { ++count; }
};

BENCHMARK_F(StoredProject, VisitAllBlocks)(benchmark::State& state) {
    auto& strips = project.program->mainCanvas.positionedSequences;
    // Makes the canvas four times as large by copying the strip that lies `count` places back.
    // With 30 strips, `i` runs from 30 to 119: strip 30 copies strip 0, and strip 60 copies strip
    // 30. `count` keeps the size from before the loop.
    for (auto count = strips.size(), i = count; i < 4 * count; ++i)
        strips.push_back(strips[i - count]);
    Counter first, second;
    // Two visitors go through the project in one call, so the time covers passing each block to
    // more than one visitor.
    PBlockVisitor* visitors[]{&first, &second};
    for (auto _ : state) {
        // Reset in each iteration, so that the label shows the blocks of a single pass and not the
        // sum of all iterations.
        first.count = 0;
        for (auto visitor : visitors)
            visitor->BeforeVisitingAllBlocks();
        AcceptBlockVisitors(project, visitors);
    }
    state.SetLabel(std::to_string(first.count) + " blocks");
}

BENCHMARK_F(StoredProject, UpdateFlavours)(benchmark::State& state) {
    // The custom blocks must be registered before the sequences that use them are created.
    registry.SetCustomBlockSet([&] {
        BlockDefinitionManager::MetadataViews blocks;
        for (auto& definition : project.compositeBlockDefinitions)
            blocks.push_back(CreateCompositeBlockDefinition(definition));
        return blocks;
    }());
    // Declared before the strips and the updater, so it outlives both.
    HeadlessCanvas canvas;
    auto strips = ProjectDeserializer::CreateSequences(project.program->mainCanvas);
    for (auto& strip : strips)
        canvas.Show(*strip);
    ValueFlavourUpdater updater(canvas.World);
    // Updates everything once outside the timing, so that the loop starts with no other blocks
    // left to update.
    updater.MarkAllAsDirty();
    updater.UpdateFlavours();
    // Updates only a block and the sum in its input, as happens when the user has just plugged in the sum.
    auto& changed = *strips[3]->NextInstruction()->NextInstruction();
    // `changed` is the third block of the strip at index 3: after `Start` and `Own3` comes the
    // first `PlaySound`, whose first parameter holds the sum.
    for (auto _ : state) {
        // Both blocks are marked again in each iteration, so that every update has the same work
        // to do.
        updater.MarkEntireBlockAsDirty(changed);
        updater.MarkEntireBlockAsDirty(*changed.FirstParameter().Reporter());
        updater.UpdateFlavours();
    }
}

} // namespace
