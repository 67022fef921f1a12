/*
 * Builds a small project with two custom blocks, stores it on disk, and checks that it can be
 * opened, run, changed, saved and found again. The fixture writes the project into its data
 * folder. `OpenProject` goes the other way: it turns the stored records into block definitions and
 * the stored canvas into live blocks, which a `CoreBlockRun` can run. Tests change the live
 * blocks, so a change reaches the disk through `Save`.
 */
#include "CoreBlockRun.h"
#include "qbe/files/ProjectFolder.h"
#include "qbe/persistence/PersistenceManager.h"
#include "qbe/persistence/canvas/ProjectDeserializer.h"
#include "qbe/persistence/library/BlockLibrary.h"
#include "qbe/persistence/sounds/CustomAudioBank.h"
#include "tests/foundation/Folders.h"
#include "tests/qbe/persistence/CanvasText.h"

using namespace Programming;
using namespace PersistenceManager;

namespace {

// Loads a stored project onto a canvas without graphics.
class OpenProject final : public ICanvasView {
public:
    CoreBlockRun run;
    PProject project;

    explicit OpenProject(const ProjectFolderPtr& folder) {
        BlockLibrary::UpdateLibraryBlocks();
        project = LoadProject(folder, {.FailOnValidationError = true});
        BlockDefinitionManager::MetadataViews definitions;
        for (auto& record : project.compositeBlockDefinitions)
            definitions.push_back(CreateCompositeBlockDefinition(record));
        // The main canvas names the custom block `Twice`, so the definitions must be known before
        // the blocks of the canvas are created below.
        BlockDefinitionManager::Instance->SetCustomBlockSet(definitions);
        ProjectLinks::Current().CreateBlockView = [this](auto& block, auto&) -> ISnapBlockView& {
            return run.Canvas.AddView(block);
        };
        EXPECT_EQ(ProjectDeserializer::LoadBlockViews(project.program->mainCanvas, *this), std::nullopt);
    }
    // The callback in the global links holds `this`. Without the reset, it would outlive the
    // object that it points to.
    ~OpenProject() { ProjectLinks::Current() = {}; }

    Programming::SnapBlockWorld& SnapBlockWorld() override { return run.Canvas.World; }
    void SetAsChild(ISnapBlockView&) override {}

    std::string Run() {
        auto values = SendValueOutOfQBEInstruction::OnBlockExecuted.Connect(
            [&](int, float value) { run.Say(Engine::ShortestText(value)); });
        run.Manager.GlobalStart();
        auto said = run.Frames(2);
        run.Manager.GlobalStop();
        return said;
    }

    // Writes the live blocks back into the project record first. Storing the record alone would
    // save the canvas as it was loaded.
    void Save() {
        ProjectSerializer::Save(run.Canvas.World, project.program->mainCanvas);
        SaveProjectToDisk(project);
    }
};

struct StoredProjects : FoldersTest {
    ProjectFolderPtr folder = std::make_shared<ProjectFolder>(data / "project", SaveStrategy::NormalSave);

    StoredProjects() {
        Engine::Storage::SetCurrent({std::make_shared<Engine::FolderPackage>(ASSETS), data, {}});
        auto twice = PCompositeBlockDefinition::New();
        twice->typeName = "Twice";
        twice->parameters->emplace_back().type = PDataType::Dec;
        twice->numberOfInnerSequences = 1;
        // The loop count is a fixed 2, and the parameter of `Twice` is not read. Each pass sends 1
        // + 2 = 3 from `Sum` and then runs the lane, which sends 5. The slider adds the 6 that was
        // stored under 31.
        twice->canvas = CanvasText::Read("Start CountLoop(2)[SendValueOutOfQBE(1, 0:Sum) StripParameter-1]");
        auto sum = PCompositeBlockDefinition::New();
        sum->typeName = "Sum";
        sum->blockType = BlockType::Reporter;
        sum->outputType = PDataType::Dec;
        sum->canvas = CanvasText::Read("=PlusOperator(1, 2)");
        PProject project{nullptr, folder, std::make_shared<PProgram>(), {twice, sum}};
        project.program->mainCanvas =
            CanvasText::Read("Start Twice(4)[SendValueOutOfQBE(1, 5)] /CustomController/DisplayInstruction(31, 6) "
                             "SendValueOutOfQBE(1, 0:/CustomController/SliderReporter(31))");
        SaveProjectToDisk(project);
    }
};

// The inner block destroys the first project before the second is opened. Otherwise the two would
// share the global links, which the second constructor overwrites and either destructor clears.
TEST_F(StoredProjects, AreOpenedRunChangedAndFoundAgain) {
    {
        OpenProject open(folder);
        EXPECT_EQ(open.Run(), "3 5 3 5 6 |");
        open.run.Find("Twice").FirstParameter().DefaultValueProvider->SetValue(9.0f);
        // This finds the block in the lane of `Twice`, not the one at the end of the strip. That
        // is why 7.5 replaces both fives in the second run, while the 6 stays.
        auto& last = open.run.Find("SendValueOutOfQBE");
        last.Parameters()[1]->DefaultValueProvider->SetValue(7.5f);
        auto& bank = *open.project.compositeBlockDefinitions.at(0)->compositeBlockAudioBank;
        bank.StoreAudioClip(-1000, std::make_shared<Engine::Clip>(Engine::Clip{"", 2, 1, {1, 2}}), 0, 1, {});
        bank.SaveAudioFiles();
        open.Save();
    }
    auto saved = Data("project/program.json");
    OpenProject again(folder);
    EXPECT_EQ(again.run.Find("Twice").FirstParameter().DefaultValueProvider->Value(), Value(9.0));
    EXPECT_EQ(again.Run(), "3 7.5 3 7.5 6 |");
    EXPECT_EQ(again.project.compositeBlockDefinitions.at(0)->compositeBlockAudioBank->GetAudioClip(-1000)->samples,
              (std::vector<float>{1, 2}));
    // Saving a project that was just loaded and run must give the same text, so neither step may
    // alter what is stored.
    again.Save();
    EXPECT_EQ(Data("project/program.json"), saved);
}

} // namespace
