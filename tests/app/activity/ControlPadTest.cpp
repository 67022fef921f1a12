/*
 * Tests the control pad of an activity with real touches: building it from widgets, dragging and
 * deleting them, playing, and finding everything again after the screen was left. Many
 * expectations rest on the grid: at 152 dots per inch a cell is 47.9 pixels wide, and dropped
 * widgets snap to cells. Places are pixels on a screen of 1280 by 800 with the origin at the lower
 * left, unless a test sets another size. An empty pad opens in editing mode and a filled one in
 * playing mode, which decides whether a test has to press the edit button first. Tests with a full
 * disk take the expected messages out of `errors` themselves.
 */
#include "ActivityScreenTest.h"
#include "app/pad/seasons/Sparks.h"
#include "engine/services/Saving.h"
#include "engine/sound/PackagedClip.h"
#include "foundation/ui/input/InteractionLocker.h"
#include "qbe/execution/EventMediator.h"
#include "tests/engine/FullDisk.h"
#include "tests/engine/RandomPlay.h"
#include "tests/foundation/LogRecorder.h"
#include "tests/hubsim/TurningMotors.h"

using namespace Kinetra;
using namespace Programming;

namespace {

TEST_F(ControlPadTest, IsBuiltPlayedAndFoundAgain) {
    OpenScreen();
    EXPECT_TRUE(Pad().firstAddButton->GetObject().IsActive()) << "an empty pad must open in editing mode";
    Choose({WidgetId::Button, WidgetId::Slider, WidgetId::PlusMinus});
    ASSERT_EQ(Widgets().size(), 3u);
    EXPECT_TRUE(Pad().addButton->GetObject().IsActive());

    // Moves the first widget to another cell, tries to drop it on the second widget, and deletes the third widget.
    auto& button = *Widgets()[0];
    Vector2 before = MiddleOf(button);
    // 210 pixels are about 4.4 cells, so the widget snaps to four. Four exact cells are 191.5
    // pixels, which the tolerance of 0.6 around 192 still accepts.
    Move(before, before + Vector2{0, 210});
    EXPECT_NEAR(MiddleOf(button).y, before.y + 192, 0.6) << "the widget must move by four cells of 48 pixels";
    Vector2 moved = MiddleOf(button);
    // The cells of the second widget are taken, so the drop is refused and the first widget goes
    // back to `moved`.
    Move(moved, MiddleOf(*Widgets()[1]));
    EXPECT_NEAR((MiddleOf(button) - moved).Length(), 0, 0.6);
    Move(MiddleOf(*Widgets()[2]), {640, 40});
    ASSERT_EQ(Widgets().size(), 2u);
    // Compares the stored item with the one in memory while the pad is still being edited, so
    // saving can't depend on leaving the screen.
    EXPECT_EQ(WidgetMapReader::ReadItem(*activity->GetActivityDirectory(), button.Definition->GetGuid()),
              button.Definition->Item())
        << "changes must be saved during editing";
    // Marks the preview picture as older than the pad. Leaving the screen must store a new picture
    // and remove this mark, as checked below.
    EXPECT_TRUE(activity->GetActivityDirectory()->FileExists("controller-preview.outdated"));

    Press(view->endEditingButton);
    std::vector<bool> heard;
    EventSubscriber<bool> program(button.Definition->Item().ChannelId, [&](bool value) { heard.push_back(value); });
    // Drops values that arrived while subscribing, so just the tap is counted: true when the
    // finger goes down, false when it goes up.
    heard.clear();
    Finger(Phase::Down, moved);
    Finger(Phase::Up, moved);
    EXPECT_EQ(heard, (std::vector<bool>{true, false}));

    LeaveScreen();
    EXPECT_TRUE(activity->GetActivityDirectory()->FileExists("controller-preview.png"));
    EXPECT_FALSE(activity->GetActivityDirectory()->FileExists("controller-preview.outdated"));
    OpenScreen();
    ASSERT_EQ(Widgets().size(), 2u);
    // Searches by kind and place, because the order of the widgets after loading is not part of
    // what is tested.
    EXPECT_TRUE(std::ranges::any_of(Widgets(), [&](auto& widget) {
        return widget->Kind->Id == WidgetId::Button && (MiddleOf(*widget) - moved).Length() < 0.6f;
    }));
    EXPECT_FALSE(Pad().addButton->GetObject().IsActive());
}

TEST_F(ControlPadTest, OnlyDeletesWhatIsDraggedToTheTrash) {
    constexpr Vector2 trash{640, 40}, up{0, 300};
    for (bool byMouse : {false, true}) {
        SCOPED_TRACE(byMouse ? "mouse" : "finger");
        usesMouse = byMouse;
        // The middle of the lower edge is where the trash appears during editing, so the first
        // drag starts on top of it.
        PutWidget(WidgetId::Button, {0.5f, 0});
        OpenScreen();
        Press(view->editButton);
        auto& widget = *Widgets().at(0);
        Move(MiddleOf(widget), MiddleOf(widget) + Vector2{50, 0});
        ASSERT_EQ(Widgets().size(), 1u) << "a widget that lies where the trash appears can be moved a little";

        // Parks the mouse on the trash before a finger drags the widget away. The trash has to
        // follow the pointer that drags, not any pointer.
        Engine::DeviceInput::Current().Mouse(Engine::Pointer::LeftButton, Phase::Move, trash);
        usesMouse = false;
        Move(MiddleOf(widget), MiddleOf(widget) + up);
        ASSERT_EQ(Widgets().size(), 1u) << "a resting mouse must not delete what a finger drags";

        usesMouse = byMouse;
        // This place is 100 pixels left of the middle of the trash and 60 above it, so 117 pixels
        // away. A test against a rectangle around the trash might still count it as inside.
        Move(MiddleOf(widget), {540, 100});
        ASSERT_EQ(Widgets().size(), 1u) << "only the round trash deletes widgets, not the corners beside it";
        Finger(Phase::Down, MiddleOf(widget));
        // Goes to a place above the trash and then onto it. The half transparent widget shows that
        // lifting the finger now would delete it.
        for (auto place : {trash + up, trash})
            Finger(Phase::Move, place);
        EXPECT_EQ(widget.GetObject().Get<Engine::Group>().Alpha(), 0.5f);
        root.wayBack.PopAndInvoke();
        // The finger goes up over the trash after the back key has ended the drag. This late event
        // must not be taken for a drop.
        Finger(Phase::Up, trash);
        Frames(30);
        ASSERT_EQ(Widgets().size(), 1u) << "the back key ends the drag without deleting the widget";
        EXPECT_EQ(widget.GetObject().Get<Engine::Group>().Alpha(), 1);
        // Anchored positions count in cells, so a widget that lies on the grid has a whole number
        // here.
        float bottom = widget.Rect().AnchoredPosition().y;
        EXPECT_NEAR(bottom, std::round(bottom), 0.001f) << "the widget must lie on its cells";

        Press(view->editButton);
        Move(MiddleOf(widget), MiddleOf(widget) + up);
        Finger(Phase::Down, MiddleOf(widget));
        for (auto place : {trash + up, trash})
            Finger(Phase::Move, place);
        // The same path as before, but ended by `Cancel` in place of `Up`. A cancelled touch is
        // not a decision to delete.
        Finger(Phase::Cancel, trash);
        Frames(30);
        ASSERT_EQ(Widgets().size(), 1u) << "the widget must stay when the system ends the touch";

        // An ordinary drop on the trash deletes the widget. Without this, the checks above would
        // also pass if the trash did nothing at all.
        Move(MiddleOf(widget), trash);
        EXPECT_EQ(Widgets().size(), 0u);
        LeaveScreen();
    }
}

TEST_F(ControlPadTest, MovesWidgetsAsFarAsASlowFinger) {
    PutWidget(WidgetId::Button, {0.5f, 0.5f});
    OpenScreen();
    Press(view->editButton);
    auto& widget = *Widgets().at(0);
    float cell = Pad().layoutSpace->CellPixels();
    Vector2 start = MiddleOf(widget), way{0.6f * cell, 0};
    Finger(Phase::Down, start);
    // The way of 0.6 cells is 28.7 pixels, split into 20 steps of 1.4 pixels. If each step were
    // rounded to cells separately, the widget would stay where it is. The sum has to be rounded,
    // and 0.6 becomes one whole cell.
    for (int i = 1; i <= 20; ++i)
        Finger(Phase::Move, start + way * (float(i) / 20));
    Finger(Phase::Up, start + way);
    Frames(30);
    EXPECT_NEAR(MiddleOf(widget).x, start.x + cell, 1);
}

TEST_F(ControlPadTest, DropsWidgetsNearTheFingerOnPadsWithoutCells) {
    activity->ChangeMetaData([](ActivityMetaData& data) { data.LayoutType = LayoutType::FreeForm; });
    PutWidget(WidgetId::Button, {0.5f, 0.5f});
    OpenScreen();
    Press(view->editButton);
    auto& widget = *Widgets().at(0);
    // Each target is computed from where the widget really landed, so deviations of earlier drops
    // do not add up.
    for (float left : {70.0f, 100.0f, 70.0f, 100.0f}) {
        Vector2 place = MiddleOf(widget) - Vector2{left, 0};
        Move(MiddleOf(widget), place);
        EXPECT_LT((MiddleOf(widget) - place).Length(), 1.5f * Pad().layoutSpace->CellPixels());
    }
}

TEST_F(ControlPadTest, LosesNothingToADiskThatIsFullForAWhile) {
    int told = 0;
    auto failures = Engine::SavingFailed().Connect([&told] { ++told; });
    OpenScreen();
    auto stored = [this] { return WidgetMapReader::Read(*activity->GetActivityDirectory()).size(); };
    {
        // Saving fails until the end of this block. The widget, its color and the program are all
        // changed in the meantime, and all three must reach the disk later without another action
        // of the user.
        FullDisk full(100);
        Choose({WidgetId::Button});
        Vector2 place = MiddleOf(*Widgets().at(0));
        // A tap on a widget during editing opens its editor.
        Finger(Phase::Down, place);
        Finger(Phase::Up, place);
        Frames(30);
        auto& editor = *root.GetObject().FindInChildren<WidgetEditorPresentation>();
        auto rows = editor.categoriesParent->FindAllInChildren<OptionRow>();
        rows[0]->OptionOf("#00A138#016A2A")->Submit();
        // Choosing a color must leave the same editor open, although its change could not be
        // saved.
        EXPECT_EQ(root.GetObject().FindInChildren<WidgetEditorPresentation>(), &editor);
        editor.closeButton->Submit();
        Frames(60);
        // The failure must have been reported, and nothing may be on the disk yet. Otherwise the
        // test would not show that saving is repeated.
        EXPECT_GT(told, 0);
        EXPECT_EQ(stored(), 0u);
        Press(view->endEditingButton);
        Press(view->codeCanvasButton);
        EXPECT_EQ(Buttons(), "start to pad ");
        DragIn("WaitForTime", {1, -1});
        Frames(150); // until the automatic save has failed
        Press(view->playCanvasButton);
    }
    // The disk has room again, and nothing but time passes here. The next expectations therefore
    // depend on the automatic repetition.
    Frames(900);
    EXPECT_EQ(stored(), 1u) << "saving must be repeated automatically";
    EXPECT_THAT(ProgramOnDisk(*activity->GetActivityDirectory()->LoadProjectInfo()), testing::HasSubstr("WaitForTime"));
    LeaveScreen();
    OpenScreen();
    ASSERT_EQ(Widgets().size(), 1u);
    auto widget = Widgets()[0]->Definition->GetGuid();
    // Reads through a new `ActivityDirectory` on the same path, so the color must come from the
    // disk and not from anything the activity's own directory object may still hold.
    EXPECT_EQ(ActivityDirectory(activity->GetActivityDirectory()->Path())
                  .LoadWidgetConfiguration(widget)
                  .value()
                  .ColorSets.at(0)
                  .primaryString,
              "#00A138");
    // Empties `errors` while checking that the full disk caused each of them, so a different error
    // would still be noticed.
    EXPECT_THAT(std::exchange(errors, {}), testing::Each(testing::HasSubstr("File too large")));
}

TEST_F(ControlPadTest, HasANewDateAfterAChangeThoughTheWindowIsClosed) {
    ASSERT_EQ(activity->GetModificationDate(), "");
    OpenScreen();
    // `Confirm` returns without letting a frame pass, so the window closes before any delayed
    // save. The date has to be written while the app quits.
    Confirm({WidgetId::Button});
    world.NotifyQuit();
    EXPECT_NE(activity->GetModificationDate(), "") << "the lobby shows this date, and sorts the activities by it";
}

TEST_F(ControlPadTest, KeepsWhatIsSwitchedOnBeforeTheSensorHasAnswered) {
    ConnectHub();
    // Holds back the answers of the hub. The program needs a distance for its `WaitForTime`, so it
    // is still waiting when the toggle is tapped, and the arriving answer must not reset the
    // toggle.
    hubs[0]->delay = [](auto&) { return 1; };
    PutProgram("Start WaitForTime(0:GenericDistanceSensor(3))");
    PutWidget(WidgetId::Toggle, {0.5f, 0.5f});
    OpenScreen();
    auto& widget = dynamic_cast<ValueWidget<bool>&>(*Widgets().at(0));
    // A drag from a point to the same point, which makes it a tap that switches the toggle on.
    Move(MiddleOf(widget), MiddleOf(widget));
    EXPECT_TRUE(widget.Value());
}

// Here the screen stays open and no event announces an end, so the date must be written within the
// 60 frames that `Choose` waits.
TEST_F(ControlPadTest, HasANewDateSoonAfterAChange) {
    OpenScreen();
    Choose({WidgetId::Button});
    EXPECT_NE(activity->GetModificationDate(), "") << "the app may be killed at any moment";
}

TEST_F(ControlPadTest, TellsWhoLeavesWhatTheDiskDidNotTake) {
    OpenScreen();
    // Lives until the end of the test, so leaving the screen can't store the widget either. That
    // is the moment when the user has to be told.
    FullDisk full(100);
    Choose({WidgetId::Button});
    EXPECT_FALSE(world.Find<SmallNotificationView>())
        << "until the activity is left, only the app reports failures, once a minute";
    LeaveScreen();
    EXPECT_TRUE(world.Find<SmallNotificationView>());
    EXPECT_THAT(std::exchange(errors, {}), testing::Each(testing::HasSubstr("File too large")));
}

TEST_F(ControlPadTest, LeavesTheCornersToTheButtonsOfItsScreen) {
    WidgetItem covered;
    covered.WidgetId = WidgetId::Button;
    // The upper left corner, which the buttons of the screen cover. The pad can't offer this
    // place, but stored widgets may have it.
    covered.Origin = {0, 1};
    WidgetMapWriter::Write({covered}, *activity->GetActivityDirectory());
    OpenScreen();
    Vector2 place = MiddleOf(*Widgets().at(0));
    EXPECT_GT(place.y, 700) << "a stored widget must stay, even where buttons cover it";
    Press(view->editButton);
    Choose({WidgetId::Button});
    auto& button = *Widgets().at(1);
    Vector2 free = MiddleOf(button);
    // Both places lie below buttons in the upper right, so the widget must return to where it was
    // taken from.
    for (Vector2 taken : {Vector2{1000, 720}, Vector2{1180, 720}}) {
        Move(free, taken);
        EXPECT_NEAR((MiddleOf(button) - free).Length(), 0, 0.6f) << taken.x;
    }
    Move(free, {1000, 560});
    // A drop snaps to the nearest cell and can end up to half a cell, about 24 pixels, beside the
    // finger. The tolerance allows for this.
    EXPECT_NEAR(MiddleOf(button).y, 560, 25) << "there is room below the buttons";
    for (Vector2 corner : {Vector2{90, 90}, Vector2{1190, 90}}) {
        Move(MiddleOf(button), corner);
        EXPECT_NEAR((MiddleOf(button) - corner).Length(), 0, 5) << "there are no buttons in the lower corners";
    }

    Move(place, {100, 480});
    EXPECT_NEAR(MiddleOf(*Widgets()[0]).y, 480, 25);
    // The stored widget has left the covered corner, so from now on it is treated like any other
    // and its old place is refused. It stays at the height of 480.
    Move(MiddleOf(*Widgets()[0]), place);
    EXPECT_NEAR(MiddleOf(*Widgets()[0]).y, 480, 25) << "a widget must not return to a place that buttons cover";
}

TEST_F(ControlPadTest, FromATabletFitsBelowTheButtonsOfAPhone) {
    Engine::Screen::Current().size = {900, 420};
    Engine::Screen::Current().dotsPerInch = 160;
    // Positions of a widget in the upper right corner of the pad, on a small tablet and on a large tablet.
    for (Engine::Vector3 corner : {Engine::Vector3{9, 5}, Engine::Vector3{14, 8}}) {
        WidgetItem upper, lower;
        upper.WidgetId = lower.WidgetId = WidgetId::Button;
        upper.Origin = lower.Origin = {0.5f, 0.5f};
        upper.Position = corner;
        // Mirrors the corner, so one widget would lie beyond the upper right and the other beyond
        // the lower left of the small screen.
        lower.Position = corner * -1;
        WidgetMapWriter::Write({upper, lower}, *activity->GetActivityDirectory());
        OpenScreen();
        ASSERT_EQ(Widgets().size(), 2u);
        for (auto& widget : Widgets()) {
            auto area = widget->Rect().WorldArea();
            EXPECT_GE(area.x, 0);
            EXPECT_GE(area.y, 0);
            EXPECT_LE(area.Max().x, 900);
            // The row of buttons takes space from the top, so the upper limit is the bottom edge
            // of the restart button and not the height of the screen.
            EXPECT_LE(area.Max().y, view->restartButton->Rect().WorldArea().y);
        }
        // The next round stores another pad, which is loaded when the screen opens. The old screen
        // has to be gone by then.
        LeaveScreen();
    }
}

TEST_F(ControlPadTest, StaysVisibleWhenTheWindowChangesItsSize) {
    OpenScreen();
    Choose({WidgetId::Button, WidgetId::Slider});
    Move(MiddleOf(*Widgets()[0]), {90, 90});
    Move(MiddleOf(*Widgets()[1]), {1190, 400});
    // Remembers where the widgets settled, which can differ from the fingers by part of a cell.
    std::vector<Vector2> before{MiddleOf(*Widgets()[0]), MiddleOf(*Widgets()[1])};
    auto& screen = Engine::Screen::Current();
    auto usual = screen.size;
    // The last size is the first one again. Smaller windows may push widgets inwards for display,
    // but must not replace their real places, or the comparison at the end fails.
    for (Vector2 size : {Vector2{800, 500}, Vector2{500, 800}, usual}) {
        screen.size = size;
        screen.Changed();
        Frame();
        for (auto& widget : Widgets()) {
            auto area = widget->Rect().WorldArea();
            EXPECT_GE(area.x, 0) << size.x;
            EXPECT_GE(area.y, 0) << size.x;
            EXPECT_LE(area.Max().x, size.x);
            EXPECT_LE(area.Max().y, size.y);
        }
    }
    for (int i = 0; i < 2; ++i)
        EXPECT_NEAR((MiddleOf(*Widgets()[i]) - before[i]).Length(), 0, 0.1f);
}

TEST_F(ControlPadTest, HasFireworksAtEachTapOnNewYearsEve) {
    // The date must be set before the screen opens, so that the decorations for this evening exist
    // when the test looks for them.
    clock.SetUtc(std::chrono::sys_days(std::chrono::year(2026) / 12 / 31) + std::chrono::hours(20));
    OpenScreen();
    Choose({WidgetId::Button});
    Press(view->endEditingButton);
    auto& sparks = *view->decorations->FindInChildren<Sparks>();
    // The second round starts after all sparks are gone and shows that a later tap lights new
    // ones.
    for (int i = 0; i < 2; ++i) {
        Vector2 button{908, 750};
        Finger(Phase::Down, button);
        Finger(Phase::Up, button);
        Engine::FinishDecoding();
        Frames(60);
        EXPECT_GT(sparks.Count(), 0u) << i;
        Frames(240);
        EXPECT_EQ(sparks.Count(), 0u);
    }
}

TEST_F(ControlPadTest, KeepsMotorsStillWhileItIsEditedOrLeft) {
    // Starts on the code canvas, because the motor block must be added before the pad is shown.
    // The pad has no widgets, so it then opens in editing mode.
    activity->ChangeMetaData([](ActivityMetaData& data) { data.EntryCanvas = ActivityMetaData::Canvas::Code; });
    OpenScreen();
    DragBehind("Start", "TachoMotorSpeed");
    Press(view->playCanvasButton);
    ASSERT_TRUE(view->endEditingButton->GetObject().IsActive());
    ConnectHub();
    // `TurningMotors` describes the motors that turn, so an empty text means that all of them
    // stand still.
    EXPECT_EQ(HubSim::TurningMotors(hubs), "") << "motors must not run during editing, because nothing could stop them";
    Press(view->endEditingButton);
    Frames(60);
    EXPECT_NE(HubSim::TurningMotors(hubs), "");
    // Nothing may start the motors while another app has the focus, neither a hub that connects nor the end of a pause.
    world.NotifyFocus(false);
    hubs[0]->DropLink();
    Frames(60);
    ConnectHub();
    EXPECT_EQ(HubSim::TurningMotors(hubs), "");
    world.NotifyPause(true);
    world.NotifyPause(false);
    Frames(60);
    EXPECT_EQ(HubSim::TurningMotors(hubs), "");
    // The focus alone must bring the motors back, on the hub that connected while the app was in
    // the background.
    world.NotifyFocus(true);
    Frames(60);
    EXPECT_NE(HubSim::TurningMotors(hubs), "");
    // Motors must not start again while the screen is closing. Closing takes long here, because the screen waits until
    // the thumbnail of the program is stored.
    bridge->CanvasHandling().CurrentProject()->Project().metaData->thumbnail = "thumbnail.png";
    pictures.isHeldUp = true;
    Press(view->backButton);
    // Losing and regaining the focus started the motors again earlier in this test. The pending
    // exit must prevent that now.
    world.NotifyFocus(false);
    world.NotifyFocus(true);
    Frames(60);
    EXPECT_EQ(HubSim::TurningMotors(hubs), "");
}

TEST_F(ControlPadTest, ShowsWidgetsAtTheEdgeCompletely) {
    // On this screen, the grid is rounded up from 19.5 to 20 cells.
    Engine::Screen::Current().size = {2520, 1080};
    Engine::Screen::Current().dotsPerInch = 410;
    // A cell is 410 / 25.4 * 8 = 129.1 pixels wide, so 20 cells take 2583 of 2520 pixels. If the
    // grid kept this width in the middle of the screen, a widget at its left edge would lose 31
    // pixels.
    PutWidget(WidgetId::Button, {0, 0.5f});
    OpenScreen();
    EXPECT_NEAR(Widgets().at(0)->Rect().WorldArea().x, 0, 0.5f);
}

TEST_F(ControlPadTest, IsNotLeftByASecondTapOnTheArrow) {
    OpenScreen();
    ASSERT_TRUE(view->endEditingButton->GetObject().IsActive());
    // Captures the place of the arrow once. The later taps hit the same point, whatever the screen
    // shows there by then.
    auto tap = [&, arrow = view->backButton->Rect().WorldArea().Center()] {
        Finger(Phase::Down, arrow);
        Finger(Phase::Up, arrow);
        Frames(10);
    };
    auto tapTwice = [&] {
        tap();
        tap();
        // Lets a held exit finish. If the second tap had started one, it would appear in `events`
        // during the 60 frames.
        pictures.GoOn();
        Frames(60);
        EXPECT_EQ(root.events, std::vector<std::string>{}) << "the activity must stay open";
    };
    tapTwice();
    EXPECT_EQ(Buttons(), "restart to code edit ");

    Press(view->codeCanvasButton);
    BlockHandling::OpenCompositeBlock(
        bridge->ProjectHandler.ActiveProjectHandle()->CreateNewLocalCompositeBlock().get());
    auto isInBlock = [&] { return !bridge->CanvasHandling().CurrentProject()->IsEditingMainCanvas(); };
    Until(isInBlock);
    Frames(30);
    // Working on the code canvas may have left tracked names behind, while `tapTwice` expects an
    // empty list.
    root.events.clear();
    tapTwice();
    EXPECT_FALSE(isInBlock());
    // A single tap after the pause must leave the activity, so the protection against a second tap
    // may not last.
    tap();
    pictures.GoOn();
    Until([&] { return !root.events.empty() && root.events.back() == "exit"; });
}

TEST_F(ControlPadTest, ShowsTheWidgetsOfOldPadsOnABackgroundOfTiles) {
    auto& directory = *activity->GetActivityDirectory();
    directory.EnsureFolderExists("Widgets");
    // Written as plain text in the form of old pads. Both widgets have the same position, so
    // loading must keep widgets that overlap.
    directory.SaveText("playCanvas.json", R"({"Widgets": [{"WidgetId": 37, "Anchor": 0, "Position": {"x": 0, "y": 0}},
        {"WidgetId": 39, "Anchor": 0, "Position": {"x": 0, "y": 0}}]})");
    activity->ChangeMetaData([](ActivityMetaData& data) { data.Background = "stars"; });
    {
        FullDisk full(100); // the slider must return to 0 even if its new configuration cannot be saved
        OpenScreen();
    }
    EXPECT_THAT(std::exchange(errors, {}), testing::Each(testing::HasSubstr("File too large")));
    ASSERT_EQ(Widgets().size(), 2u);
    EXPECT_TRUE(Pad().layoutSpace->content->FindChild("Tiles"));
    EXPECT_FALSE(Pad().layoutSpace->marks->IsActive());
    std::vector<float> heard;
    EventSubscriber<float> program(37, [&](float value) { heard.push_back(value); });
    // The list needs a name, because `std::ranges::find` gives no usable iterator into a temporary
    // vector.
    auto widgets = Widgets();
    auto& slider = **std::ranges::find(widgets, WidgetId::OldSlider, [](auto& widget) { return widget->Kind->Id; });
    // The slider is 2 * 48 * 3.1734 = 304.7 pixels high.
    EXPECT_NEAR(slider.Rect().WorldArea().height, 2 * 48 * 3.1734, 1);
    auto& grid = dynamic_cast<DiscreteGrid&>(Pad().layoutSpace->Grid());
    auto place = slider.Rect().AnchoredPosition();
    // The same size of one cell is tried at two offsets from the slider: over the slider itself,
    // which is refused, and over its plate, which is allowed.
    EXPECT_FALSE(grid.CanPlace(CellMatrix(1, 1), place + Vector2{2, 5})) << "new widgets must not cover the slider";
    EXPECT_TRUE(grid.CanPlace(CellMatrix(1, 1), place + Vector2{5, 0}))
        << "new widgets may cover the plate of the slider";
    heard.clear();
    // Touches 60 pixels above the middle, which gives a value above 0. Lifting the finger must
    // send the second value, 0.
    Finger(Phase::Down, MiddleOf(slider) + Vector2{0, 60});
    Finger(Phase::Up, MiddleOf(slider) + Vector2{0, 60});
    ASSERT_EQ(heard.size(), 2u);
    EXPECT_GT(heard[0], 0);
    EXPECT_EQ(heard[1], 0) << "the slider must return to 0";
}

TEST_F(ControlPadTest, KeepsWidgetsAtTheirEdges) {
    WidgetItem bar;
    bar.WidgetId = WidgetId::HorizontalSlider;
    bar.Origin = {0.5f, 0.5f};
    // The widget keeps one cell free on its left and two on its right. Of 26 cells, 26 - 1 - 2 =
    // 23 remain for it.
    bar.EdgeOffset = EdgeSet{.left = 1, .right = 2};
    WidgetMapWriter::Write({bar}, *activity->GetActivityDirectory());
    OpenScreen();
    // Eight millimetres at 152 dots per inch are 47.9 pixels. Half the grid is 13 cells, so the
    // bar starts 13 - 1 = 12 cells left of the middle, at 640 - 574.5 = 65.5.
    constexpr float cell = 152 / 25.4f * 8, left = 640 - 12 * cell;
    auto expectAt = [&](float bottom) {
        auto area = Widgets().at(0)->Rect().WorldArea();
        EXPECT_NEAR(area.x, left, 0.1);
        EXPECT_NEAR(area.Max().x, left + 23 * cell, 0.1) << "the widget must be 23 of 26 cells wide";
        EXPECT_NEAR(area.y, bottom, 0.1);
    };
    expectAt(400 - cell);
    Press(view->editButton);
    auto middle = MiddleOf(*Widgets()[0]);
    // The drag also goes 100 pixels to the right, but both ends are tied to the edges. Only the
    // height may change, by two cells from 400 - 47.9 to 400 + 47.9.
    Move(middle, middle + Vector2{100, 2 * cell});
    expectAt(400 + cell);
    Press(view->endEditingButton);
    for (int i = 0; i < 2; ++i) { // opening the pad again must not move the widget
        LeaveScreen();
        OpenScreen();
        expectAt(400 + cell);
    }
}

// Touches random places on a pad that switches between editing and playing, while its hub connects and disconnects.
TEST_F(ControlPadTest, StaysInOrderWhateverIsTouched) {
    RandomPlay random(3, 150);
    LogRecorder log;
    ConnectHub();
    OpenScreen();
    Choose({WidgetId::Button, WidgetId::Slider, WidgetId::PlusMinus, WidgetId::WideButton, WidgetId::HorizontalSlider});
    auto anywhere = [&] { return Vector2(float(random() % 1280), float(random() % 800)); };
    // Stops at the first error, so the steps that led to it are the last ones. Odd steps use the
    // mouse and even ones a finger.
    for (int step = 0; step < random.Steps && errors.empty(); ++step) {
        usesMouse = step % 2;
        auto widgets = Widgets();
        // The check for an empty pad comes first, because the remainder by a size of 0 is
        // undefined. Otherwise a third of the steps start anywhere and the others on a widget.
        Vector2 from =
            widgets.empty() || random() % 3 == 0 ? anywhere() : MiddleOf(*widgets[random() % widgets.size()]);
        // A third of the steps are taps: equal points skip the loop of moves below.
        Vector2 to = random() % 3 == 0 ? from : anywhere();
        Finger(Phase::Down, from);
        for (int i = 1; i <= 3 && to != from; ++i)
            Finger(Phase::Move, Engine::Lerp(from, to, float(i) / 3));
        // Sometimes goes back, or changes the connection of the hub, while the finger is still down.
        if (random() % 8 == 0)
            root.wayBack.PopAndInvoke();
        if (random() % 16 == 0) {
            // Connects when no hub is ready and drops the link when one is, so both changes can
            // happen in the middle of a touch.
            if (Voxa::VoxaDeviceManager::Instance()
                    ->DevicesInState(Voxa::DeviceState::InterrogationFinished, false)
                    .empty())
                ConnectHub();
            else
                hubs[0]->DropLink();
        }
        Finger(Phase::Up, to);
        Frames(int(random() % 20));
        // A step may have left the activity. Opening it again keeps the remaining steps on the
        // pad.
        if (!root.GetObject().FindInChildren<ActivityPresentation>())
            OpenScreen();
    }
    // Panels that are still open are closed one after the other, because the state of rest is
    // checked below.
    while (root.GetObject().FindInChildren<ShelfPresentation>()) {
        root.wayBack.PopAndInvoke();
        Frames(60);
    }
    Frames(60);
    if (root.GetObject().FindInChildren<ActivityPresentation>())
        for (auto& widget : Widgets()) {
            // Without a finger on the screen, no trace of a drag may remain: widgets lie on whole
            // cells, with normal size and full opacity, and are not raised above the others.
            auto place = widget->Rect().AnchoredPosition();
            EXPECT_NEAR(place.x, std::round(place.x), 0.001f) << widget->GetObject().Path();
            EXPECT_NEAR(place.y, std::round(place.y), 0.001f) << widget->GetObject().Path();
            EXPECT_EQ(widget->Rect().LocalScale().x, 1);
            EXPECT_EQ(widget->GetObject().Get<Engine::Group>().Alpha(), 1);
            auto raised = widget->GetObject().Find<Engine::Canvas>();
            EXPECT_FALSE(raised && raised->HasOwnOrder()) << widget->GetObject().Path();
        }
    // A lock that outlives its interaction would leave the screen without any reaction to touches.
    EXPECT_FALSE(Common::InteractionLocker::Instance->IsLocked());
    std::erase_if(log.records, [](auto& record) { return !record.starts_with("ERROR"); });
    EXPECT_THAT(log.records, testing::IsEmpty());
    if (root.GetObject().FindInChildren<ActivityPresentation>())
        LeaveScreen();
    // Widgets of closed screens must be unsubscribed. Otherwise they would answer the requests that this loop sends.
    for (int address = 0; address < 100; ++address) {
        int answers = 0;
        auto ears = EventMediator::Instance().Subscribe(address, [&](const std::any&) { ++answers; });
        // Subscribing can already deliver a value, so the count starts again before the request.
        // After that, any answer comes from a widget that is still subscribed.
        answers = 0;
        EventMediator::Instance().RequestEvent(address);
        EXPECT_EQ(answers, 0) << "at address " << address;
    }
    EXPECT_EQ(errors, std::vector<std::string>());
}

} // namespace
