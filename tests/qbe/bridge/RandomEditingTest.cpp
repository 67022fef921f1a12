/*
 * Edits a project with random steps while some of its saves are interrupted, and checks that it
 * can still be loaded with its blocks, comments and sounds. Projects live in ShortLivedFolder,
 * whose static `stepsLeft` limits how far a save gets. TextOf() turns a project into comparable
 * text, which Save() and Reopen() use to compare memory with disk. Comments and sounds are tracked
 * in maps of the fixture and compared when the project is reopened. Every helper that sets a limit
 * must remove it again, or later saves would fail unexpectedly.
 */
#include "BridgeTest.h"
#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/persistence/sounds/CustomAudioBank.h"
#include "qbe/records/FeatureManager.h"
#include "qbe/views/inputs/BlockArgumentHandler.h"
#include "qbe/views/inputs/LiteralInput.h"
#include "tests/engine/RandomPlay.h"
#include "tests/qbe/files/ShortLivedFolder.h"

#include <random>
#include <regex>

using namespace Programming;

namespace {

// Lets the default persistence choose the path, but wraps it in a folder whose saves can be
// interrupted.
struct ShortLivedProjects final : DefaultPersistence {
    ProjectFolderPtr GetValidNewProjectFolderPath() override {
        return std::make_shared<ShortLivedFolder>(DefaultPersistence::GetValidNewProjectFolderPath()->DebugName());
    }
};

// Deletes blocks that are dropped at the right edge of the screen.
struct Bin final : AbstractBlockDropZone {
    // Preview has the same priority. The two never compete, because one covers x above 1200 and
    // the other x below 80.
    int DropZonePriority() const override { return 1; }
    bool IsOverDropZone(Engine::Vector2 place) override {
        return CameraManager::Instance->WorldToScreenPoint(place).x > 1200;
    }
    void HandleDrop(const Blocks& blocks, Engine::Pointer&) override {
        for (auto& block : blocks)
            if (block->View)
                block->View->DeleteBlock();
    }
};

// Puts blocks that are dropped at the left edge of the screen into a custom block. Refused blocks return to the canvas.
struct Preview final : AbstractBlockDropZone {
    // Must be set before the first drop, since HandleDrop() dereferences it. It points to the
    // generator of the fixture, so both draw from one sequence.
    std::mt19937* random = nullptr;

    int DropZonePriority() const override { return 1; }
    bool IsOverDropZone(Engine::Vector2 place) override {
        return CameraManager::Instance->WorldToScreenPoint(place).x < 80;
    }
    void HandleDrop(const Blocks& blocks, Engine::Pointer&) override {
        auto& handler = QBEBridge::Instance->BlockHandling->CompositeBlockDropHandler;
        auto& own = CanvasHandler::Instance->CurrentProject()->Project().compositeBlockDefinitions;
        // Selects a random custom block for about half of the drops. The other drops go to the block that was selected
        // before, which may have been deleted since.
        if (!own.empty() && (*random)() % 2)
            handler.SetupCanvas(own[(*random)() % own.size()]);
        handler.HandleDrop(blocks, {0.5f, 0.5f});
    }
};

// Edits a project at random: its blocks, custom blocks, comments and sounds.
class RandomEditing : public BridgeTest {
protected:
    RandomPlay random{4711, 250};
    std::shared_ptr<ProjectHandle> handle;
    // The last known text of each comment, by its identifier.
    std::map<std::string, std::string> comments;
    std::map<std::string, float> sounds; // the sound recorded in each custom block ("" is the main program)
    // The number of saves that were interrupted. The test requires at least one.
    int failures = 0;

    std::size_t Below(std::size_t limit) { return random() % limit; }
    template <class List>
    auto& AnyOf(List& list) {
        return list[Below(std::size(list))];
    }

    // Returns a corner of a block, where a dragged block may snap, or any other position.
    Vector2 SomePlace() {
        auto blocks = SnapBlockManager::Instance->GetAllSnapBlocks();
        // One time in five, or when there are no blocks, the place is relative to the camera: -5
        // to 2 horizontally and -2 to 3 vertically.
        if (blocks.empty() || Below(5) == 0)
            return CameraManager::Instance->CurrentPosition() +
                   Vector2{static_cast<float>(Below(8)) - 5.0f, static_cast<float>(Below(6)) - 2.0f};
        auto& block = *AnyOf(blocks);
        auto area = block.View->ViewObject()->Rect().WorldArea();
        return Below(2) ? area.Max() : area.Min();
    }
    // Drags a finger that is already down to a place in three equal moves, lifts it where it has
    // arrived, and then lets the drop settle for eight frames.
    void Move(Engine::Pointer& finger, Vector2 to) {
        Vector2 from = CameraManager::Instance->ScreenToWorldPoint(finger.position);
        for (int i = 1; i <= 3; ++i)
            Touch(Phase::Move, Engine::Lerp(from, to, static_cast<float>(i) / 3));
        Touch(Phase::Up, CameraManager::Instance->ScreenToWorldPoint(finger.position));
        Frames(8, 0.1);
    }
    void DragExisting() {
        auto blocks = SnapBlockManager::Instance->GetAllSnapBlocks();
        if (blocks.empty())
            return;
        // The finger touches a little inside the block. DragExisting() adds the same offset to the
        // target, so that the block's own position, not the finger, lands on the chosen place.
        Vector2 place = AnyOf(blocks)->View->GetWorldPosition() + Vector2{0.3f, -0.4f};
        Touch(Phase::Down, place);
        auto finger = pointers.Fingers().at(0);
        // One drag in five goes to a screen edge: 1250 lies in the area of Bin and 30 in that of
        // Preview.
        Move(*finger, Below(5) ? SomePlace() + Vector2{0.3f, -0.4f}
                               : CameraManager::Instance->ScreenToWorldPoint({Below(2) ? 1250.0f : 30.0f, 400}));
    }
    void AddNew() {
        // Names that are inserted several times are drawn more often. On the main canvas with two
        // custom blocks, the list has 8 + 2 * 3 = 14 entries, 6 of them custom blocks.
        std::vector<std::string> names{"Start", "WaitForTime", "CountLoop",    "IfSwitch",
                                       "End",   "TimerRead",   "PlusOperator", "SwitchCase"};
        auto project = CanvasHandler::Instance->CurrentProject();
        if (!project->IsEditingMainCanvas())
            for (auto& name : bridge->BlockHandling->GetRecommendedPalette())
                names.insert(names.end(), 2, name);
        // The block being edited is added only once, so that placing a block inside itself is
        // tried, but less often than using the others.
        for (auto& name : project->LocalCompositeBlockNames())
            names.insert(names.end(), project->CurrentCanvas()->EditedBlockID() == name ? 1 : 3, name);
        auto definition = BlockDefinitionManager::Instance->GetBlockDefinition(AnyOf(names));
        // The new block is attached to a finger, so one must be down before the block is created.
        Touch(Phase::Down, CameraManager::Instance->ScreenToWorldPoint({20, 20}));
        auto finger = pointers.Fingers().at(0);
        bridge->BlockHandling->CreateCodingBlockWithDrag(*finger, definition);
        Move(*finger, SomePlace());
    }
    // Inside a custom block, one call in three changes its type or color and the others return to
    // the main canvas. From there, a block is created only while there are fewer than four;
    // otherwise an existing one is opened, or deleted in one case out of four. With no custom
    // blocks, half of the calls change nothing.
    void EditOwnBlocks() {
        auto project = CanvasHandler::Instance->CurrentProject();
        auto names = project->LocalCompositeBlockNames();
        if (!project->IsEditingMainCanvas() && Below(3) == 0) {
            auto block = project->CurrentCanvas()->EditedBlock();
            CompositeBlockEditingHandle settings(block, !project->CurrentCanvas()->EditedBlockIsInUse());
            BlockType types[]{BlockType::Instruction, BlockType::Trigger, BlockType::Reporter};
            if (Below(2))
                settings.SetBlockType(AnyOf(types));
            else
                settings.SetColor("Blue");
        } else if (!project->IsEditingMainCanvas()) {
            bridge->CompositeBlockEditingHandler->EndCompositeBlockEditing();
        } else if (names.size() < 4 && Below(2)) {
            BlockHandling::OpenCompositeBlock(handle->CreateNewLocalCompositeBlock().get());
        } else if (!names.empty() && Below(4)) {
            BlockHandling::OpenCompositeBlock(BlockDefinitionManager::Instance->GetBlockDefinition(AnyOf(names)).get());
        } else if (!names.empty()) {
            handle->DeleteLocalCompositeBlock(AnyOf(names));
        }
        if (Below(3))
            TakePictures();
        else
            Frames(3); // does not wait until another canvas has been opened
    }
    // Opens a picker. It stays open until something else closes it, and reports its value then.
    void ChooseValue() {
        auto& canvas = ProgrammingCanvasPropertyManager::Instance->MainCanvasView->GetObject();
        // Nothing is chosen here. The value is set by the handler for OnBlockArgumentChangeEnded
        // that the test connects.
        auto inputs = canvas.FindAllInChildren<LiteralInput>();
        Engine::Pointer tap;
        if (!inputs.empty())
            AnyOf(inputs)->PointerClick(tap);
    }
    // Records a sound in the project or in a custom block. Saving it may fail at first, as on a full disk.
    void Record() {
        auto canvas = CanvasHandler::Instance->CurrentProject()->CurrentCanvas();
        std::shared_ptr<CustomAudioBank> bank;
        // The main program keeps its sounds in the project's bank, while each custom block has a
        // bank of its own.
        if (canvas->IsMainProgram())
            bank = std::dynamic_pointer_cast<CustomAudioBank>(
                ExecutionEngine::Instance->ExecutionEnvironment().ProjectAudioBank);
        else
            bank = canvas->EditedBlock()->compositeBlockAudioBank;
        // The whole recording is one random sample, which makes it easy to recognize later. It is
        // noted before saving and stays noted if the save fails, so Reopen() expects the sound
        // even then.
        auto& sample = sounds[canvas->EditedBlockID()] = static_cast<float>(Below(1000));
        bank->StoreAudioClip(bank->DefaultSoundIndex(),
                             std::make_shared<Engine::Clip>(Engine::Clip{"", 1, 1, {sample}}), 0, 1, {});
        // -1 sets no limit. The values 0 to 3 can interrupt the save at an early point.
        ShortLivedFolder::stepsLeft = Below(2) ? -1 : static_cast<int>(Below(4));
        try {
            bank->SaveAudioFiles();
        } catch (const std::exception&) {
            // The test continues after a failed save, as the recorder does.
        }
        // Removes the limit even if the save ended before using it up; otherwise it would hit a
        // later, unrelated save.
        ShortLivedFolder::stepsLeft = -1;
    }
    void Comment() {
        // Adds comments until there are three, then only changes their texts.
        auto blocks = GetCommentBlocks(*SnapBlockManager::Instance);
        if (blocks.size() < 3)
            ProgrammingCanvasPropertyManager::Instance->MainCanvasView->AddCommentBox();
        else
            AnyOf(blocks)->SetComment("Text " + std::to_string(Below(1000)));
        // All comments are noted, not just the changed one, because a newly added box has an
        // identifier that is not known before.
        for (auto& comment : GetCommentBlocks(*SnapBlockManager::Instance))
            comments[comment->Identifier] = comment->CommentContent;
    }

    // Returns the lines of a text from `TextOf`, one for each canvas. Each strip is cut off before its first value or
    // lane, because loading a project adapts the values and lanes of custom blocks.
    static std::set<std::string> Blocks(const std::string& project) {
        // For example, "Start WaitForTime(1) End; Start CountLoop(3)[End]" becomes "Start
        // WaitForTime; Start CountLoop". The semicolon ends the cut, so every strip keeps its
        // beginning.
        std::set<std::string> canvases;
        std::istringstream lines(project);
        for (std::string line; std::getline(lines, line);)
            canvases.insert(std::regex_replace(line, std::regex(R"([(\[][^;]*)"), ""));
        return canvases;
    }
    // Writes the main canvas first and then one line for each custom block.
    static std::string TextOf(const PProject& project) {
        auto write = [](const PCanvas& canvas) {
            auto text = CanvasText::Write(canvas);
            // The list of comments may be null. Only identifiers are written here; Reopen()
            // compares the contents.
            if (canvas.positionedCommentBlocks)
                for (auto& comment : *canvas.positionedCommentBlocks)
                    text += " #" + comment.PositionedObject.identifier;
            return text;
        };
        std::string text = write(project.program->mainCanvas);
        // The map sorts the custom blocks by name, so a different order of the definitions does
        // not count as a difference.
        std::map<std::string, std::string> blocks;
        for (auto& block : project.compositeBlockDefinitions)
            blocks[block->typeName] = write(block->canvas);
        for (auto& [name, canvas] : blocks)
            text += "\n" + name + ": " + canvas;
        // Default values and empty lanes need not be stored, so they are left out.
        for (auto needless : {R"((, (0|false))+(?=\)))", R"(\((0|false)\))", R"(\[\])"})
            text = std::regex_replace(text, std::regex(needless), "");
        // The trailing values must go first: "(5, 0, false)" becomes "(5)", while "(0, 0)" becomes
        // "(0)" and is then removed entirely. A default before another value stays, as in "(0,
        // 50)", because it holds the position.
        return text;
    }
    // Returns the path of the project's folder. Saving may move the project to another folder.
    static std::string Folder() {
        return CanvasHandler::Instance->CurrentProject()->Project().ProjectLocation->DebugName();
    }
    // Loads the project through a new, ordinary folder object, so that neither the state in memory
    // nor the limit on steps affects the result. The default path is evaluated at each call and
    // therefore follows a project that has moved. Loading throws if the project is not valid.
    static std::string OnDisk(const std::string& path = Folder()) {
        auto fresh = std::make_shared<ProjectFolder>(path, SaveStrategy::NormalSave);
        return TextOf(PersistenceManager::LoadProject(fresh, {.FailOnValidationError = true}));
    }
    void Save() {
        // Must be read before the save, since an interrupted save may leave canvases from this
        // state.
        auto before = OnDisk();
        // One save in three is unlimited. The others may take 0 to 11 steps, so the interruption
        // falls at different points and some of them still finish.
        ShortLivedFolder::stepsLeft = Below(3) == 0 ? -1 : static_cast<int>(Below(12));
        // Losing the focus also saves the project, so both ways are tried.
        if (Below(2))
            handle->Save({});
        else
            world.NotifyFocus(false);
        // Removes only the expected error. Any other stays in the list and fails the check after
        // the step.
        bool failed = std::erase(errors, "std::runtime_error: killed") > 0;
        ShortLivedFolder::stepsLeft = -1;
        std::string now;
        // Even after an interrupted save, the project on disk must load.
        ASSERT_NO_THROW(now = OnDisk()) << "after " << before;
        auto wanted = TextOf(CanvasHandler::Instance->CurrentProject()->Project());
        if (failed) {
            ++failures;
            // Each canvas is judged on its own, so a mixture of old and new canvases is accepted
            // after a failure. A custom block with an empty canvas, whose line ends with ": ", is
            // accepted as well. After a complete save, the whole text must match.
            auto known = Blocks(before + "\n" + wanted);
            for (auto& canvas : Blocks(now))
                ASSERT_TRUE(known.contains(canvas) || canvas.ends_with(": "))
                    << canvas << "\nis neither the new canvas nor one of\n"
                    << before;
        } else {
            ASSERT_EQ(now, wanted);
        }
    }
    // Disposes the bridge and sets everything up again, as after a restart of the app.
    void BeginAnew() {
        bool isOver = false;
        // The test holds pictures up at each step, so they are released before waiting for the end
        // of the disposal.
        pictures.GoOn();
        bridge->DisposeQBE([&] { isOver = true; });
        // The disposal reports its end through a callback, and setting up again must wait for it.
        Until([&] { return isOver; });
        Begin();
        FeatureManager::Instance->Enable(Feature::CommentBlocks, Mode::Release);
    }
    void Reopen() {
        // One time in three, the project first moves to another folder.
        if (Below(3) == 0)
            handle->ChangeProjectFolder(persistence->GetValidNewProjectFolderPath(), Below(2), {});
        // Keeps the old project alive after it has been closed, so that its last state can be
        // compared with the disk.
        auto project = CanvasHandler::Instance->CurrentProject()->shared_from_this();
        if (Below(3))
            Close();
        else
            BeginAnew();
        auto path = project->Project().ProjectLocation->DebugName();
        auto before = OnDisk(path);
        // Nothing was saved explicitly before, so this shows that closing or disposing has stored
        // the latest edits.
        ASSERT_EQ(before, TextOf(project->Project()));
        // One time in three, the project is opened with the strategy SaveInNewFolder, so later
        // saves also cover that case.
        handle = Open(*bridge->ProjectHandler.GetProjectInfo(std::make_shared<ShortLivedFolder>(
            path, Below(3) ? SaveStrategy::NormalSave : SaveStrategy::SaveInNewFolder)));
        ASSERT_TRUE(handle) << before;
        ASSERT_EQ(TextOf(CanvasHandler::Instance->CurrentProject()->Project()), before);
        for (auto& comment : GetCommentBlocks(*SnapBlockManager::Instance))
            ASSERT_EQ(comment->CommentContent, comments[comment->Identifier]);
        // A custom block may have been deleted since its sound was recorded, and its entry is then
        // skipped. The empty name stands for the main program, whose sounds are read from the
        // folder by a new bank.
        for (auto& [name, sample] : sounds) {
            auto block = CanvasHandler::Instance->CurrentProject()->FindCompositeBlock(name);
            if (!name.empty() && !block)
                continue;
            ProjectAudioBank ofProject(CanvasHandler::Instance->CurrentProject()->Project().ProjectLocation);
            auto& bank = block ? static_cast<CustomAudioBank&>(*block->compositeBlockAudioBank) : ofProject;
            auto recording = bank.GetAudioInfo(bank.DefaultSoundIndex());
            ASSERT_TRUE(recording) << name;
            ASSERT_EQ(recording->Samples, std::vector{sample}) << name;
        }
    }
};

TEST_F(RandomEditing, LeavesAProjectThatOpensWithAllItsBlocks) {
    NewObject("Bin").Add<Bin>();
    NewObject("Preview").Add<Preview>().random = &random;
    // Replaced before the restart, so that projects created from then on use the folders with
    // interruptible saves.
    persistence = std::make_shared<ShortLivedProjects>();
    BeginAnew();
    // The limit is static and shared by all folders, so it is set before the first project is
    // created.
    ShortLivedFolder::stepsLeft = -1;
    Engine::Ref<IArgumentHandle> argument;
    auto& arguments = BlockArgumentHandler::Instance();
    // The first handler remembers which argument is being edited, and the second gives it a value
    // from 0 to 4 when the picker closes. Nothing is set if no edit has begun.
    auto began = arguments.OnBlockArgumentChangeInitiated.Connect([&](auto& chosen) { argument = chosen; });
    auto ended = arguments.OnBlockArgumentChangeEnded.Connect([&] {
        if (argument)
            argument->SetCurrentValue(static_cast<float>(Below(5)));
    });
    handle = Open(bridge->ProjectHandler.CreateProject());
    ASSERT_TRUE(handle);
    // An ASSERT in a helper only leaves that helper, so the loop checks for a fatal failure
    // itself.
    for (int step = 0; step < random.Steps && !HasFatalFailure(); ++step) {
        SCOPED_TRACE(step);
        pictures.isHeldUp = true;
        // Out of 19 values, 11 to 15 add a block and 7 to 10 drag one, so editing blocks makes up
        // almost half of the steps.
        switch (Below(19)) {
        case 18:
            ChooseValue();
            break;
        case 17:
            Record();
            break;
        case 16:
            Comment();
            break;
        case 0:
        case 1:
            EditOwnBlocks();
            break;
        case 2:
            // Half of the time one step is undone, otherwise 0 to 5 in a row.
            for (auto back = Below(2) ? 1 : Below(6); back > 0; --back)
                bridge->Undo();
            break;
        case 3:
            bridge->Redo();
            break;
        case 4:
            Save();
            break;
        case 5:
            // Reopening is slow compared with the other steps, so only 1 in 57 does it.
            if (Below(3) == 0)
                Reopen();
            break;
        case 6:
            if (Below(2))
                handle->StartExecution();
            else
                handle->StopExecution();
            Frames(5);
            break;
        case 7:
        case 8:
        case 9:
        case 10:
            DragExisting();
            break;
        default:
            // Limits the growth of the canvas. With 25 blocks or more, the step does nothing.
            if (SnapBlockManager::Instance->GetAllSnapBlocks().size() < 25)
                AddNew();
        }
        ASSERT_THAT(errors, testing::IsEmpty());
    }
    // Checks the final state once more, whatever the last random step was.
    Reopen();
    // Without any interrupted save, the checks for partly written projects would never have run.
    EXPECT_GT(failures, 0);
}

} // namespace
