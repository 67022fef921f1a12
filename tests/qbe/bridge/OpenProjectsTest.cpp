/*
 * Exercises projects through opening, editing, running, saving and closing, and checks what is
 * left on the canvas and on the disk. The fixture opens a new project before the test body runs.
 * Tests then move blocks with simulated drags and compare texts such as "Start WaitForTime(1)",
 * from `Program()` for the canvas and from `ProgramOnDisk()` for the stored file. A change of
 * canvas is only requested by a call and completes in `TakePictures()`, so the helpers call both
 * in this order. After `Close()`, a test that goes on editing has to take a new handle from
 * `Open()`.
 */
#include "BridgeTest.h"
#include "foundation/util/Json.h"
#include "qbe/bridge/ProjectThumbnail.h"
#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/files/ProjectFolder.h"
#include "qbe/persistence/library/BlockLibrary.h"
#include "qbe/persistence/sounds/CustomAudioBank.h"
#include "qbe/views/BlockOverlay.h"
#include "qbe/views/inputs/BlockArgumentHandler.h"
#include "qbe/views/inputs/LiteralInput.h"
#include "tests/qbe/canvas/OpenCanvas.h"

using namespace Programming;

namespace {

// Stands for something that an app puts on a block. The component is added within a listener that
// keeps no reference to it, so it leaves its new child in a static field, where the test finds it.
struct AppLabel final : Engine::Component {
    inline static Engine::Ref<Engine::Object> Text;
    void Created() override { Text = GetObject().AddChild("Text"); }
};

// Opens a fresh project for each test and offers the steps that the tests share. The main canvas
// of a new project already holds a "Start" block, which is why tests can attach to it at once.
class OpenProjects : public BridgeTest {
protected:
    // The order of these three fields matters, because members are initialized in the order of
    // their declaration: `info` is created through `projects`, and `handle` is opened from `info`.
    ProjectHandler& projects = bridge->ProjectHandler;
    ProjectInfo info = projects.CreateProject();
    std::shared_ptr<ProjectHandle> handle = Open(info);

    // Leaves the canvas of the new block open. Unlike the main canvas, it has no "Start" block
    // yet, so callers that need one drag it in first.
    std::shared_ptr<BlockDefinition> OpenNewBlock() {
        auto own = handle->CreateNewLocalCompositeBlock();
        BlockHandling::OpenCompositeBlock(own.get());
        TakePictures();
        return own;
    }
    // Asks the canvas handler anew on each call, because tests close and reopen the project and a
    // kept reference would then belong to the former one. A project must be open.
    static ProjectLifespan& Project() { return *CanvasHandler::Instance->CurrentProject(); }
    void OpenOwn(const std::string& name) {
        BlockHandling::OpenCompositeBlock(BlockDefinitionManager::Instance->GetBlockDefinition(name).get());
        TakePictures();
        Frames(15); // until its blocks can be tapped
    }
    // Leaving a custom block that is empty and unused deletes it, so put something into a new
    // block before calling this if it is needed later.
    void GoBack() {
        bridge->CompositeBlockEditingHandler->EndCompositeBlockEditing();
        TakePictures();
        Frames(15);
    }
    // Creates a custom block whose program is "Start" followed by `inside`, returns to the canvas
    // before and gives back the name of the block's type. The name can be passed as `inside` again
    // to nest blocks.
    std::string NewBlockWith(const std::string& inside) {
        auto name = OpenNewBlock()->TypeName();
        DragIn("Start", {-3, 1});
        DragBehind("Start", inside);
        GoBack();
        return name;
    }
    // Deletes the block and all blocks that follow it.
    static void RemoveFromCanvas(std::string_view typeName) {
        // The step must be recorded before the blocks go, because undo returns to the recorded
        // state. A single `Undo()` therefore brings back the whole strip that is deleted here.
        CanvasContent::Current().RecordStep();
        for (auto& entry : SnapModelLogic::PickUp(Find(typeName)).Blocks)
            entry.Block->View->DeleteBlock();
        // Stores the canvas without the blocks. Tests that next delete the block's definition or
        // open another canvas build on this state.
        CanvasContent::Current().SaveCanvas();
    }
};

// Holds the pictures back, so that the change of canvas stays pending while the main canvas can
// still be edited. The block is dragged in after the last save, so it reaches the disk only if the
// main canvas is stored again when it is left.
TEST_F(OpenProjects, KeepWhatChangesWhileAnotherCanvasIsOpened) {
    auto own = handle->CreateNewLocalCompositeBlock();
    handle->Save({});
    pictures.isHeldUp = true;
    BlockHandling::OpenCompositeBlock(own.get());
    Frames(3);
    Touch(Phase::Down, CameraManager::Instance->ScreenToWorldPoint({20, 20}));
    bridge->BlockHandling->CreateCodingBlockWithDrag(*pointers.Fingers().at(0), own);
    TakePictures();
    // The open canvas is now that of `own`, and its only use is the instance that was dragged in
    // during the wait.
    EXPECT_TRUE(CanvasHandler::Instance->CurrentProject()->CurrentCanvas()->EditedBlockIsInUse());
    Close();
    // The semicolon separates two strips: the new block was not attached to "Start".
    EXPECT_EQ(ProgramOnDisk(info), "Start; " + own->TypeName());
}

TEST_F(OpenProjects, OpenABlockOnceWhenItIsAskedForTwice) {
    auto name = NewBlockWith("WaitForTime");
    handle->Save({.Force = true, .GenerateThumbnail = true});
    TakePictures();
    std::vector<std::string> opened;
    // The event carries the name of the opened block, or no value for the main canvas, which is
    // noted as an empty text. Opening, going back and opening again thus gives name, "", name.
    Engine::Connection changes = bridge->OnCanvasChanged.Connect([&](auto& id) { opened.push_back(id.value_or("")); });
    CameraManager::Instance->SetCurrentPosition({1, 0});
    auto open = [&] {
        BlockHandling::OpenCompositeBlock(BlockDefinitionManager::Instance->GetBlockDefinition(name).get());
    };
    open();
    open();
    // The block only opens after the project's thumbnail was taken. Otherwise the thumbnail would show the block.
    EXPECT_THAT(opened, testing::IsEmpty());
    TakePictures();
    // The block is already open here, so this request must not add a second entry.
    open();
    TakePictures();
    EXPECT_THAT(opened, testing::ElementsAre(name));
    GoBack();
    OpenOwn(name);
    EXPECT_THAT(opened, testing::ElementsAre(name, "", name));
}

TEST_F(OpenProjects, ShowOnlyWhatWasOpenedLast) {
    int deleted = 0;
    auto deletions = bridge->OnCompositeBlockDefinitionDeleted.Connect([&](auto&) { ++deleted; });
    auto own = handle->CreateNewLocalCompositeBlock(), other = handle->CreateNewLocalCompositeBlock();
    pictures.isHeldUp = true;
    // With the pictures held up, these three requests pile up. The last one wins, and asking for
    // `own` twice must not cancel it.
    for (auto& tapped : {other, own, own}) {
        BlockHandling::OpenCompositeBlock(tapped.get());
        Frames(3);
    }
    TakePictures();
    EXPECT_EQ(Project().CurrentCanvas()->EditedBlockID(), own->TypeName());
    // When the user leaves an empty custom block that no program uses, it is deleted. `other` was never shown, so the
    // user has not left it, and it must be kept.
    EXPECT_EQ(deleted, 0);
}

// Looking at a library block must not copy it into the project. The first edit makes the local
// copy, and closing stores it.
TEST_F(OpenProjects, KeepTheirCopyOfALibraryBlockFromItsFirstChangeOn) {
    auto record = PCompositeBlockDefinition::New();
    record->editable = true;
    record->canvas = CanvasText::Read("Start");
    // Writes the block into the user's library folder by hand. After the update it is known by its
    // folder name with a slash in front, "/Turn".
    ProjectFolder(BlockLibrary::UserBlockLibraryPath().AbsoluteDiskPath() / "Turn", SaveStrategy::NormalSave)
        .SaveText("compositeBlock.json", Common::SerializeToJson(*record));
    BlockLibrary::UpdateLibraryBlocks();
    BlockHandling::OpenCompositeBlock(BlockDefinitionManager::Instance->GetBlockDefinition("/Turn").get());
    TakePictures();
    EXPECT_THAT(handle->LocalCompositeBlockNames(), testing::IsEmpty());
    DragBehind("Start", "WaitForTime");
    Close();
    // Reads the project from the disk again, so the check does not depend on what is still in
    // memory.
    auto blocks = PersistenceManager::LoadProject(info.ProjectLocation, {}).compositeBlockDefinitions;
    ASSERT_EQ(blocks.size(), 1u);
    EXPECT_EQ(CanvasText::Write(blocks[0]->canvas), "Start WaitForTime(1)");
}

// Deletes two nested blocks together with their use, and expects a single undo to bring back the
// program, both definitions and the sound of the inner one.
TEST_F(OpenProjects, GoBackToBlocksThatWereDeletedSince) {
    // The declarators are evaluated from left to right, so `inner` already has its name when
    // `outer` is built from it.
    auto inner = NewBlockWith("End"), outer = NewBlockWith(inner);
    Project().FindCompositeBlock(inner)->compositeBlockAudioBank->StoreAudioClip(
        -1000, std::make_shared<Engine::Clip>(Engine::Clip{"", 1, 1, {1}}), 0, 1, {});
    Project().FindCompositeBlock(inner)->compositeBlockAudioBank->SaveAudioFiles();
    DragBehind("Start", outer);
    auto program = Program();
    RemoveFromCanvas(outer);
    for (auto& name : {outer, inner})
        handle->DeleteLocalCompositeBlock(name);
    // Saves between deletion and undo, so undo has to restore definitions that the stored project
    // no longer lists.
    handle->Save({});
    auto onDisk = [&] { return PersistenceManager::LoadProject(info.ProjectLocation, {}).compositeBlockDefinitions; };
    EXPECT_THAT(onDisk(), testing::IsEmpty());

    bridge->Undo();
    EXPECT_EQ(Program(), program);
    Close();
    EXPECT_EQ(ProgramOnDisk(info), program);
    ASSERT_EQ(onDisk().size(), 2u);
    // The comparison of the names counts as 1 or 0: one sound is expected for `inner`, none for
    // `outer`.
    for (auto& block : onDisk())
        EXPECT_EQ(block->compositeBlockAudioBank->GetAudioClipIds().size(), block->typeName == inner);

    // The files of a deleted block are removed once undo can no longer restore it.
    handle = Open(info);
    RemoveFromCanvas(outer);
    handle->DeleteLocalCompositeBlock(outer);
    Close();
    // Two blocks were restored and `outer` was deleted again, so the folder of `inner` is the one
    // that remains.
    EXPECT_EQ(info.ProjectLocation->GetSubdirectories("CompositeBlocks")->size(), 1u);
}

// Undo returns to a program whose blocks have changed their shape since the step was recorded.
// What no longer fits must be laid beside the program instead of making the step or the next
// opening fail.
TEST_F(OpenProjects, GoBackAlthoughABlockHasChangedItsType) {
    auto own = NewBlockWith("StripParameter-1"), other = NewBlockWith("End");
    OpenCanvas::Load("Start " + own + "[" + other + "]");
    Frames(15);
    // Records the step that undo returns to below. At this moment the lane still exists and
    // `other` is still an instruction inside it.
    RemoveFromCanvas(other);
    // Removes the lane of `own`, and makes `other` a reporter, which does not fit into the lane any more.
    OpenOwn(own);
    RemoveFromCanvas("StripParameter-1");
    GoBack();
    OpenOwn(other);
    CompositeBlockEditingHandle settings(Project().CurrentCanvas()->EditedBlock(), true);
    EXPECT_TRUE(settings.SetBlockType(BlockType::Reporter));
    GoBack();
    EXPECT_EQ(Program(), "Start " + own);
    bridge->Undo();
    // The lane comes back empty, as "[]". The former content lies in a strip of its own, where "="
    // marks a reporter.
    auto program = "Start " + own + "[]; =" + other;
    EXPECT_EQ(Program(), program)
        << "undo must not skip this step, because it would then undo all earlier ones at once";
    // Visiting `own`, closing and loading must all leave the restored program as it is, including
    // the empty lane.
    OpenOwn(own);
    GoBack();
    Close();
    handle = Open(info);
    ASSERT_TRUE(handle);
    EXPECT_EQ(Program(), program);

    // Undo restores `outer`. It contains `inner` as an instruction, but `inner` has become a reporter since.
    auto inner = NewBlockWith("End"), outer = NewBlockWith(inner);
    DragBehind(own, outer);
    program = Program();
    RemoveFromCanvas(outer);
    handle->DeleteLocalCompositeBlock(outer);
    OpenOwn(inner);
    CompositeBlockEditingHandle ofInner(Project().CurrentCanvas()->EditedBlock(), true);
    EXPECT_TRUE(ofInner.SetBlockType(BlockType::Reporter));
    GoBack();
    bridge->Undo();
    ASSERT_EQ(Program(), program);
    // Inside the restored `outer`, `inner` has moved from behind "Start" to a strip of its own,
    // because a reporter cannot follow an instruction.
    EXPECT_EQ(CanvasText::Write(Project().FindCompositeBlock(outer)->canvas), "Start; =" + inner);
    Close();
    EXPECT_TRUE(Open(info));
}

// Tries changes that would leave a project that cannot be loaded. They must be refused, and the
// project must open again afterwards.
TEST_F(OpenProjects, TakeNothingThatKeepsThemFromOpeningAgain) {
    auto own = NewBlockWith("End");
    OpenOwn(own);
    RemoveFromCanvas("End");
    // The block now uses itself as an instruction, so it must not become a reporter.
    DragBehind("Start", own);
    CompositeBlockEditingHandle settings(Project().CurrentCanvas()->EditedBlock(), true);
    EXPECT_FALSE(settings.SetBlockType(BlockType::Reporter));
    // Loads from the disk on each call. No save comes between a setting and its check, so the icon
    // and the colour must be stored as soon as they are set.
    auto stored = [&] {
        return PersistenceManager::LoadProject(info.ProjectLocation, {}).compositeBlockDefinitions.at(0);
    };
    EXPECT_TRUE(settings.SetIcon("/Animals/cat"));
    EXPECT_EQ(stored()->iconFilePath, "/Animals/cat");
    EXPECT_TRUE(settings.SetColor("Blue"));
    EXPECT_EQ(stored()->colorName, "Blue");
    GoBack();

    auto record = PCompositeBlockDefinition::New();
    // No definition exists for "UnknownHere", so adding this model must throw and leave nothing
    // behind in the project.
    record->canvas = CanvasText::Read("Start UnknownHere");
    ProjectFolder(folder / "Stranger", SaveStrategy::NormalSave)
        .SaveText("compositeBlock.json", Common::SerializeToJson(*record));
    EXPECT_THROW(handle->AddModelBlock(folder / "Stranger"), ProgramValidationException);
    Close();
    EXPECT_TRUE(Open(info));
}

// Adds a model, gives the copy a sound, deletes it and adds the model again. The second copy has
// the same name but must not inherit the sound of the first.
TEST_F(OpenProjects, TakeAModelAgainAsItIs) {
    auto record = PCompositeBlockDefinition::New();
    record->canvas = CanvasText::Read("Start");
    ProjectFolder(folder / "Model", SaveStrategy::NormalSave)
        .SaveText("compositeBlock.json", Common::SerializeToJson(*record));
    auto sounds = [&] {
        return Project().FindCompositeBlock("Model")->compositeBlockAudioBank->GetAudioClipIds().size();
    };
    // In the first round, deletion and new copy fall between two saves. In the second round, the
    // deletion is saved on its own.
    for (bool isSavedBetween : {false, true}) {
        SCOPED_TRACE(isSavedBetween);
        handle->AddModelBlock(folder / "Model");
        Project().FindCompositeBlock("Model")->compositeBlockAudioBank->StoreAudioClip(
            -1000, std::make_shared<Engine::Clip>(Engine::Clip{"", 1, 1, {1}}), 0, 1, {});
        handle->Save({});
        handle->DeleteLocalCompositeBlock("Model");
        if (isSavedBetween)
            handle->Save({});
        handle->AddModelBlock(folder / "Model");
        Close();
        handle = Open(info);
        EXPECT_EQ(sounds(), 0u);
        // Frees the name "Model" for the next round.
        handle->DeleteLocalCompositeBlock("Model");
    }
}

TEST_F(OpenProjects, ShowACanvasWhereItWasLeftThoughTheOtherOneStillMoved) {
    auto own = NewBlockWith("End");
    auto& camera = *CameraManager::Instance;
    auto place = camera.CurrentPosition();
    OpenOwn(own);
    // Starts a movement on the block's canvas that is still under way when the canvas is left
    // three frames later.
    camera.AnimateCameraTo(place + Vector2{5, 1}, 4, 0.7f);
    Frames(3);
    GoBack();
    // Gives a movement that was not stopped the time to carry the camera away from `place`.
    Frames(40);
    EXPECT_EQ(camera.CurrentPosition(), place);
}

// A number pad only reports the chosen value when it closes. If the user leaves the canvas while the number pad is
// open, the value must be saved nevertheless.
TEST_F(OpenProjects, KeepTheValueThatIsChosenWhileTheirCanvasIsLeft) {
    DragBehind("Start", "WaitForTime");
    auto own = NewBlockWith("End");
    auto& arguments = BlockArgumentHandler::Instance();
    // The two listeners below play the number pad: the first remembers which argument was tapped,
    // the second sets the chosen value when the editing ends.
    Engine::Ref<IArgumentHandle> value;
    float chosen = 5;
    auto began = arguments.OnBlockArgumentChangeInitiated.Connect([&](auto& argument) { value = argument; });
    auto ended = arguments.OnBlockArgumentChangeEnded.Connect([&] { value->SetCurrentValue(chosen); });
    // The first round closes the project directly and expects 6, the second one goes to another
    // canvas before and expects 7. As the number differs, a value left from the round before
    // cannot pass.
    for (bool toAnotherCanvas : {false, true}) {
        handle->Save({});
        chosen += 1;
        Engine::Pointer tap;
        Find("WaitForTime").RootObject()->FindInChildren<LiteralInput>()->PointerClick(tap);
        if (toAnotherCanvas)
            OpenOwn(own);
        Close();
        EXPECT_EQ(ProgramOnDisk(info), "Start WaitForTime(" + Engine::ShortestText(chosen) + ")");
        handle = Open(info);
    }
}

// The editor of the comment stays open after each `write`, so losing the focus, closing and
// quitting each have to store the unfinished text themselves.
TEST_F(OpenProjects, KeepTheCommentThatIsBeingWritten) {
    FeatureManager::Instance->Enable(Feature::CommentBlocks, Mode::Release);
    ProgrammingCanvasPropertyManager::Instance->MainCanvasView->AddCommentBox();
    auto write = [this](const std::string& text) {
        IBlockActions::Current->EditComment(*GetCommentBlocks(*SnapBlockManager::Instance).back());
        Engine::DeviceInput::Current().TextEntered(text);
        Frame();
    };
    // The file may not exist. It then counts as empty, and the check fails with a readable
    // message.
    auto onDisk = [this] { return info.ProjectLocation->LoadText("comments.json", Required::No).value_or(""); };
    write("Left"); // replaces the text "Tap to edit" of a new comment
    world.NotifyFocus(false);
    EXPECT_THAT(onDisk(), testing::HasSubstr("\"Left\""));
    bridge->Undo();
    EXPECT_EQ(GetCommentBlocks(*SnapBlockManager::Instance).size(), 0u)
        << "the text must not be an undo step of its own";
    bridge->Redo();
    write(" and");
    Close();
    EXPECT_THAT(onDisk(), testing::HasSubstr("\"Left and\""));
    handle = Open(info);
    write(" right");
    world.NotifyQuit();
    EXPECT_THAT(onDisk(), testing::HasSubstr("\"Left and right\""));
}

// Closes the project from within an event that the project itself causes. Each case registers
// `close` and then triggers its event, so the code that raised the event has to cope with a
// project that is closing.
TEST_F(OpenProjects, CanBeClosedByWhoeverHearsOfThem) {
    struct Case {
        const char* when;
        std::function<void(std::function<void()> close)> listen;
    };
    // The listener is added when the program already runs, so the start does not trigger it. The
    // next change it hears of is the stop that the case provokes.
    auto runInNewBlock = [&](auto close) {
        OpenNewBlock();
        DragIn("Start", {-3, 1});
        DragBehind("Start", "WaitForTime");
        handle->StartExecution();
        Frames(2);
        bridge->OnExecutionStatusChanged.Add(handle.get(), [close](auto, bool) { close(); });
    };
    for (auto& [when, listen] : {
             Case{"a program stops since its canvas is left",
                  [&](auto close) {
                      runInNewBlock(close);
                      bridge->CompositeBlockEditingHandler->EndCompositeBlockEditing();
                  }},
             Case{"a program stops for a step back",
                  [&](auto close) {
                      runInNewBlock(close);
                      bridge->Undo();
                  }},
             Case{"another canvas is there",
                  [&](auto close) {
                      bridge->OnCanvasChanged.Add(handle.get(), [close](auto&) { close(); });
                      OpenNewBlock();
                  }},
             Case{"an empty block goes",
                  [&](auto close) {
                      bridge->OnCompositeBlockDefinitionDeleted.Add(handle.get(), [close](auto&) { close(); });
                      OpenNewBlock();
                      bridge->CompositeBlockEditingHandler->EndCompositeBlockEditing();
                  }},
         }) {
        SCOPED_TRACE(when);
        int closed = 0;
        // A callback adds 1 only if the closing is over when it is called. A callback that came
        // too early would add 0, and the wait for 2 below would not succeed.
        listen([&] {
            // Closes twice, because both callers must be notified.
            for (int i = 0; i < 2; ++i)
                handle->Close([&] { closed += !CanvasHandler::Instance->IsClosingProject(); });
        });
        Until([&] { return closed == 2; });
        EXPECT_EQ(Program(), "");
        handle = Open(info);
        ASSERT_TRUE(handle);
        // The cases edit custom blocks only, so the main program must be the untouched "Start".
        EXPECT_EQ(Program(), "Start");
    }
}

// The undo stops the program, and the listener then leaves the block's canvas in the middle of
// that undo. The step of the block must not be applied to the main canvas, which is open by then.
TEST_F(OpenProjects, KeepTheirProgramWhenAStepBackEndsTheEditingOfABlock) {
    OpenNewBlock();
    DragIn("Start", {-3, 1});
    DragBehind("Start", "WaitForTime");
    // Gives undo a step of the block to take back.
    DragIn("End", {-3, -1});
    handle->StartExecution();
    Frames(2);
    bridge->OnExecutionStatusChanged.Add(
        handle.get(), [this](auto, bool) { bridge->CompositeBlockEditingHandler->EndCompositeBlockEditing(); });
    bridge->Undo();
    EXPECT_TRUE(CanvasHandler::Instance->CurrentProject()->IsEditingMainCanvas());
    EXPECT_EQ(Program(), "Start");
}

// A project that cannot be opened must report this with one message and must not block the next
// one.
TEST_F(OpenProjects, LeaveTheWayFreeWhenTheyFail) {
    Close();
    // Very old projects have a file "audioMeta.json" directly in their folder. They can no longer be opened.
    for (auto file : {"program.json", "audioMeta.json"}) {
        auto bad = projects.CreateProject();
        // The single brace is no complete JSON, so "program.json" cannot be read.
        bad.ProjectLocation->SaveText(file, "{");
        EXPECT_FALSE(projects.OpenProject(bad, {}, false));
        EXPECT_THAT(messages, testing::SizeIs(1));
        messages.clear();
        Frames(2);
        ASSERT_TRUE(Open(info));
        Close();
    }
}

TEST_F(OpenProjects, AreNotCopiedWhenNothingButTheScreenIsAnother) {
    Close();
    auto project = PersistenceManager::LoadProject(info.ProjectLocation, {});
    // Changes only the stored view, not the program.
    project.program->mainCanvas.viewState.scale = 1000;
    PersistenceManager::SaveProjectToDisk(project);
    // The same folder, but with the strategy that a changed project is saved to a new one, as for
    // a sample. A needless save would show up as a second folder.
    auto sample = std::make_shared<ProjectFolder>(info.ProjectLocation->DebugName(), SaveStrategy::SaveInNewFolder);
    Open(*projects.GetProjectInfo(sample));
    Close();
    EXPECT_EQ(persistence->GetUserDefinedProjectFolders().size(), 1u);
}

// Changes a project that must not be overwritten. The handle has to name the new folder even after
// closing, since this is how the caller learns where the program went.
TEST_F(OpenProjects, TellWhereTheyWentAndKeepTheirNewName) {
    Close();
    auto lesson = std::make_shared<ProjectFolder>(info.ProjectLocation->DebugName(), SaveStrategy::SaveInNewFolder);
    handle = Open(*projects.GetProjectInfo(lesson));
    handle->Info()->SetName("Mine");
    DragBehind("Start", "WaitForTime");
    Close();
    ASSERT_TRUE(handle->Info());
    info = *handle->Info();
    EXPECT_NE(info.ProjectLocation, lesson);
    EXPECT_EQ(ProgramOnDisk(info), "Start WaitForTime(1)");
    EXPECT_EQ(projects.GetProjectInfo(info.ProjectLocation)->Name(), "Mine");
}

TEST_F(OpenProjects, LeaveTheirProgramAndItsPictureWhenTheAppEnds) {
    DragBehind("Start", "WaitForTime");
    // Without the old file, the picture found at the end can only have been made while quitting.
    info.ProjectLocation->DeleteFile("thumbnail.png");
    world.NotifyQuit();
    EXPECT_GT(renderer.pieces, 0u);
    EXPECT_EQ(ProgramOnDisk(info), "Start WaitForTime(1)");
    EXPECT_TRUE(info.ProjectLocation->FileExists("thumbnail.png"));
}

TEST_F(OpenProjects, GetANewPictureEvenIfTheAppWasKilledBefore) {
    DragBehind("Start", "WaitForTime");
    // Saves the program but asks for no picture, so the copy below has a program that is newer
    // than its thumbnail.
    handle->Save({});
    // A copy of the folder is what a killed app would leave.
    std::filesystem::copy(info.ProjectLocation->DebugName(), folder / "left", std::filesystem::copy_options::recursive);
    Close();
    auto left = std::make_shared<ProjectFolder>(folder / "left", SaveStrategy::NormalSave);
    left->SaveText("thumbnail.png", "old");
    // In the first round the marker "old" must be replaced, because the picture is still due. In
    // the second round nothing has changed since, so the marker must survive.
    for (auto picture : {"new", "unchanged"}) {
        Open(*projects.GetProjectInfo(left));
        Close();
        EXPECT_EQ(left->LoadText("thumbnail.png", Required::Yes) == "old", picture == std::string("unchanged"));
        left->SaveText("thumbnail.png", "old");
    }
}

TEST_F(OpenProjects, ShowTheirProgramOnTheirPictureWhereverTheyWereLeft) {
    DragBehind("Start", "WaitForTime");
    auto& camera = *CameraManager::Instance;
    auto& picture = ThumbnailGenerator::Instance->SnapShotCamera();
    // This is a reference to the bridge's own setting, so the usual size has to be put back at the
    // end.
    auto& size = bridge->ThumbnailDimensions();
    auto usual =
        std::exchange(size, {1600, 800}); // wider than the screen, so that the picture can show more than the user saw
    // `half` leads from the left edge of the screen to the position of the camera.
    Vector2 start = camera.CurrentPosition(), half = start - camera.ScreenToWorldPoint({0, 400});
    // With the camera here, the left edge of the screen is 1.5 to the right of the block's handle,
    // so the block is just out of sight.
    Vector2 besideScreen = HandleOf("WaitForTime") + Vector2{1.5f, 0} + half;
    // The block is in sight from the first place, just outside from the second and far away from
    // the third. Only the first picture may therefore equal the user's view, and the other two
    // must move towards the block.
    for (Vector2 place : {start + Vector2{1, 0}, besideScreen, start + Vector2{40, 0}}) {
        camera.SetCurrentPosition(place);
        handle->Save({.GenerateThumbnail = true});
        TakePictures();
        Vector2 shown = picture.Rect().WorldPosition().Flat();
        EXPECT_LT((shown - HandleOf("WaitForTime")).Length(), 6);
        EXPECT_EQ(shown == place, place.x < besideScreen.x)
            << "if the block was in sight, the thumbnail must show the same view";
        EXPECT_EQ(camera.CurrentPosition(), place);
    }
    size = usual;
}

TEST_F(OpenProjects, CanBeStoppedByWhoeverHearsOfTheStart) {
    DragBehind("Start", "WaitForTime");
    // Stops the program from within its own start. The check keeps the listener from stopping once
    // more when it hears of the rest that follows.
    handle->OnUnrestChanged.Add([this](Unrest now) {
        if (now != Unrest::None)
            handle->StopExecution();
    });
    handle->StartExecution();
    EXPECT_EQ(handle->CurrentUnrest(), Unrest::None);
}

TEST_F(OpenProjects, KnowWhatRunsThoughTheAppFails) {
    DragBehind("Start", "WaitForTime");
    // Takes any arguments, because the events that it is added to pass different ones.
    auto fail = [](auto&&...) { throw std::runtime_error("the app fails"); };
    bridge->OnExecutionStatusChanged.Add(handle.get(), fail);
    handle->OnUnrestChanged.Add(fail);
    handle->StartExecution();
    EXPECT_EQ(handle->CurrentUnrest(), Unrest::StripRunning);
    handle->StopExecution();
    EXPECT_EQ(handle->CurrentUnrest(), Unrest::None);
    // Empties the list while checking it. `Each` also accepts an empty list, so this says that no
    // other error occurred.
    EXPECT_THAT(std::exchange(errors, {}), testing::Each("std::runtime_error: the app fails"));
}

TEST_F(OpenProjects, KnowTheParametersOfABlockThoughTheAppFails) {
    OpenNewBlock();
    // The failing listener must not cut short what happens when the parameter is dropped.
    bridge->BlockHandling->OnRecommendedPaletteChanged.Add(handle.get(),
                                                           [](auto&) { throw std::runtime_error("the app fails"); });
    DragIn("Parameter-N1", {-3, 1});
    Close();
    EXPECT_TRUE(Open(info)); // fails if the block does not know its parameter
    EXPECT_THAT(std::exchange(errors, {}), testing::Each("std::runtime_error: the app fails"));
}

TEST_F(OpenProjects, ShowWhatTheAppMakesOnNewBlocks) {
    // `block` has a deduced type here, so `template` is needed for the compiler to read
    // `Add<AppLabel>` as a template call. The text ends up two levels below the overlay, and the
    // camera must see its layer all the same.
    Engine::Connection places = BlockOverlay::Instance().OnBlockOverlayInstantiated.Connect(
        [](auto& block) { block.BlockOverlays.at(0).OverlayTransform->AddChild("Label").template Add<AppLabel>(); });
    DragBehind("Start", "WaitForTime");
    EXPECT_TRUE(CameraManager::Instance->ProgrammingCamera().Sees(AppLabel::Text->Layer()));
}

// Lets listeners throw while the canvas and the definitions change. Opening, deleting and closing
// must still run to their end, or the stored program would refer to a block that is missing.
TEST_F(OpenProjects, OpenAgainThoughTheAppFailsWhenItShowsOtherBlocks) {
    auto inner = NewBlockWith("End"), outer = NewBlockWith(inner);
    DragBehind("Start", outer);
    Project().FindCompositeBlock(outer)->canvas.viewState.scale = CameraManager::Instance->MaxZoom();
    auto fail = [](auto&&...) { throw std::runtime_error("the app fails"); };
    BlockDefinitionManager::Instance->OnCustomBlockDefinitionsUpdated.Add(handle.get(), fail);
    CameraManager::Instance->OnCameraChanged.Add(handle.get(), fail);
    std::optional<std::string> canvas;
    auto changes = bridge->OnCanvasChanged.Connect([&](auto& opened) { canvas = opened; });
    OpenOwn(outer);
    EXPECT_EQ(canvas, outer);
    RemoveFromCanvas(inner);
    handle->DeleteLocalCompositeBlock(inner);
    Close();
    EXPECT_EQ(ProgramOnDisk(info), "Start " + outer); // would throw if a block was missing
    EXPECT_THAT(std::exchange(errors, {}), testing::Each("std::runtime_error: the app fails"));
}

// Makes pictures of another project while this one is open. Loading foreign programs must leave
// the open project's definitions, canvas and camera as they were.
TEST_F(OpenProjects, LeaveRoomForPicturesOfOthers) {
    auto own = handle->CreateNewLocalCompositeBlock()->TypeName();
    auto other = projects.CreateProject().ProjectLocation;
    auto program = other->LoadText("program.json", Required::Yes).value();
    // The 7 replaced characters are the word Start and its two quotes. The result is a program
    // with a block that does not exist.
    other->SaveText("unknown.json", program.replace(program.find("\"Start\""), 7, "\"Unknown\""));
    int count = 0;
    for (auto file : {"program.json", "unknown.json"})
        GenerateThumbnail(other, {.ProgramFileName = file}, [&](auto& picture) { count += picture != nullptr; });
    // Checked before the frames that finish the pictures, so the own block must be known even
    // while they are pending.
    EXPECT_TRUE(BlockDefinitionManager::Instance->GetBlockDefinition(own));
    Frames(2);
    EXPECT_EQ(count, 1);
    EXPECT_GT(renderer.pieces, 0u);
    EXPECT_FALSE(CameraManager::Instance->GetObject().Parent()->FindChild("Thumbnail"));
    EXPECT_EQ(Program(), "Start");
}

TEST_F(OpenProjects, AParameterThatWasRemovedWhileItsBlockWasInUseGoesLater) {
    auto own = NewBlockWith("Parameter-N1");
    DragBehind("Start", own);
    OpenOwn(own);
    RemoveFromCanvas("Parameter-N1");
    GoBack();
    EXPECT_EQ(Program(), "Start " + own + "(0)") << "the program may store a value for the parameter";
    RemoveFromCanvas(own);
    // Visits the block again now that no program uses it. Leaving it this time drops the
    // parameter, so the instance dragged in afterwards has no "(0)".
    OpenOwn(own);
    GoBack();
    DragBehind("Start", own);
    EXPECT_EQ(Program(), "Start " + own);
}

// The same rule as for parameters: a lane stays while a program keeps blocks in it, here "End",
// and goes with the next visit after the last use was removed.
TEST_F(OpenProjects, ALaneThatWasRemovedWhileItHeldBlocksGoesLater) {
    auto own = NewBlockWith("StripParameter-1");
    OpenCanvas::Load("Start " + own + "[End]");
    CanvasContent::Current().SaveCanvas();
    OpenOwn(own);
    RemoveFromCanvas("StripParameter-1");
    GoBack();
    EXPECT_EQ(Program(), "Start " + own + "[End]");
    RemoveFromCanvas(own);
    OpenOwn(own);
    GoBack();
    DragBehind("Start", own);
    EXPECT_EQ(Program(), "Start " + own);
}

TEST_F(OpenProjects, AStepBackRestoresTheTypeOfARemovedParameter) {
    auto own = bridge->ProjectHandler.ActiveProjectHandle()->CreateNewLocalCompositeBlock();
    BlockHandling::OpenCompositeBlock(own.get());
    TakePictures();
    // The part before a colon is the field's own value, the part after it the block plugged in
    // there. The two parameters differ in type, so a wrongly restored type would not fit its
    // field.
    auto program = "Start WaitForTrue(false:Parameter-B1) WaitForTime(1:Parameter-N2)";
    OpenCanvas::Load(program);
    CanvasContent::Current().SaveCanvas();
    CanvasContent::Current().RecordStep();
    Find("Parameter-B1").View->DeleteBlock();
    CanvasContent::Current().SaveCanvas();
    bridge->Undo();
    EXPECT_EQ(Program(), program);
}

TEST_F(OpenProjects, AStepBackInsideABlockRestoresItsValuesOutside) {
    auto own = NewBlockWith("WaitForTime");
    OpenOwn(own);
    // Replaces the content from above, so that the block gets a number parameter, for which the
    // main program then stores 66.
    OpenCanvas::Load("Start MotorPower(1, 2:Parameter-N1)");
    CanvasContent::Current().SaveCanvas();
    GoBack();
    OpenCanvas::Load("Start " + own + "(66)");
    CanvasContent::Current().SaveCanvas();
    auto program = Program();
    OpenOwn(own);
    auto inside = Program();
    RemoveFromCanvas("Parameter-N1");
    DragIn("Parameter-B1", {-3, -2});
    handle->Save({});
    // Takes back the new truth parameter first, then the removal of the number parameter. Its
    // value 66 in the main program must return as well, although the save came in between.
    for (int i = 0; i < 2; ++i)
        bridge->Undo();
    EXPECT_EQ(Program(), inside);
    GoBack();
    EXPECT_EQ(Program(), program);
}

TEST_F(OpenProjects, AStepBackTakesANewParameterAwayAgainAlthoughTheBlockIsInUse) {
    auto own = NewBlockWith("WaitForTime");
    OpenOwn(own);
    DragIn("Parameter-N1", {-3, -2});
    GoBack();
    OpenCanvas::Load("Start " + own + "(66)");
    CanvasContent::Current().SaveCanvas();
    OpenOwn(own);
    RemoveFromCanvas("Parameter-N1");
    DragIn("Parameter-B1", {-3, -2});
    DragIn("Parameter-N2", {-3, -3});
    // Takes back Parameter-N2 and then Parameter-B1. The removal of Parameter-N1 is the third step
    // and is not undone.
    for (int i = 0; i < 2; ++i)
        bridge->Undo();
    GoBack();
    // The first parameter stays, because the main program stores a value for it.
    EXPECT_EQ(Program(), "Start " + own + "(66)");
}

TEST_F(OpenProjects, AReporterInUseReturnsNumbersAgainAfterATruthValueWasTried) {
    auto own = OpenNewBlock()->TypeName();
    CompositeBlockEditingHandle settings(Project().CurrentCanvas()->EditedBlock(), true);
    ASSERT_TRUE(settings.SetBlockType(BlockType::Reporter));
    DragIn("PlusOperator", {-3, 1});
    GoBack();
    // The reporter is plugged into a number field, so it is in use while its content changes below
    // from a number to a truth value and back.
    OpenCanvas::Load("Start WaitForTime(1:" + own + ")");
    CanvasContent::Current().SaveCanvas();
    OpenOwn(own);
    RemoveFromCanvas("PlusOperator");
    DragIn("LessThanOperator", {-3, 1});
    RemoveFromCanvas("LessThanOperator");
    DragIn("MinusOperator", {-3, 1});
    GoBack();
    // The cast to a reference throws if the block is no reporter any more, so the test fails here
    // instead of reading a wrong type.
    auto& reporter = dynamic_cast<DataBlock&>(Find(own));
    EXPECT_EQ(reporter.ValueType(), ParameterValueType::Decimal);
}

} // namespace
