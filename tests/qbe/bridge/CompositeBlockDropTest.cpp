/*
 * Checks what happens when blocks are dropped into a custom block: which ones are taken, where
 * they land, and how undo and redo treat them. `AppZone` stands for the part of the app that
 * receives the drop, and passes it to the `CompositeBlockDropHandler` of the bridge. A drop needs
 * a preceding `SetupCanvas`, which tells the handler which record to fill. The tests compare the
 * canvas (`Program`) with that record (`Inside`), since blocks must leave one and enter the other
 * together.
 */
#include "BridgeTest.h"
#include "qbe/canvas/ProgrammingCanvasView.h"
#include "tests/qbe/canvas/OpenCanvas.h"

using namespace Programming;

namespace {

// Puts blocks that are dropped at the left edge of the screen into a custom block.
struct AppZone final : AbstractBlockDropZone {
    CompositeBlockDropHandler* handler = nullptr;
    bool wasTaken = false;

    int DropZonePriority() const override { return 1; }
    // The tests drop at x = -7 to hit this zone. Their other drops stay to the right of -6.
    bool IsOverDropZone(Engine::Vector2 at) override { return at.x < -6; }
    void HandleDrop(const Blocks& blocks, Engine::Pointer&) override {
        wasTaken = handler->HandleDrop(blocks, {0.75f, 0.5f});
    }
};

// `own` is the record that the project itself holds, not a copy, so `Inside` shows what a drop has
// changed. `handler` refers into the bridge that the base constructor has made.
struct CompositeBlockDrop : BridgeTest {
    CompositeBlockDropHandler& handler = bridge->BlockHandling->CompositeBlockDropHandler;
    std::shared_ptr<PCompositeBlockDefinition> own;

    CompositeBlockDrop() {
        auto handle = Open(bridge->ProjectHandler.CreateProject({.DisplayName = "Mine"}));
        auto definition = handle->CreateNewLocalCompositeBlock();
        own = dynamic_cast<ICompositeBlockDefinition&>(*definition).SerializableBlockDefinition;
    }

    void Load(const std::string& program) {
        OpenCanvas::Load(program);
        Frames(15); // until the new blocks can be tapped
    }
    std::string Inside() const { return CanvasText::Write(own->canvas); }
    // Reads the blocks of the preview, which are separate from the record. A drop has to update
    // both.
    static std::string Previewed() {
        PCanvas canvas;
        ProjectSerializer::Save(ProgrammingCanvasPropertyManager::Instance->PreviewCanvasView->SnapBlockWorld(),
                                canvas);
        return CanvasText::Write(canvas);
    }
};

TEST_F(CompositeBlockDrop, BlocksGoFromTheCanvasIntoAUserMadeBlock) {
    auto& zone = NewObject("Zone").Add<AppZone>();
    zone.handler = &handler;
    // Clears the flag first, so a drop that does not reach the zone counts as refused and not as
    // the result of the drag before.
    auto take = [&](const char* block) {
        zone.wasTaken = false;
        Drag(HandleOf(block), {-7, 1});
        return zone.wasTaken;
    };
    handler.SetupCanvas(own);
    ThumbnailGenerator::Instance->GenerateThumbnail({.CameraWorldPosition = Vector2{1, 2}, .Zoom = 5}, [](auto&) {});
    Load("Start WaitForTime(1:TimerRead) CountLoop(2)[End]; StartOnTrue End; =PlusOperator(1, 2)");
    EXPECT_TRUE(take("WaitForTime"));
    EXPECT_TRUE(take("StartOnTrue"));
    EXPECT_TRUE(take("PlusOperator"));
    EXPECT_EQ(Program(), "Start");
    // A strip without a trigger gets a `Start` in front, while a strip with its own trigger and a
    // loose reporter stay as they are. `CountLoop` comes along because it hangs behind the dragged
    // block.
    auto inside = "Start WaitForTime(1:TimerRead) CountLoop(2)[End]; StartOnTrue(false) End; =PlusOperator(1, 2)";
    EXPECT_EQ(Inside(), inside);
    EXPECT_EQ(Previewed(), inside);
    // The drop is at {0.75, 0.5} of the view whose centre is {1, 2}. With zoom 5, the numbers fit
    // a view 10 high and 16 wide, like the screen of 1280 × 800: x = 1 + 0.25 * 16 = 5, and y
    // stays at 2.
    auto place = own->canvas.positionedSequences.at(0).position;
    EXPECT_NEAR(place.x, 5, 0.01);
    EXPECT_NEAR(place.y, 2, 0.01);
    EXPECT_TRUE(handler.DropRecorded);

    // `HandleDrop` must refuse the blocks if one of them may not be inside the custom block, even if it is not the one
    // that the finger holds. It must also refuse them if the custom block cannot be changed now.
    auto& typeName = own->typeName;
    // Has the same type name and content as `own` but is another object, so the name alone must
    // not decide whether a drop is accepted.
    auto notOfTheProject = std::make_shared<PCompositeBlockDefinition>(*own);
    struct Case {
        std::string program;
        std::shared_ptr<PCompositeBlockDefinition> filled;
        std::string edited;
    };
    for (auto& [program, filled, edited] :
         {Case{"Start; WaitForTime(1) " + typeName, own, ""}, Case{"Start; WaitForTime(1:Parameter-N1)", own, ""},
          Case{"Start; WaitForTime(1) StripParameter-1", own, ""}, Case{"Start; WaitForTime(1)", notOfTheProject, ""},
          Case{"Start; WaitForTime(1)", own, typeName}, Case{"Start; WaitForTime(1)", nullptr, ""}}) {
        SCOPED_TRACE(program + " " + edited);
        handler.Clear();
        handler.SetupCanvas(filled);
        // The function refers to the loop variable `edited`, so the previous one must be put back
        // before the iteration ends.
        auto getEdited = std::exchange(CanvasContent::Current().EditedBlockId, [&] { return edited; });
        Load(program);
        EXPECT_FALSE(take("WaitForTime"));
        EXPECT_EQ(Program(), program);
        // The text does not tell where the view hangs, so a block left on a wrong parent after the
        // drag would show up only here.
        EXPECT_EQ(Find("WaitForTime").View->RootObject()->Parent(),
                  SnapSystemConfiguration::Current().ProgrammingParentTransform);
        EXPECT_EQ(Inside(), inside);
        CanvasContent::Current().EditedBlockId = getEdited;
    }

    // If a block from the palette is refused, it stays on the canvas like any other block.
    handler.SetupCanvas(own);
    Load("Start");
    DragIn(typeName, {-7, 1});
    EXPECT_EQ(Program(), "Start; " + typeName);
    bridge->Undo();
    EXPECT_EQ(Program(), "Start");
}

TEST_F(CompositeBlockDrop, StepsBackInsideTheBlockLeaveWhatWasPutIntoItSince) {
    auto open = [&] {
        handler.SetupCanvas(own);
        handler.OpenCompositeBlockForEditing();
        TakePictures();
    };
    open();
    DragIn("StartOnTrue", {-3, 1});
    bridge->CompositeBlockEditingHandler->EndCompositeBlockEditing();
    TakePictures();
    handler.HandleDrop({Find("Start").Share()}, {0.5f, 0.5f});
    open();
    // The step was recorded before `Start` was dropped in from the main canvas. Going back to the
    // whole canvas of that time would lose `Start`.
    bridge->Undo();
    EXPECT_EQ(Program(), "StartOnTrue(false); Start");
}

TEST_F(CompositeBlockDrop, AStepBackTakesOutWhatWasPutIn) {
    auto& zone = NewObject("Zone").Add<AppZone>();
    zone.handler = &handler;
    handler.SetupCanvas(own);
    Load("Start WaitForTime(1) End; =PlusOperator(1, 2)");
    Drag(HandleOf("WaitForTime"), {-7, 1});
    Drag(HandleOf("PlusOperator"), {-7, 1});
    EXPECT_EQ(Inside(), "Start WaitForTime(1) End; =PlusOperator(1, 2)");
    // Opens and leaves the custom block. Undo must still be able to take the blocks out of it.
    handler.OpenCompositeBlockForEditing();
    TakePictures();
    bridge->CompositeBlockEditingHandler->EndCompositeBlockEditing();
    TakePictures();
    // Each step back undoes one drop, the latest first: the reporter goes, and then the strip. The
    // single step forth below therefore brings back the strip alone, and the reporter stays on the
    // canvas.
    bridge->Undo();
    EXPECT_EQ(Inside(), "Start WaitForTime(1) End");
    bridge->Undo();
    EXPECT_EQ(Program(), "Start WaitForTime(1) End; =PlusOperator(1, 2)");
    EXPECT_EQ(Inside(), "");
    bridge->Redo();
    EXPECT_EQ(Program(), "Start; =PlusOperator(1, 2)");
    EXPECT_EQ(Inside(), "Start WaitForTime(1) End");
}

TEST_F(CompositeBlockDrop, AStepForthOnlyPutsInWhatTheStepBackTookOut) {
    handler.SetupCanvas(own);
    for (auto type : {"WaitForTime", "MotorBrake"}) {
        Load(std::string("Start ") + type);
        // There is no drag here, so the test records a step itself before each drop. The two steps
        // back below rely on this.
        CanvasContent::Current().RecordStep();
        handler.HandleDrop({Find(type).Share()}, {0.5f, 0.5f});
    }
    // The user adds a block to the first strip, and moves the second.
    auto& strips = own->canvas.positionedSequences;
    // These changes go straight into the record and are not steps of their own. The steps forth
    // must bring back the strips as they were when taken out, not as they were dropped.
    strips.at(0).PositionedObject.instructions.emplace_back("End");
    strips.at(1).position = {7, 8};
    auto before = Inside();
    bridge->Undo();
    bridge->Undo();
    bridge->Redo();
    bridge->Redo();
    EXPECT_EQ(Inside(), before);
    // The text contains no positions, so the move needs a check of its own.
    EXPECT_EQ(strips.at(1).position, (Vector2{7, 8}));
}

TEST_F(CompositeBlockDrop, AStepBackTakesOutACopy) {
    auto& zone = NewObject("Zone").Add<AppZone>();
    zone.handler = &handler;
    handler.SetupCanvas(own);
    Load("Start WaitForTime(1)");
    bridge->EnterDuplicationMode({}, {});
    Drag(HandleOf("WaitForTime"), {-7, 1});
    // In duplication mode the finger drags a copy, so the original stays on the canvas. The step
    // back must remove the copy without adding a second block there.
    EXPECT_EQ(Program() + "; " + Inside(), "Start WaitForTime(1); Start WaitForTime(1)");
    bridge->Undo();
    EXPECT_EQ(Program(), "Start WaitForTime(1)");
    EXPECT_EQ(Inside(), "");
    bridge->Redo();
    EXPECT_EQ(Inside(), "Start WaitForTime(1)");
}

TEST_F(CompositeBlockDrop, AStepForthBringsBackTheBlockThatItFills) {
    auto& zone = NewObject("Zone").Add<AppZone>();
    zone.handler = &handler;
    auto handle = bridge->ProjectHandler.ActiveProjectHandle();
    auto other = handle->CreateNewLocalCompositeBlock()->TypeName();
    // `own` uses the other custom block, so bringing back `own` alone would leave a name without a
    // definition.
    own->canvas = CanvasText::Read("Start " + other);
    handler.SetupCanvas(own);
    Load("Start WaitForTime(1)");
    Drag(HandleOf("WaitForTime"), {-7, 1});
    bridge->Undo();
    for (auto& name : {own->typeName, other})
        handle->DeleteLocalCompositeBlock(name);
    EXPECT_THAT(handle->LocalCompositeBlockNames(), testing::IsEmpty());
    bridge->Redo();
    EXPECT_EQ(Program(), "Start");
    EXPECT_EQ(handle->LocalCompositeBlockNames(), (std::vector{own->typeName, other}));
    // `Inside` still reads the record that the fixture got at the start, so the step forth must
    // have filled this very object.
    EXPECT_EQ(Inside(), "Start " + other + "; Start WaitForTime(1)");
}

} // namespace
