/*
 * Plays the part of fingers on the palette, the canvas and the bubble that shows the inside of a
 * custom block, and checks the results mostly as program text. `OpenTools` must come first in each
 * test: it writes the settings and the program to disk, opens both and finds the palette and the
 * bubble that the other helpers use. The helpers for touches send one phase per frame, and longer
 * gestures are built from them. The single tests each follow one rule of the palette, while the
 * random play at the end mixes gestures, buttons, undo and program runs and checks that nothing
 * stays held or pale.
 */
#include "app/activities/DevelopmentSettings.h"
#include "app/activity/BehaviourBuilding.h"
#include "app/agents/Root.h"
#include "app/blocks/ExecutionHighlighter.h"
#include "app/blocks/KinetraBlockOverlayHandler.h"
#include "app/blocks/pickers/AdornerControl.h"
#include "app/dialogs/NotificationViews.h"
#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/views/inputs/LiteralInput.h"
#include "tests/engine/RandomPlay.h"
#include "tests/qbe/bridge/BridgeTest.h"

using namespace Kinetra;
using namespace Programming;

namespace {

// Tests the palette together with an open program. Positions are in pixels.
class PaletteTest : public BridgeTest {
protected:
    Root& root = NewObject("Root").Add<Root>();
    Common::NotificationPresenter notifications{std::make_shared<KinetraNotificationViewFactory>(root.wayBack)};
    std::shared_ptr<KinetraParameterLookProvider> looks = std::make_shared<KinetraParameterLookProvider>();
    std::shared_ptr<ProjectHandle> project;
    PalettePresentation* palette = nullptr;
    CompositeBlockPreviewPresentation* bubble = nullptr;

    // Builds the screen from files, the way it is loaded: the palette definition and the level are
    // saved before the activity is created, and the program before the project is opened. The
    // agents are added before the control opens.
    void OpenTools(std::string_view program, std::string_view paletteDefinition = "{}",
                   ExpertiseLevel level = ExpertiseLevel::Advanced) {
        root.GetObject().Add<Engine::Canvas>();
        AddBehaviourBuilding(root.agents, *bridge, notifications);
        root.agents.Add<AdornerControl>(AdornerTemplate, [this] { return AdornerControl(looks); });
        root.touchInput.EnableMultiTouch(&root);
        auto directory = std::make_shared<ActivityDirectory>(folder / "activity", Common::Guid::New());
        directory->SetSaveStrategy(SaveStrategy::NormalSave);
        ActivityMetaData metaData;
        metaData.ExpertiseLevel = level;
        directory->SaveActivityMetaData(metaData);
        directory->SaveText("paletteDefinition.json", paletteDefinition);

        auto info = bridge->ProjectHandler.CreateProject();
        auto stored = PersistenceManager::LoadProject(info.ProjectLocation, {});
        // Parses the text and stores it in the project's file, so the canvas gets the program by
        // loading it and not by edits that could be undone.
        stored.program->mainCanvas = CanvasText::Read(program);
        PersistenceManager::SaveProjectToDisk(stored);
        project = Open(info);
        root.Open<BehaviourBuildingControl>({std::make_shared<Activity>(directory), true});
        palette = root.GetObject().FindInChildren<PalettePresentation>();
        // The bubble is closed at this point, so a search that skips inactive objects would not
        // find it.
        bubble = root.GetObject().FindInChildren<CompositeBlockPreviewPresentation>(Engine::Inactive::Include);
        Frames(5);
    }

    // Advances one frame after each phase, so that a press and a release are never seen in the
    // same frame. Calls with different finger numbers can be interleaved to hold several fingers
    // down at once.
    void Finger(Phase phase, Vector2 place, int finger = 0) {
        Engine::DeviceInput::Current().Touch(finger, phase, place);
        Frame();
    }
    void Tap(Vector2 place, int finger = 0) {
        Finger(Phase::Down, place, finger);
        Finger(Phase::Up, place, finger);
    }
    // Sends six equal steps. From x = 0 to x = 60 the finger is seen at 10, 20, 30, 40, 50 and 60,
    // so the last step lands on the target. It neither presses nor releases, which lets a test
    // join several moves into one gesture.
    void Move(Vector2 from, Vector2 to, int finger = 0) {
        for (int i = 1; i <= 6; ++i)
            Finger(Phase::Move, Engine::Lerp(from, to, static_cast<float>(i) / 6), finger);
    }
    void Pull(Vector2 from, Vector2 to) {
        Finger(Phase::Down, from);
        Move(from, to);
        Finger(Phase::Up, to);
        Frames(10, 0.1);
    }
    static Vector2 MiddleOf(const Engine::Object& object) {
        return object.Rect().ToWorld(object.Rect().LocalArea().Center());
    }
    // Aims a little to the right of and below the position of the view, in world units, and
    // converts the point to pixels. The camera is part of the result, so a position must be
    // fetched again after the canvas has moved.
    static Vector2 MiddleOf(const Block& block) {
        return CameraManager::Instance->WorldToScreenPoint(block.View->GetWorldPosition() + Vector2{0.3f, -0.4f});
    }
    void ChooseGroup(PaletteGroup group) {
        for (auto tab : root.GetObject().FindAllInChildren<GroupToggle>())
            if (tab->group == group)
                Tap(MiddleOf(tab->GetObject()));
        Frames(3);
    }
    // Finds only cells that the palette holds at the moment, so the right group must be chosen
    // first. Otherwise the result is null, and callers that dereference it directly rely on that
    // choice.
    DisplayBlock* Cell(std::string_view typeName) {
        for (auto cell : palette->paletteContainer->FindAllInChildren<DisplayBlock>())
            if (cell->BlockDefinition()->TypeName() == typeName)
                return cell;
        return nullptr;
    }
    // Creates a custom block and returns its type name. Puts a `Start` block into the custom block, because a custom
    // block that is left empty is deleted.
    std::string MakeOwnBlock() {
        ChooseGroup(PaletteGroup::Composite);
        auto button = palette->createCompositeBlockButton;
        // The second press comes before any frame has passed, like a quick double tap. It must not
        // create another block; a test below checks this by the list of names.
        button->Submit();
        button->Submit();
        TakePictures();
        Frames(5);
        // The new block is the edited canvas only until the way back is taken, so its name has to
        // be read here.
        auto name = bridge->CanvasHandling().CurrentProject()->CurrentCanvas()->EditedBlockID();
        DragIn("Start", {-2, 1});
        root.wayBack.PopAndInvoke();
        TakePictures();
        Frames(5);
        return name;
    }
    // Opens the bubble that shows the inside of a custom block, even if the block is scrolled out of sight.
    void OpenBubble(const std::string& block) {
        palette->OnCompositeBlockClicked(*Cell(block));
        Frames(5, 0.1);
    }
    std::string Inside(const std::string& block) {
        return CanvasText::Write(bridge->CanvasHandling().CurrentProject()->FindCompositeBlock(block)->canvas);
    }
};

TEST_F(PaletteTest, ACountedBlockWithoutACountCannotBeHad) {
    // The entry has no "Count". The same entry with a count of 1 lets a block out in a test
    // further below, so it is the missing number that makes the drag fail here.
    OpenTools("Start", R"({"ConsumableBlocksToInclude": [{"name": "WaitForTime", "group": "Flow"}]})");
    auto cell = MiddleOf(Cell("WaitForTime")->GetObject());
    Pull(cell, cell + Vector2{0, 300});
    EXPECT_EQ(Program(), "Start");
}

TEST_F(PaletteTest, CountedBlocksKeepTheirPlace) {
    OpenTools("Start", R"({"ConsumableBlocksToInclude": [{"name": "WaitForTime", "group": "Flow", "Count": 1},
                                                         {"name": "TimerRead", "group": "Flow", "Count": 1}]})");
    std::vector<std::string> shown;
    for (auto cell : palette->paletteContainer->FindAllInChildren<DisplayBlock>())
        shown.push_back(cell->BlockDefinition()->TypeName());
    // `WaitForTime` belongs to the default blocks of the group and must stay at its default place
    // although it is counted now. Only the block that is not among the defaults goes to the front.
    auto expected =
        PaletteDefinitionUtility::GetDefaultBlockNamesForGroup(PaletteGroup::Flow, ExpertiseLevel::Advanced);
    // The palette does not offer `TimerRead` by default, but the settings above add it.
    expected.insert(expected.begin(), "TimerRead");
    EXPECT_EQ(shown, expected);
}

TEST_F(PaletteTest, AStepThatLeavesNothingInSightShowsTheProgram) {
    OpenTools("Start");
    auto& camera = *CameraManager::Instance;
    auto press = [&](std::size_t button) {
        root.GetObject()
            .FindInChildren<CodeCanvasUtilityBarControl>()
            ->GetObject()
            .Child(button)
            .Get<Engine::Button>()
            .Submit();
        Frames(10, 0.1);
    };
    // These are positions among the children of the bar, so they must follow the order in which
    // the bar holds its buttons.
    constexpr std::size_t redo = 3, undo = 4, open = 5;
    press(open);
    DragIn("WaitForTime", {1, -1});
    auto place = camera.CurrentPosition();
    press(undo);
    EXPECT_EQ(Program(), "Start");
    // `Start` is still visible after this undo, so the camera has no reason to move.
    EXPECT_EQ(camera.CurrentPosition(), place);
    press(redo);
    // Moves the camera away, so that the next undo would leave an empty view. The camera must then
    // bring `Start` to within 200 pixels of the middle of a screen 1280 pixels wide, that is,
    // between 440 and 840.
    camera.SetCurrentPosition(place + Vector2{9, 0});
    press(undo);
    auto start = MiddleOf(Find("Start"));
    EXPECT_NEAR(start.x, 640, 200);
    auto& canvas = *ProgrammingCanvasPropertyManager::Instance->MainCanvasView;
    EXPECT_TRUE(canvas.ScreenPointOverViews(start, camera.ProgrammingCamera()));
    EXPECT_FALSE(canvas.ScreenPointOverViews({5, start.y}, camera.ProgrammingCamera()));

    // In portrait orientation, the palette is smaller. `Start` is visible above it, so undo does not move the camera.
    Engine::Screen::Current().size = {400, 800};
    Engine::Screen::Current().Changed();
    Frames(2);
    press(redo);
    camera.SetCurrentZoom(10);
    start = MiddleOf(Find("Start"));
    // Shifts the camera so that `Start` appears at (200, 150). If it stands at (260, 350), the
    // camera moves by the world size of 60 pixels to the right and 200 up, and the block seems to
    // move the opposite way.
    camera.SetCurrentPosition(camera.CurrentPosition() + (start - Vector2{200, 150}) * camera.PixelsToWorld());
    place = camera.CurrentPosition();
    press(undo);
    EXPECT_EQ(camera.CurrentPosition(), place);
}

TEST_F(PaletteTest, AnOwnBlockThatWasLeftWithNothingInSightShowsItsBlocks) {
    OpenTools("Start");
    auto own = MakeOwnBlock();
    auto& view = bridge->CanvasHandling().CurrentProject()->FindCompositeBlock(own)->canvas.viewState;
    auto& camera = *CameraManager::Instance;
    // The first pass leaves the stored view as it is, the second moves it 30 units aside, where no
    // block is in sight. Preview and editor must use the stored position in the first case and
    // choose another in the second.
    for (Vector2 away : {Vector2{}, Vector2{30, 0}}) {
        auto place = view.position = view.position + away;
        OpenBubble(own);
        auto& inside = *ProgrammingCanvasPropertyManager::Instance->PreviewCanvasView;
        auto& picture = ThumbnailGenerator::Instance->SnapShotCamera();
        Vector2 middle = picture.Rect().WorldPosition().Flat();
        EXPECT_EQ(middle == place, away == Vector2{});
        // Whatever position was chosen, the middle of the blocks must lie nearer to the middle of
        // the picture than the camera's orthographic size.
        EXPECT_LT((inside.CalculateCanvasContentWorldBounds().Center() - middle).Length(), picture.OrthographicSize());

        BlockHandling::OpenCompositeBlock(BlockDefinitionManager::Instance->GetBlockDefinition(own).get());
        TakePictures();
        EXPECT_EQ(camera.CurrentPosition() == place, away == Vector2{});
        EXPECT_NEAR(MiddleOf(Find("Start")).x, 640, 600);
        root.wayBack.PopAndInvoke();
        TakePictures();
        Frames(5);
    }
}

TEST_F(PaletteTest, DevelopersOpenOwnBlocksWhateverThePalette) {
    DevelopmentSettings settings;
    settings.DevelopmentMode = settings.IsInternalPaletteEnabled = true;
    DevelopmentSettingsProvider::OverrideSettingsForSession(settings);
    // This definition replaces the default palette and names just one block of another group. So
    // if custom blocks can be made and opened here, that comes from the settings for developers.
    OpenTools("Start", R"({"OverrideDefaultPaletteEntirely": true,
        "BlocksToInclude": [{"name": "Start", "group": "Flow", "level": 0}]})");
    auto name = MakeOwnBlock();
    ChooseGroup(PaletteGroup::Composite);
    ASSERT_TRUE(Cell(name));
    OpenBubble(name);
    EXPECT_TRUE(bubble->IsActive());
    // The override is not part of the fixture and would outlast it, so the defaults are put back
    // for the tests that follow.
    DevelopmentSettingsProvider::OverrideSettingsForSession({});
}

TEST_F(PaletteTest, BlocksComeOutUpwardsAndGoWhereTheyCameFrom) {
    OpenTools("Start", R"({"ConsumableBlocksToInclude":
        [{"name": "WaitForTime", "group": "Flow", "level": 0, "Count": 1}]})");
    auto cell = MiddleOf(Cell("WaitForTime")->GetObject());
    Pull(cell, cell + Vector2{60, 40});
    EXPECT_EQ(Program(), "Start") << "a sideways drag must scroll the palette";
    // The first pass takes the only block there is. The second pulls at the same cell again and
    // must leave the program as it is.
    for (int i = 0; i < 2; ++i) {
        cell = MiddleOf(Cell("WaitForTime")->GetObject());
        Pull(cell, {cell.x, 600});
        EXPECT_EQ(Program(), "Start; WaitForTime(1)") << "only one block of this type is available";
    }
    auto isPale = [&] { return Cell("WaitForTime")->GetObject().Get<Engine::Group>().Alpha() < 1; };
    EXPECT_TRUE(isPale());
    Pull(MiddleOf(Find("WaitForTime")), {0, -5}); // a mouse can drag a block out of the window, which deletes the block
    EXPECT_EQ(Program(), "Start");
    EXPECT_FALSE(isPale());
    bridge->Undo();
    Frame();
    // Undo brings the deleted block back into the program, so it uses up the count again and the
    // cell must turn pale once more.
    EXPECT_TRUE(isPale());
}

TEST_F(PaletteTest, ABlockThatComesOutNearAnEdgeLeavesTheCanvasInItsPlace) {
    OpenTools("Start");
    auto& camera = *CameraManager::Instance;
    auto position = camera.CurrentPosition();
    Vector2 cell = MiddleOf(Cell("Start")->GetObject()), canvas{cell.x, 400};
    Finger(Phase::Down, cell);
    Move(cell, canvas);
    Frames(20);
    // The finger is still down: a block counts as part of the program as soon as it has left the
    // palette.
    EXPECT_EQ(Program(), "Start; Start");
    EXPECT_EQ(camera.CurrentPosition(), position);
    Move(canvas, {5, 400});
    Frames(5);
    EXPECT_LT(camera.CurrentPosition().x, position.x) << "the canvas must scroll when the finger moves on to the edge";
    Move({5, 400}, {300, 400});
    position = camera.CurrentPosition();
    // Returns to the very place where the canvas stood still before. Now it must scroll, because
    // the finger has been away from the edge in between; only a block that has just come out there
    // is spared.
    Move({300, 400}, canvas);
    Frames(20);
    EXPECT_LT(camera.CurrentPosition().x, position.x);
    Finger(Phase::Up, canvas);
}

TEST_F(PaletteTest, AnotherStripFitsBelowAHighProgram) {
    OpenTools("Start SwitchCase(0 | 1, 2, 3, 4, 5, 6, 7)[|||||||]");
    FitProgram(*bridge);
    Frames(10, 0.1);
    // Drags the canvas upwards to make room between the lower end of the program and the palette.
    Pull({100, 250}, {100, 790});
    auto& camera = *CameraManager::Instance;
    // The minimum of the bounds is the lower left corner of the program. The drop goes 50 pixels
    // to the right of it and 50 below, so the block must form a strip of its own, which the text
    // shows after a semicolon.
    Vector2 below = camera.WorldToScreenPoint(camera.ContentWorldBounds().Min()) + Vector2{50, -50};
    Vector2 cell = MiddleOf(Cell("Start")->GetObject()), out{cell.x, 400};
    Finger(Phase::Down, cell);
    Move(cell, out);
    Move(out, below);
    Finger(Phase::Up, below);
    EXPECT_EQ(Program(), "Start SwitchCase(0 | 1, 2, 3, 4, 5, 6, 7)[|||||||]; Start");
}

TEST_F(PaletteTest, ABubbleTakesBlocksAndOpensTheOneThatItShows) {
    OpenTools("Start; End");
    auto own = MakeOwnBlock();
    EXPECT_EQ(project->LocalCompositeBlockNames(), std::vector{own}) << "two quick taps must create only one block";
    std::optional<Vector2> zone; // middle of the custom block's preview; empty while the preview is closed
    auto opened = bridge->BlockHandling->OnModelBlockDropZoneOpened.Connect([&](Vector2 place) { zone = place; });
    auto closed = bridge->BlockHandling->OnModelBlockDropZoneClosed.Connect([&] { zone.reset(); });
    Tap(MiddleOf(Cell(own)->GetObject()));
    Frames(5, 0.1);
    ASSERT_TRUE(bubble->IsActive());
    // The event gives the place as a share of the screen. On a screen of 1280 by 800, the pixel
    // (640, 200) becomes (0.5, 0.25).
    EXPECT_EQ(zone, MiddleOf(*bubble->content) / Engine::Screen::Current().size);
    auto inside = Inside(own);
    std::vector<std::string> dropped;
    auto listening =
        bridge->BlockHandling->OnBlocksDroppedInModelBlockDropZone.Connect([&](auto& names) { dropped = names; });
    Pull(MiddleOf(Find("End")), MiddleOf(*bubble->content));
    EXPECT_EQ(Program(), "Start");
    // Only `End` was dropped, yet it arrives behind a `Start` of its own, as a separate strip. The
    // event still names just the one block that was dropped.
    EXPECT_EQ(Inside(own), inside + "; Start End");
    EXPECT_EQ(dropped.size(), 1u);
    ASSERT_TRUE(bubble->IsActive());

    Tap(MiddleOf(*bubble->content));
    Frames(10, 0.1);
    TakePictures();
    Frames(5);
    EXPECT_EQ(bridge->CanvasHandling().CurrentProject()->CurrentCanvas()->EditedBlockID(), own);
    EXPECT_EQ(Program(), inside + "; Start End");
    EXPECT_FALSE(bubble->IsActive());
    EXPECT_FALSE(zone);
}

TEST_F(PaletteTest, TheFrameOfABubbleTakesBlocksThatTheTabsBelowItWouldDelete) {
    OpenTools("Start; End");
    auto own = MakeOwnBlock();
    OpenBubble(own);
    ASSERT_TRUE(bubble->IsActive());
    auto inside = Inside(own);
    auto middle = MiddleOf(*bubble->content), end = MiddleOf(Find("End"));
    // Lies 4 pixels above the lower edge of the preview, close to the tabs. The block is already
    // pale there while it is held, but letting go must still put it into the custom block and not
    // delete it.
    Vector2 rim{middle.x, bubble->content->Rect().WorldArea().y + 4};
    Finger(Phase::Down, end);
    Move(end, middle);
    Move(middle, rim);
    Frames(5, 0.1);
    EXPECT_LT(Find("End").View->RootObject()->Get<Engine::Group>().Alpha(), 1);
    Finger(Phase::Up, rim);
    Frames(10, 0.1);
    EXPECT_EQ(Program(), "Start");
    EXPECT_EQ(Inside(own), inside + "; Start End");
}

TEST_F(PaletteTest, ABlockComesOutAlsoWhileItsInsideIsShown) {
    OpenTools("Start");
    auto own = MakeOwnBlock();
    OpenBubble(own);
    ASSERT_TRUE(bubble->IsActive());
    Pull(MiddleOf(Cell(own)->GetObject()), {300, 600});
    EXPECT_EQ(Program(), "Start; " + own);
    EXPECT_FALSE(bubble->IsActive());
}

TEST_F(PaletteTest, TwoFingersThatBeginTogetherEachPullOutABlock) {
    OpenTools("Start");
    Vector2 first = MiddleOf(Cell("WaitForTime")->GetObject()), second = MiddleOf(Cell("CountLoop")->GetObject());
    Finger(Phase::Down, first, 0);
    Finger(Phase::Down, second, 1);
    // Both fingers move up a little before either goes on, so two drags are under way at once. If
    // the palette kept only one drag, the second finger would lose its block. The different
    // heights at the end keep the two blocks apart as separate strips.
    Finger(Phase::Move, first + Vector2{0, 12}, 0);
    Finger(Phase::Move, second + Vector2{0, 12}, 1);
    Move(first, first + Vector2{0, 500}, 0);
    Finger(Phase::Up, first + Vector2{0, 500}, 0);
    Move(second, second + Vector2{0, 250}, 1);
    Finger(Phase::Up, second + Vector2{0, 250}, 1);
    Frames(10, 0.1);
    EXPECT_EQ(Program(), "Start; WaitForTime(1); CountLoop(2)[]");
}

TEST_F(PaletteTest, ABlockThatWasPutBackIsNotStored) {
    OpenTools("Start");
    ProjectInfo info(bridge->CanvasHandling().CurrentProject()->Project());
    Vector2 cell = MiddleOf(Cell("WaitForTime")->GetObject()), canvas = cell + Vector2{0, 300};
    Finger(Phase::Down, cell);
    Move(cell, canvas);
    // Saves while the block is held over the canvas, so the file contains it for now. Putting it
    // back must count as a change again, or closing the project would leave the outdated file.
    project->Save({}); // for example, because another finger starts the program
    EXPECT_EQ(ProgramOnDisk(info), "Start; WaitForTime(1)");
    Move(canvas, cell);
    Finger(Phase::Up, cell);
    Close();
    EXPECT_EQ(ProgramOnDisk(info), "Start");
}

TEST_F(PaletteTest, ABubbleDoesNotOpenOnceTheCodeIsHidden) {
    OpenTools("Start");
    auto own = MakeOwnBlock();
    palette->OnCompositeBlockClicked(*Cell(own));
    Frame();
    // Hides the code one frame after the click, while the bubble has not had the five frames that
    // `OpenBubble` gives it. The opening that has begun must not finish later.
    root.GetObject().FindInChildren<BehaviourBuildingControl>()->Hide();
    Frames(5, 0.1);
    EXPECT_FALSE(bubble->GetObject().IsActiveSelf());
}

TEST_F(PaletteTest, OnlyAFingerThatLetsGoGivesBlocksToThePaletteOrABubble) {
    OpenTools("Start; End");
    auto own = MakeOwnBlock();
    auto inside = Inside(own);
    // Each entry ends a drag without a release. The touch can be cancelled on its own, while the
    // window has lost the focus, or while the pointers are switched off and might miss the
    // cancelling.
    std::pair<const char*, std::function<void()>> ends[]{
        {"a gesture of the system", [&] { Finger(Phase::Cancel, {}); }},
        {"another window",
         [&] {
             world.NotifyFocus(false);
             Finger(Phase::Cancel, {});
             world.NotifyFocus(true);
         }},
        {"a gesture of the system while touches are off",
         [&] {
             auto& pointers = Engine::Pointers::Current();
             pointers.SetOn(false);
             Finger(Phase::Cancel, {});
             pointers.SetOn(true);
         }},
    };
    for (auto& [name, end] : ends) {
        OpenBubble(own);
        // A release at either place would take the block out of the program: the first is the
        // bubble, the second the palette, which deletes. After a cancelled touch, the block must
        // be back above the palette, opaque, and the custom block unchanged.
        for (Vector2 zone : {MiddleOf(*bubble->content), Vector2{1200, 70}}) {
            SCOPED_TRACE(testing::Message() << name << " at " << zone.x << ", " << zone.y);
            Vector2 block = MiddleOf(Find("End"));
            Finger(Phase::Down, block);
            Move(block, zone);
            end();
            Frames(10, 0.1);
            ASSERT_EQ(Program(), "Start; End");
            EXPECT_EQ(Inside(own), inside);
            EXPECT_GT(MiddleOf(Find("End")).y, PaletteHeight());
            EXPECT_EQ(Find("End").View->RootObject()->Get<Engine::Group>().Alpha(), 1);
        }
        // A new block that has not left the palette yet must not stay behind it.
        ChooseGroup(PaletteGroup::Flow);
        auto cell = MiddleOf(Cell("WaitForTime")->GetObject());
        Finger(Phase::Down, cell);
        // Moves up by only 40 pixels, which pulls at the cell but does not get beyond the palette.
        Move(cell, cell + Vector2{0, 40});
        end();
        Frames(10, 0.1);
        ASSERT_EQ(Program(), "Start; End") << name;
        // The next pass opens the bubble through the cell of the custom block, which is present
        // only in this group.
        ChooseGroup(PaletteGroup::Composite);
    }
    // With this interaction, the drag moves a copy and `End` stays where it is. Cancelling must
    // keep the copy, so the program has one `End` more than before.
    InteractionLifespan::SetInteraction(std::make_shared<DuplicationInteraction>(nullptr, nullptr));
    Vector2 block = MiddleOf(Find("End"));
    Finger(Phase::Down, block);
    Move(block, {1200, 70});
    Finger(Phase::Cancel, {});
    Frames(10, 0.1);
    EXPECT_EQ(Program(), "Start; End; End") << "copies stay, too";
}

TEST_F(PaletteTest, ABubbleLetsABlockBeDeletedOnceItsLastUseIsGone) {
    OpenTools("Start");
    auto own = MakeOwnBlock();
    Pull(MiddleOf(Cell(own)->GetObject()), {300, 600});
    OpenBubble(own);
    ASSERT_TRUE(bubble->IsActive());
    EXPECT_FALSE(bubble->deleteButton->IsInteractable());
    // Dropping the block on the palette deletes its only use. The open bubble must notice this and
    // enable its button without being opened again.
    Pull(MiddleOf(Find(own)), {1200, 70});
    EXPECT_EQ(Program(), "Start");
    ASSERT_TRUE(bubble->IsActive());
    EXPECT_TRUE(bubble->deleteButton->IsInteractable());
}

TEST_F(PaletteTest, OwnBlocksStandInTheirOrderBehindWhatTheEditedOneTakes) {
    OpenTools("Start");
    auto first = MakeOwnBlock(), second = MakeOwnBlock(), third = MakeOwnBlock();
    // The palette must show custom blocks in the order of their creation, even if the project lists them differently.
    auto& stored = bridge->CanvasHandling().CurrentProject()->Project().compositeBlockDefinitions;
    std::ranges::reverse(stored);
    BlockHandling::OpenCompositeBlock(BlockDefinitionManager::Instance->GetBlockDefinition(second).get());
    TakePictures();
    Frames(5);
    std::vector<std::string> shown;
    for (auto cell : palette->paletteContainer->FindAllInChildren<DisplayBlock>())
        shown.push_back(cell->BlockDefinition()->TypeName());
    // The parameters come first, then the custom blocks in their order of creation. The second one
    // is left out because it is the one being edited.
    EXPECT_EQ(shown, (std::vector<std::string>{"Parameter-B1", "Parameter-N1", first, third}));
}

TEST_F(PaletteTest, ANewOwnBlockIsInSight) {
    OpenTools("Start");
    auto isInSight = [this](const std::string& own) {
        auto area = Cell(own)->Rect().WorldArea();
        return area.x >= 0 && area.Max().x <= 1280;
    };
    auto first = MakeOwnBlock();
    // Twelve more cells do not fit into the width of the screen, so the palette has to scroll to
    // each new one, and the first one goes out of sight. Choosing another group and coming back
    // starts at the beginning again.
    for (int i = 0; i < 12; ++i) {
        auto own = MakeOwnBlock();
        Frames(5, 0.1);
        EXPECT_TRUE(isInSight(own)) << i;
    }
    EXPECT_FALSE(isInSight(first));
    ChooseGroup(PaletteGroup::Flow);
    ChooseGroup(PaletteGroup::Composite);
    Frames(5, 0.1);
    EXPECT_TRUE(isInSight(first)) << "only the first look after editing may begin elsewhere";
}

TEST_F(PaletteTest, OwnBlocksThatComeBackHaveANumberOfTheirOwn) {
    OpenTools("Start");
    auto first = MakeOwnBlock();
    Pull(MiddleOf(Cell(first)->GetObject()), {300, 600});
    Pull(MiddleOf(Find(first)), {1200, 70});
    project->DeleteLocalCompositeBlock(first);
    // Is created while the first block does not exist. A number chosen only from the blocks
    // present now could be the one that the first block brings back with the undo.
    auto second = MakeOwnBlock();
    bridge->Undo();
    EXPECT_EQ(Program(), "Start; " + first);
    auto& open = *bridge->CanvasHandling().CurrentProject();
    EXPECT_NE(open.FindCompositeBlock(first)->order, open.FindCompositeBlock(second)->order);
}

TEST_F(PaletteTest, BeginnersWithoutMathFindTheButtonForOwnBlocks) {
    OpenTools("Start", "{}", ExpertiseLevel::Beginner);
    // Visits the group for mathematics before and after the custom blocks, so the button must
    // appear and also vanish again.
    for (auto group : {PaletteGroup::Math, PaletteGroup::Composite, PaletteGroup::Math}) {
        ChooseGroup(group);
        EXPECT_EQ(palette->createCompositeBlockButton->GetObject().IsActive(), group == PaletteGroup::Composite);
    }
}

TEST_F(PaletteTest, ABubbleStaysOnTheScreenUntilSomethingElseIsDone) {
    OpenTools("Start WaitForTime(1)");
    std::vector<std::string> own;
    for (int i = 0; i < 12; ++i)
        own.push_back(MakeOwnBlock());
    // With twelve blocks, the first and the last cell lie far apart, beyond what fits on the
    // screen. The bubble must keep a distance of at least 9 pixels from both sides for either of
    // them.
    for (auto& block : {own.front(), own.back()}) {
        OpenBubble(block);
        ASSERT_TRUE(bubble->IsActive());
        for (auto part : {&*bubble->content, &bubble->deleteButton->GetObject()}) {
            auto area = part->Rect().WorldArea();
            EXPECT_GE(area.x, 9);
            EXPECT_LE(area.Max().x, 1271);
        }
        root.wayBack.PopAndInvoke();
        EXPECT_FALSE(bubble->IsActive());
    }
    // Closing the project stands last, because no later pass could open a bubble without it. The
    // changes of the other entries, such as the lost focus and the smaller window, stay in force
    // for the entries after them.
    std::pair<const char*, std::function<void()>> ends[]{
        {"a value",
         [&] {
             Engine::Pointer tap;
             Find("WaitForTime").View->RootObject()->FindInChildren<LiteralInput>()->PointerClick(tap);
             Frames(5, 0.1);
         }},
        {"the focus", [&] { world.NotifyFocus(false); }},
        {"another group", [&] { ChooseGroup(PaletteGroup::Flow); }},
        {"the strip",
         [&] {
             Tap({640, 60});
         }},
        {"the mouse wheel",
         [&] {
             Engine::DeviceInput::Current().Wheel(MiddleOf(Cell(own.front())->GetObject()), {0, -1});
             Frame();
         }},
        {"the window",
         [&] {
             Engine::Screen::Current().size = {900, 800};
             Engine::Screen::Current().Changed();
         }},
        {"the project", [&] { Close(); }},
    };
    for (auto& [name, end] : ends) {
        ChooseGroup(PaletteGroup::Composite);
        OpenBubble(own.front());
        EXPECT_TRUE(bubble->IsActive()) << name;
        // Matters from the second pass on: the first entry opens a picker for the value, and that
        // must be gone once the bubble is open again.
        EXPECT_FALSE(InteractionLifespan::CurrentInteraction()) << "the picker of the value must be closed";
        end();
        EXPECT_FALSE(bubble->IsActive()) << name;
    }
}

// Drags blocks at random with one or two fingers, presses buttons and goes back.
class PalettePlay : public PaletteTest {
protected:
    RandomPlay random{33};
    // Collects the names of the actions of one step, so that a failure message tells what led to
    // it.
    std::string story;
    KinetraBlockOverlayHandler overlays{looks};
    ExecutionHighlighter highlights;

    std::size_t Below(std::size_t limit) { return random() % limit; }
    // One draw in six goes to the palette and one to the bubble, if it is open. The rest are
    // spread over the canvas from y = 160 to y = 800, above the palette.
    Vector2 SomePlace() {
        switch (Below(6)) {
        case 0:
            return {static_cast<float>(Below(1280)), 70}; // on the palette
        case 1:
            if (bubble->IsActive())
                return MiddleOf(*bubble->content);
            [[fallthrough]];
        default:
            return {static_cast<float>(Below(1281)), static_cast<float>(160 + Below(641))};
        }
    }
    // Returns the position of a random block on the canvas or in the palette, for a finger to drag. If the canvas has
    // more than 25 blocks, takes none from the palette, so that the program does not grow further.
    std::optional<Vector2> SomethingToHold() {
        if (auto blocks = SnapBlockManager::Instance->GetAllSnapBlocks(); !blocks.empty() && Below(2))
            return MiddleOf(dynamic_cast<Block&>(*blocks[Below(blocks.size())]));
        auto cells = palette->paletteContainer->FindAllInChildren<DisplayBlock>();
        if (cells.empty() || SnapBlockManager::Instance->GetAllSnapBlocks().size() > 25)
            return std::nullopt;
        return MiddleOf(cells[Below(cells.size())]->GetObject());
    }
    void Hold(int finger) {
        auto from = SomethingToHold();
        if (!from)
            return;
        story += "hold ";
        Finger(Phase::Down, *from, finger);
        // Goes straight up first, because the palette takes a sideways drag for scrolling and
        // would not let the block out.
        Move(*from, *from + Vector2{0, 90}, finger);
        Vector2 to = SomePlace();
        Move(*from + Vector2{0, 90}, to, finger);
        // Lets a second finger act while the first still holds its block. The check for finger 0
        // ends the recursion, so there are never more than two fingers.
        if (finger == 0 && Below(2)) {
            if (Below(2))
                Hold(1);
            else
                PressSomething(1);
        }
        // Must be filled before the release. The shared pointers keep deleted blocks alive, so the
        // test can still ask whether their view is gone.
        std::vector<std::shared_ptr<ISnapBlock>> held;
        for (auto& block : SnapBlockManager::Instance->GetAllSnapBlocks())
            if (block->View->RootObject()->Parent() == ProgrammingCanvasPropertyManager::Instance->HeldBlocks)
                held.push_back(block);
        Finger(Phase::Up, to, finger);
        // Random places on the canvas begin at y = 160, so a target below 150 is none of them.
        if (finger == 0 && to.y < 150 && !held.empty()) {
            EXPECT_FALSE(held.front()->View) << "A block that is dropped on the palette must be deleted";
        }
    }
    void PressSomething(int finger = 0) {
        auto tabs = root.GetObject().FindAllInChildren<GroupToggle>();
        std::vector<Engine::Button*> buttons;
        switch (Below(6)) {
        case 5:
            story += "run ";
            return Below(2) ? project->StartExecution() : project->StopExecution();
        case 0:
            story += "tab ";
            return Tap(MiddleOf(tabs[Below(tabs.size())]->GetObject()), finger);
        case 1:
            story += "own ";
            if (auto names = project->LocalCompositeBlockNames(); !names.empty())
                if (auto cell = Cell(names[Below(names.size())]))
                    Tap(MiddleOf(cell->GetObject()), finger);
            return Frames(static_cast<int>(Below(20)));
        case 2:
            story += "back ";
            return root.wayBack.PopAndInvoke();
        case 3:
            story += "step ";
            return Below(3) ? bridge->Undo() : bridge->Redo();
        default:
            for (auto button : world.Scene().FindAllInChildren<Engine::Button>())
                if (button->IsInteractable())
                    buttons.push_back(button);
            auto& button = *buttons[Below(buttons.size())];
            story += button.GetObject().Name() + " ";
            button.Submit();
        }
    }
};

TEST_F(PalettePlay, LeavesAProgramInOrder) {
    OpenTools("Start LoopForever[WaitForTime(0.1) LocalVariableStore(1, 2)]; TachoMotorSpeed(0, 50)");
    for (int step = 0; step < 300; ++step) {
        SCOPED_TRACE(step);
        story.clear();
        // In about a third of the steps the pictures are held back, so that gestures also meet a
        // canvas whose picture is still awaited.
        pictures.isHeldUp = Below(3) == 0;
        if (Below(2))
            Hold(0);
        else
            PressSomething();
        Frames(static_cast<int>(Below(5)));
        // Skips the wait and the checks in a third of the steps, so the next step begins while the
        // effects of this one may still be going on.
        if (Below(3) == 0)
            continue;
        Frames(8, 0.1);
        TakePictures();
        Frames(8, 0.1);
        // After the wait, no block may still be held and none may have stayed pale, whichever way
        // the fingers and buttons were mixed.
        ASSERT_FALSE(SnapBlockManager::Instance->AnyBlocksDragged()) << story;
        for (auto& block : SnapBlockManager::Instance->GetAllSnapBlocks())
            ASSERT_EQ(block->View->RootObject()->Get<Engine::Group>().Alpha(), 1) << story;
        ASSERT_THAT(errors, testing::IsEmpty()) << story;
        ASSERT_FALSE(HasFailure()) << story;
    }
    auto& camera = *CameraManager::Instance;
    // Asks for the list again after each deletion, because deleting changes it. An iterator over
    // an old list could meet blocks that are gone.
    while (!SnapBlockManager::Instance->GetAllSnapBlocks().empty())
        SnapBlockManager::Instance->GetAllSnapBlocks().front()->View->DeleteBlock();
    Frame();
    auto before = camera.CurrentPosition();
    // With no block left to catch the finger, the drag must reach the canvas. It would not pan if
    // the play had left a finger or a drag behind.
    Pull({640, 400}, {600, 380});
    EXPECT_NE(camera.CurrentPosition(), before) << "The canvas pans";
}

} // namespace
