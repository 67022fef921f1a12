/*
 * Plays an activity screen the way a user would and checks what is shown, stored and executed. The
 * fixture has already stored an activity whose program is `Start`. A test opens the screen on it,
 * acts through buttons, touches or dragged blocks, and lets frames pass so that delayed work can
 * happen. Results are read from the text of `Buttons()`, from the files of the activity, or from
 * the execution engine. The number of frames between two steps matters: a short wait demands a
 * prompt effect, a long one leaves time for saving or for a view to settle.
 */
#include "ActivityScreenTest.h"
#include "engine/ui/controls/TextField.h"
#include "qbe/canvas/Interactions.h"
#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/records/FeatureManager.h"

using namespace Kinetra;
using namespace Programming;

namespace {

TEST_F(ActivityScreenTest, IsProgrammedPlayedLeftAndOpenedAgain) {
    OpenScreen();
    EXPECT_EQ(Buttons(), "start to pad ");
    DragIn("StartOnTrue", {-3, 1}); // keeps running, because its condition never becomes true
    Press(view->startButton);
    Frames(5);
    EXPECT_EQ(Buttons(), "stop to pad ");
    Press(view->stopButton);
    double stopped = clock.Time();
    // Taps about every eleven frames, one in `Press` and ten after it, until the start button
    // gives way. The limit of 10 seconds ends the loop if the taps are ignored forever. The
    // expectation below then accepts 1.5 to 2.5 seconds.
    while (Buttons() == "start to pad " && clock.Time() < stopped + 10) {
        Press(view->startButton); // the first taps were meant for the stop button, which had the same place
        Frames(10);
    }
    EXPECT_NEAR(clock.Time() - stopped, 2, 0.5) << "who goes on tapping wants to start the program again";
    Press(view->stopButton);

    // Loads the project through the directory at each call, so the checks below see what was
    // stored and not what the open canvas holds.
    auto onDisk = [this] { return ProgramOnDisk(*activity->GetActivityDirectory()->LoadProjectInfo()); };
    DragIn("StartOnEdge", {-3, 3});
    Frames(90);
    EXPECT_THAT(onDisk(), testing::HasSubstr("StartOnEdge")) << "each step must be saved soon";
    DragIn("WaitForTime", {1, -1});
    // `Press` lets a single frame pass, so the check that follows fails if the new block waits for
    // the delayed save that the 90 frames above allowed for.
    Press(view->playCanvasButton);
    EXPECT_THAT(onDisk(), testing::HasSubstr("WaitForTime"))
        << "the program must be saved before it runs, because it could crash the app";
    Frames(5);
    EXPECT_EQ(Buttons(), "restart to code ");
    EXPECT_EQ(activity->GetMetaData().EntryCanvas, ActivityMetaData::Canvas::Play);
    EXPECT_TRUE(ExecutionManager::Instance);
    world.NotifyPause(true);
    EXPECT_THAT(onDisk(), testing::HasSubstr("StartOnTrue"));
    world.NotifyPause(false);
    world.NotifyFocus(false);
    world.NotifyFocus(true);
    Frames(5);
    auto run = ExecutionEngine::Instance->CurrentExecution();
    EXPECT_TRUE(run && run->IsExecuting()) << "a system dialog that opens and closes must not stop the program";

    Press(view->backButton);
    pictures.GoOn();
    // The check for an empty list must come first, because `back()` on an empty vector is
    // undefined.
    Until([&] { return !root.events.empty() && root.events.back() == "exit"; });
    EXPECT_EQ(root.GetObject().ChildCount(), 0u);
    auto record = activity->GetActivityDirectory()->Path() / "kinetra-metadata.json";
    // Taken after the exit and before the screen opens again, so any later write of the metadata
    // would show as a different time.
    auto written = std::filesystem::last_write_time(record);
    OpenScreen();
    EXPECT_EQ(Buttons(), "restart to code ");
    EXPECT_EQ(std::filesystem::last_write_time(record), written) << "opening an activity must not write its metadata";
}

TEST_F(ActivityScreenTest, StaysOnItsCanvasWhileANameIsTypedQuickly) {
    OpenScreen();
    auto& name = NewObject("Name").Add<Engine::TextField>();
    auto type = [this] { // Ctrl+A and "Me", all within one frame
        using Engine::Key;
        // All six key changes arrive before the first frame, so the screen has to cope with them
        // together and cannot rely on seeing one key per frame.
        for (auto [key, isDown] : {std::pair{Key::LeftControl, true},
                                   {Key::LeftControl, false},
                                   {Key::LeftShift, true},
                                   {Key::LeftShift, false},
                                   {Key('e'), true},
                                   {Key('e'), false}})
            Engine::DeviceInput::Current().KeyChanged(key, isDown);
        Frames(30);
        return Buttons();
    };
    name.BeginEditing();
    EXPECT_EQ(type(), "start to pad ");
    // Sends the same keys without a text field that is being edited. This proves that they do have
    // an effect, so the first expectation did not pass merely because the keys were ignored.
    name.EndEditing();
    EXPECT_NE(type(), "start to pad ") << "otherwise these keys open the control pad";
}

TEST_F(ActivityScreenTest, SavesTheTextOfACommentSoon) {
    OpenScreen();
    FeatureManager::Instance->Enable(Feature::CommentBlocks, Mode::Release);
    ProgrammingCanvasPropertyManager::Instance->MainCanvasView->AddCommentBox();
    // Gives the new, still empty comment time to be saved. The text set afterwards then needs a
    // save of its own.
    Frames(150);
    GetCommentBlocks(*SnapBlockManager::Instance).back()->SetComment("Turns left");
    Frames(150);
    // A missing file yields an empty optional, which the matcher reports as a failed expectation.
    EXPECT_THAT(activity->GetActivityDirectory()->LoadText("comments.json", Required::No),
                testing::Optional(testing::HasSubstr("Turns left")));
}

TEST_F(ActivityScreenTest, BackEndsACommentInAnOwnBlockBeforeTheBlock) {
    OpenScreen();
    auto project = bridge->ProjectHandler.ActiveProjectHandle();
    BlockHandling::OpenCompositeBlock(project->CreateNewLocalCompositeBlock().get());
    auto isInBlock = [&] { return !bridge->CanvasHandling().CurrentProject()->IsEditingMainCanvas(); };
    Until(isInBlock);
    Frames(30);
    // Stands for a comment that is being edited while the own block is open. The first step back
    // must end this interaction and stay in the block, and the second must leave the block.
    InteractionLifespan::SetInteraction(std::make_shared<CommentEditInteraction>(
        "Text", [](const std::string&) {}, [] {}));
    Frames(5);
    root.wayBack.PopAndInvoke();
    Frames(30);
    EXPECT_FALSE(InteractionLifespan::CurrentInteraction());
    EXPECT_TRUE(isInBlock());
    root.wayBack.PopAndInvoke();
    Until([&] { return !isInBlock(); });
    EXPECT_TRUE(view->backButton->GetObject().IsActive());
}

TEST_F(ActivityScreenTest, ShowsNoPadWhileAnOwnBlockOpens) {
    OpenScreen();
    auto own = bridge->ProjectHandler.ActiveProjectHandle()->CreateNewLocalCompositeBlock();
    // The block only opens after the picture of the program was taken.
    bridge->CanvasHandling().CurrentProject()->Project().metaData->thumbnail = "thumbnail.png";
    // Keeps the block from opening, so the button for the pad is pressed while the opening is
    // still pending. Once the pictures are taken, the block must win: `Buttons()` then has neither
    // "to pad " nor "restart ".
    pictures.isHeldUp = true;
    BlockHandling::OpenCompositeBlock(own.get());
    Press(view->playCanvasButton);
    TakePictures();
    Frames(30);
    EXPECT_EQ(Buttons(), "start ");
    EXPECT_TRUE(root.GetObject().FindInChildren<CompositeBlockPresentation>()) << "has the button that leads back";
}

TEST_F(ActivityScreenTest, AnOwnBlocksPlateKeepsClearOfTheHubsWhenTheScreenIsTurned) {
    OpenScreen();
    BlockHandling::OpenCompositeBlock(
        bridge->ProjectHandler.ActiveProjectHandle()->CreateNewLocalCompositeBlock().get());
    Frames(30);
    Engine::Screen::Current().size = {800, 1280};
    Engine::Screen::Current().Changed();
    Frames(2);
    // The y axis points upwards, so the top edge of the plate is compared with the bottom edge of
    // the group of hub buttons.
    auto plate = world.Find<CompositeBlockPresentation>()->editButton->Rect().WorldArea(),
         hubs = view->connectionCenterButtonGroup->Rect().WorldArea();
    EXPECT_LT(plate.Max().y, hubs.y);
}

TEST_F(ActivityScreenTest, ChangesTheCanvasOnceAfterADoubleTap) {
    OpenScreen();
    Frames(30);
    // If both taps changed the canvas, the second would undo the first and the buttons would still
    // read "start to pad ".
    TapTwice(*view->playCanvasButton, 15);
    EXPECT_EQ(Buttons(), "restart to code ");
    TapTwice(*view->codeCanvasButton, 15);
    EXPECT_EQ(Buttons(), "start to pad ");
}

TEST_F(ActivityScreenTest, OffersStopAsLongAsAMotorTurns) {
    ConnectHub();
    OpenScreen();
    DragBehind("Start", "TachoMotorSpeed");
    Press(view->startButton);
    Frames(60);
    // The program has reached its end here, yet the motor it started goes on turning. This is the
    // state in which the stop button must remain.
    ASSERT_FALSE(ExecutionEngine::Instance->CurrentExecution()->IsExecuting());
    EXPECT_EQ(Buttons(), "stop to pad ");
    DragIn("StartOnTrue", {-3, -2});
    EXPECT_TRUE(ExecutionEngine::Instance->CurrentExecution()->HasAnyActiveTriggers())
        << "a new trigger must start at once until the screen shows the start button again";
    Press(view->stopButton);
    Frames(2);
    EXPECT_EQ(Buttons(), "start to pad ");
}

// The counterpart of the test with the turning motor: a program of `Start` alone ends by itself
// and leaves nothing to stop, so a trigger added afterwards has to wait for the start button.
TEST_F(ActivityScreenTest, StartsNoNewTriggerOnceTheProgramHasEnded) {
    OpenScreen();
    Press(view->startButton);
    Frames(5);
    ASSERT_EQ(Buttons(), "start to pad ");
    DragIn("StartOnTrue", {-3, 1});
    EXPECT_EQ(Buttons(), "start to pad ") << "the trigger could start a motor while the user still builds the program";
}

TEST_F(ActivityScreenTest, SeesNothingNearBeforeTheSensorHasAnswered) {
    ConnectHub();
    // The condition is "distance < 10". The reading 30 keeps it false and the later reading 5
    // makes it true. If a reading that has not arrived yet counted as 0, then 0 < 10 would start
    // the motor too early.
    hubs[0]->At(3).SetReading(0, {30});
    hubs[0]->delay = [](auto&) { return 0.1; };
    PutProgram("StartOnTrue(false:LessThanOperator(0:GenericDistanceSensor(3), 10)) MotorPower(0, 50)");
    activity->ChangeMetaData([](ActivityMetaData& data) { data.EntryCanvas = ActivityMetaData::Canvas::Play; });
    auto& motor = *hubs[0]->At(0).Motors()[0];
    // Opens the control directly because `OpenScreen` would let 15 ordinary frames pass before the
    // long one. `view` therefore stays null in this test.
    root.Open<ActivityControl>({activity, {}});
    Frame(1); // a slow device needs long to open the screen
    Frames(50);
    EXPECT_EQ(motor.Speed(), 0);
    hubs[0]->At(3).SetReading(0, {5});
    Frames(20);
    EXPECT_GT(motor.Speed(), 0);
}

TEST_F(ActivityScreenTest, CopiesNothingOnceTheButtonForCopiesIsHidden) {
    OpenScreen();
    auto& bar = root.GetObject().FindInChildren<CodeCanvasUtilityBarControl>()->GetObject();
    Engine::Ref<Engine::Button> toggle = bar.Child(bar.ChildCount() - 1).Get<Engine::Button>();
    // Both ways of hiding the button are declared as `std::function`, because two lambdas have
    // different types and could not share the list of the loop below.
    std::function<void()> fold = [&] { Press(toggle); }, visitPad = [&] {
        Press(view->playCanvasButton);
        Press(view->codeCanvasButton);
    };
    for (auto& hide : {fold, visitPad}) {
        Press(toggle);
        Frames(30);
        bridge->EnterDuplicationMode({}, {});
        hide();
        // Touches the handle of the block right after the button was hidden. If the mode for
        // copies were still on, the program would no longer be `Start` alone.
        Touch(Phase::Down, HandleOf("Start"));
        Touch(Phase::Up, HandleOf("Start"));
        EXPECT_EQ(Program(), "Start");
        Frames(30);
    }
}

TEST_F(ActivityScreenTest, OpensOrClosesItsToolsWithADoubleTapOnTheirButton) {
    OpenScreen();
    auto& bar = root.GetObject().FindInChildren<CodeCanvasUtilityBarControl>()->GetObject();
    Engine::Ref<Engine::Button> toggle = bar.Child(bar.ChildCount() - 1).Get<Engine::Button>();
    auto& undo = bar.Child(bar.ChildCount() - 2);
    // The first double tap must open the tools and the second must close them. If each single tap
    // counted, a pair would cancel itself out and `undo` would keep its state.
    for (bool isOpen : {true, false}) {
        TapTwice(*toggle, 15);
        EXPECT_EQ(undo.IsActive(), isOpen);
    }
}

TEST_F(ActivityScreenTest, ExplainsABlockThatIsHeld) {
    OpenScreen();
    DragIn("StartOnTrue", {-3, 1}); // keeps running, because its condition never becomes true
    auto finger = [&](Phase phase, Vector2 place) {
        Engine::DeviceInput::Current().Touch(0, phase, place);
        Frame();
    };
    auto tap = [&](Vector2 place) {
        finger(Phase::Down, place);
        finger(Phase::Up, place);
        Frames(40);
    };
    Vector2 block = CameraManager::Instance->WorldToScreenPoint(HandleOf("Start"));
    auto hold = [&] {
        finger(Phase::Down, block);
        // Long enough for the menu of the block to open. Its button for help then lies 96 pixels
        // above the handle.
        Frames(130);
        finger(Phase::Up, block);
    };
    auto help = [&] { return root.GetObject().FindInChildren<ShelfPresentation>(); };
    hold();
    tap({300, 200}); // a tap outside the menu closes the menu
    tap(block + Vector2{0, 96});
    EXPECT_FALSE(help()) << "the menu must be closed, so its button for help must not work";
    hold();
    tap(block + Vector2{0, 96});
    ASSERT_TRUE(help());
    EXPECT_NEAR(help()->panel->Rect().Height(), 800, 1);
    tap({300, 200});
    EXPECT_FALSE(help());
    Vector2 trigger = CameraManager::Instance->WorldToScreenPoint(HandleOf("StartOnTrue"));
    for (bool beside : {false, true}) {
        hold();
        tap(block + Vector2{0, 96});
        // The place is computed before the taps, because the first tap closes the help and its
        // close button can't be asked afterwards. The second tap then falls on whatever lies
        // below.
        Vector2 place = beside ? trigger : help()->closeButton->Rect().WorldArea().Center();
        for (int taps = 0; taps < 2; ++taps) {
            finger(Phase::Down, place);
            finger(Phase::Up, place);
            Frames(18);
        }
        EXPECT_FALSE(help());
        EXPECT_EQ(Buttons(), "start to pad ") << "a double tap must not also start the program below the help";
        Frames(10);
    }

    auto& screen = Engine::Screen::Current();
    screen.size = {600, 800};
    screen.Changed();
    Frames(2);
    // The block has another place on the screen after the change of size, so the old point can't
    // be reused. The way to the button for help shrinks too, from 96 to 96 * 600 / 880 = 65.5
    // pixels.
    block = CameraManager::Instance->WorldToScreenPoint(HandleOf("Start"));
    hold();
    tap(block + Vector2{0, 96} * (600 / 880.0f));
    EXPECT_TRUE(help()) << "in portrait orientation, the menu is smaller";
}

} // namespace
