/*
 * Tests what happens to blocks between the moment a finger takes hold of them and the moment it
 * lets go: snapping, previews, drop zones, duplication, blocks from the palette and drags that are
 * disturbed. A typical test loads a program from text, sends pointer events in world or screen
 * coordinates and compares the text of the resulting program. Recorded sounds tell a snap from a
 * free drop, and a zone counts the blocks that it is told to show. Configuration and hooks are
 * reached through static objects, so a test that installs a hook with references to its own
 * variables has to replace it before it ends. Many tests finish with ExpectCanvasToAnswer, which
 * loads a program of its own.
 */
#include "CanvasTest.h"

#include "qbe/canvas/ProgrammingCanvasView.h"

using namespace Programming;

namespace {

// Writes down each key with a space behind it, so a drag that ends on free canvas reads "Grab Drop
// ".
struct Sounds final : ISnapSoundRepo {
    std::string heard;
    void PlaySound(std::string_view key) override { heard += std::string(key) + " "; }
};

// A drop zone that covers everything left of x = -6.
struct Zone final : AbstractBlockDropZone {
    // `shown` goes up for each block that is shown over the zone and down when that is taken back.
    // It must be 0 after a drag, or some block was forgotten.
    int priority = 1, shown = 0;
    bool accepts = true, closes = false;
    std::function<void(const Blocks&)> onDrop = [](auto&) {}, onHover = [](auto&) {};

    int DropZonePriority() const override { return priority; }
    bool CloseWhenNewBlockIsDraggedIntoCanvas() const override { return closes; }
    bool IsOverDropZone(Engine::Vector2 at) override { return at.x < -6; }
    bool WillAccept(const Blocks&) override { return accepts; }
    void HandleDrop(const Blocks& blocks, Engine::Pointer&) override { onDrop(blocks); }
    void ShowBlockAsOverZone(ISnapBlockView* view) override {
        AbstractBlockDropZone::ShowBlockAsOverZone(view);
        ++shown;
        // The hook runs last and gets a shared pointer, so it may delete the view of the block, as
        // one of the mishaps below does.
        onHover({view->SnapBlock().Share()});
    }
    void ShowBlockAsNotOverZone(ISnapBlockView* view) override {
        AbstractBlockDropZone::ShowBlockAsNotOverZone(view);
        // The view can be null. Such a call stands for no block, so it must not lower the count.
        shown -= view != nullptr;
    }
};

class DragAndDropTest : public CanvasTest {
protected:
    std::shared_ptr<Sounds> sounds = std::make_shared<Sounds>();

    DragAndDropTest() { SnapSystemConfiguration::Current().SnapSoundRepo = sounds; }

    // Empties the record as well, so the next call only returns what was played since this one.
    std::string Heard() { return std::exchange(sounds->heard, {}); }
    Zone& NewZone() { return ProgrammingCanvasPropertyManager::Instance->GetObject().AddChild("Zone").Add<Zone>(); }
    // Blocks that lie on the canvas are children of Content(), and blocks that a finger drags are
    // children of Held().
    static Engine::Object& Content() { return *SnapSystemConfiguration::Current().ProgrammingParentTransform; }
    static Engine::Object& Held() { return *ProgrammingCanvasPropertyManager::Instance->HeldBlocks; }
    // Checks that no interaction is left and no block is held, and that blocks can still be dragged.
    void ExpectCanvasToAnswer() {
        EXPECT_EQ(InteractionLifespan::CurrentInteraction(), nullptr);
        EXPECT_FALSE(SnapBlockManager::Instance->AnyBlocksDragged());
        for (auto& block : SnapBlockManager::Instance->GetAllSnapBlocks())
            EXPECT_EQ(block->View->RootObject()->Parent(), &Content());
        // This replaces the program under test, so check everything about the old blocks before
        // calling this method.
        Load("Start End");
        Drag(HandleOf("End"), HandleOf("End") + Vector2{0, -3});
        EXPECT_EQ(Program(), "Start; End");
    }
};

TEST_F(DragAndDropTest, BlocksHangFromTheFingerWhereItTookHold) {
    Load("Start WaitForTime(1) CountLoop(3)[End]; CountLoop(4)[]");
    // `hold` and `next` are the offsets from the finger to the held block and to the loop that
    // hangs on it. Both must stay the same during the whole drag.
    auto hand = HandleOf("WaitForTime"), hold = PlaceOf(Find("WaitForTime")) - hand;
    auto next = PlaceOf(Find("CountLoop")) - hand;
    Down(hand);
    // The blocks must follow the finger exactly, even if it moves far in one frame.
    for (Vector2 way : {Vector2{1, -0.5f}, {1.5f, -1}, {4, -3}, {2, -4}}) {
        Move(hand + way);
        EXPECT_EQ(At(PlaceOf(Find("WaitForTime"))), At(hand + way + hold));
        EXPECT_EQ(At(PlaceOf(Find("CountLoop"))), At(hand + way + next));
    }
    // No snap point is near enough here, so the strip stays where it was released, and the sound
    // is "Drop" and not "Snap".
    Up(hand + Vector2{2, -4});
    EXPECT_EQ(At(PlaceOf(Find("WaitForTime"))), At(hand + Vector2{2, -4} + hold));
    EXPECT_EQ(Program(), "Start; WaitForTime(1) CountLoop(3)[End]; CountLoop(4)[]");
    EXPECT_EQ(Heard(), "Grab Drop ");
    EXPECT_EQ(errors, std::vector<std::string>());
    ExpectCanvasToAnswer();
}

TEST_F(DragAndDropTest, WhatADropWouldDoIsShownAndTakenBack) {
    Load("Start End; WaitForTime(1)");
    auto end = PlaceOf(Find("End"));
    // A preview only changes where `End` is drawn. The connections stay as they are until the
    // drop, so Program() still returns the old text while the finger is down.
    auto visual = [&] { return At(Find("End").View->VisualPosition()); };
    // Counts the ghost images that are switched on. The "Ghosts" object stays during the drag even
    // if none is visible and is gone after the drop, so this must not be called then.
    auto ghosts = [&] {
        auto images = Find("Start").View->RootObject()->FindChild("Ghosts")->FindAllInChildren<Engine::Image>();
        return std::ranges::count_if(images, &Engine::Image::IsRunning);
    };
    // With the finger at `between`, WaitForTime lies exactly on the place of `End`: the place plus
    // the offset from the block to the finger.
    auto hand = HandleOf("WaitForTime"), between = end + hand - PlaceOf(Find("WaitForTime"));
    Down(hand);
    // A small miss still snaps. `End` moves 1.5 units to the right to make room, while 2 units
    // below, the preview is taken back.
    Move(between + Vector2{0.2f, -0.3f});
    EXPECT_EQ(visual(), At(end + Vector2{1.5f, 0}));
    EXPECT_GT(ghosts(), 0);
    EXPECT_EQ(Program(), "Start End; WaitForTime(1)");
    Move(between + Vector2{0, -2});
    EXPECT_EQ(visual(), At(end));
    EXPECT_EQ(ghosts(), 0);
    Move(between + Vector2{0.1f, 0.3f});
    EXPECT_EQ(visual(), At(end + Vector2{1.5f, 0}));
    Up(between + Vector2{0.1f, 0.3f});
    EXPECT_EQ(Program(), "Start WaitForTime(1) End");
    // The drop must leave `End` where the preview has drawn it, without another jump.
    EXPECT_EQ(visual(), At(end + Vector2{1.5f, 0}));
    EXPECT_EQ(At(PlaceOf(Find("WaitForTime"))), At(end));
    EXPECT_EQ(Find("Start").View->RootObject()->FindChild("Ghosts"), nullptr);
    EXPECT_EQ(Heard(), "Grab Snap ");
}

TEST_F(DragAndDropTest, ZonesTakeBlocksOrGiveThemBack) {
    Load("Start WaitForTime(1) End");
    // Both zones cover the same area. Both show the blocks, but the one with the higher priority
    // decides about the drop.
    auto &low = NewZone(), &high = NewZone();
    high.priority = 5;
    std::size_t dropped = 0;
    high.onDrop = [&](auto& blocks) {
        dropped = blocks.size();
        for (auto& block : blocks)
            block->View->DeleteBlock();
    };
    auto hand = HandleOf("WaitForTime"), over = Vector2{-7, 2};
    Down(hand);
    Move(over);
    // WaitForTime takes `End` along, so each zone counts two blocks.
    EXPECT_EQ(low.shown, 2);
    EXPECT_EQ(high.shown, 2);
    EXPECT_EQ(Find("End").View->RootObject()->Parent(), &Held());
    Move({-5, -2});
    EXPECT_EQ(low.shown + high.shown, 0);
    Move(over);
    // The zone changes its mind while the blocks are over it, so what counts is its answer at the
    // moment of the drop.
    high.accepts = false;
    Up(over);
    EXPECT_EQ(low.shown + high.shown, 0);
    // "Drop" shows that the blocks went back to the canvas. When the zone takes them, as further
    // below, only "Grab " is heard.
    EXPECT_EQ(Heard(), "Grab Drop ");
    EXPECT_EQ(Program(), "Start; WaitForTime(1) End");
    // The zone `high` has refused the blocks. So they must stay visible when the zone is hidden.
    high.GetObject().SetActive(false);
    EXPECT_TRUE(Find("End").View->RootObject()->IsActive());
    high.GetObject().SetActive(true);

    high.accepts = true;
    Load("Start WaitForTime(1) End");
    Drag(HandleOf("WaitForTime"), over);
    EXPECT_EQ(dropped, 2);
    EXPECT_EQ(Program(), "Start");
    EXPECT_EQ(Heard(), "Grab ");
    ExpectCanvasToAnswer();
}

TEST_F(DragAndDropTest, NothingScrollsOverAZoneAndNoBlockStaysPaleWhenItGoes) {
    // Unlike `Zone`, this one keeps the inherited IsOverDropZone, so its rectangle on the screen
    // matters.
    struct Panel final : AbstractBlockDropZone {
        int DropZonePriority() const override { return 1; }
        void HandleDrop(const Blocks&, Engine::Pointer&) override {}
    };
    auto& screen = NewObject("Screen");
    screen.Add<Engine::Canvas>();
    auto& zone = screen.AddChild("Panel").Add<Panel>();
    auto& place = zone.Rect();
    // Anchors from (0, 0) to (1, 0) and a height of 150 make a bar along the whole bottom edge.
    // The finger at y = 20 is inside it, and also near enough to the edge to scroll the canvas.
    place.SetAnchors({}, {1, 0});
    place.SetPivot({});
    place.SetSizeDelta({0, 150});
    Load("Start End");
    auto alpha = [] { return Find("End").View->RootObject()->Get<Engine::Group>().Alpha(); };
    auto before = camera->CurrentPosition();
    TouchScreen(Phase::Down, camera->WorldToScreenPoint(HandleOf("End")));
    TouchScreen(Phase::Move, {600, 20});
    // One second would be long enough to scroll, as the same wait shows after the panel is gone.
    Frames(20, 0.05);
    EXPECT_EQ(camera->CurrentPosition(), before);
    EXPECT_EQ(alpha(), 0.5f);
    // The finger doesn't move any more. The block must get its full colour back and the scrolling
    // must start without a new pointer event.
    screen.Destroy();
    Frames(20, 0.05);
    EXPECT_EQ(alpha(), 1);
    EXPECT_LT(camera->CurrentPosition().y, before.y);
    TouchScreen(Phase::Up, {600, 20});
}

TEST_F(DragAndDropTest, AZoneEndsWhatRunsOnItsBlocks) {
    struct Left final : InterruptingDeletionDropZone {
        bool IsOverDropZone(Engine::Vector2 at) override { return at.x < -6; }
    };
    ProgrammingCanvasPropertyManager::Instance->GetObject().AddChild("Zone").Add<Left>();
    std::size_t interrupted = 0;
    CanvasLinks::Current().InterruptStrip = [&](auto& blocks) { interrupted += blocks.size(); };
    Load("Start End");
    Drag(HandleOf("Start"), {-7, 2});
    // The hook outlives this test, but the function above refers to the local `interrupted`. So it
    // has to be replaced before the test ends.
    CanvasLinks::Current().InterruptStrip = [](auto&) {};
    EXPECT_EQ(interrupted, 2);
    ExpectCanvasToAnswer();
}

TEST_F(DragAndDropTest, AReporterLightsUpWithTheBlockThatItIsDroppedOn) {
    auto place = [](const SnapPoint& point) { return point.AttachPoint->Rect().WorldPosition().Flat(); };
    // Both runs load the program again, because the first one changes the connections and
    // highlights of its blocks.
    for (bool endsMeanwhile : {false, true}) {
        Load("WaitForTime(1); =TimerRead");
        auto &wait = Find("WaitForTime"), &timer = Find("TimerRead");
        wait.ShowAsExecuting({ExecutionStripID::Kind::Strip, 7}, &wait);
        auto hand = HandleOf("TimerRead");
        // The finger position that puts the anchor of the reporter on the socket of the parameter:
        // the distance between the two points, added to where the finger took hold.
        auto over = hand + place(*wait.Parameters()[0]->Socket) - place(*timer.AnchorSnapPoint);
        Down(hand);
        Move(over + Vector2{0.1f, -0.2f});
        // The block stops executing while the reporter hovers over it. The reporter must then take
        // on the state at the drop, which is none, and not the one from the start of the drag.
        if (endsMeanwhile)
            wait.ShowAsExecuting({}, nullptr);
        Up(over + Vector2{0.1f, -0.2f});
        EXPECT_EQ(Program(), "WaitForTime(1:TimerRead)");
        EXPECT_EQ(wait.HighlightedBy().has_value(), !endsMeanwhile);
        EXPECT_EQ(timer.HighlightedBy(), wait.HighlightedBy());
        Frames(15);
        // `hand` is where the reporter lay at first, so this pulls it well away from the socket.
        // It loses the highlight, but the block that executes keeps its own.
        Drag(HandleOf("TimerRead"), hand + Vector2{4, 0});
        EXPECT_EQ(Program(), "WaitForTime(1); =TimerRead");
        EXPECT_EQ(wait.HighlightedBy().has_value(), !endsMeanwhile);
        EXPECT_FALSE(timer.HighlightedBy());
    }
}

// A drag must end properly, even if a callback throws, or if the drop zone or the blocks disappear.
TEST_F(DragAndDropTest, EndsWhateverFails) {
    // Accepts any arguments, so it fits every callback below, whatever its signature.
    auto fail = [](auto&&...) { throw std::runtime_error("broken"); };
    auto& snapping = *SnapSystemFacade::Instance;
    auto over = Vector2{-7, 2};
    // Some mishaps remove the zone. This reference becomes empty then, while a plain one would
    // dangle.
    Engine::Ref<Zone> zone;
    // Disturbs a drag halfway. The finger knows nothing about it, so its Move and Up still arrive,
    // for blocks, a zone or an interaction that may be gone.
    auto whileHeld = [&](auto action) {
        Down(HandleOf("WaitForTime"));
        Move(over);
        action();
        Frame();
        Move({0, 0});
        Up({0, 0});
    };
    std::vector<std::function<void()>> mishaps{
        [&] {
            std::vector<Engine::Connection> listeners;
            listeners.push_back(snapping.BlockDraggingStartedCallback.Connect(fail));
            listeners.push_back(snapping.BlocksPickedUp.Connect(fail));
            listeners.push_back(snapping.BlockDraggingNewPosition.Connect(fail));
            listeners.push_back(snapping.BlockDraggingEndedCallback.Connect(fail));
            listeners.push_back(InteractionLifespan::OnLifespanChanged().Connect(fail));
            CanvasContent::Current().SaveCanvas = fail;
            // Every listener throws during this one drag, but the blocks must still be picked up,
            // separated from Start and put down.
            Drag(HandleOf("WaitForTime"), {0, 0});
            // SaveCanvas is a single function and not a list of listeners, so it has to be put
            // back by hand.
            CanvasContent::Current().SaveCanvas = [] {};
            EXPECT_EQ(Program(), "Start; WaitForTime(1) End");
        },
        [&] {
            // A zone that fails in HandleDrop has not taken the blocks, so they must return to the
            // canvas and keep their connection.
            zone->onDrop = fail;
            Drag(HandleOf("WaitForTime"), over);
            EXPECT_EQ(Program(), "Start; WaitForTime(1) End");
        },
        [&] {
            // Deletes the held block from within the call that shows it over the zone, so the drag
            // loses its block in the middle of a move.
            zone->onHover = [](auto& blocks) { blocks.front()->View->DeleteBlock(); };
            Drag(HandleOf("WaitForTime"), over);
        },
        [&] { whileHeld([&] { zone->CloseDropZone(); }); },
        [&] { whileHeld([&] { zone->GetObject().SetActive(false); }); },
        [&] { whileHeld([&] { Find("WaitForTime").View->DeleteBlock(); }); },
        [&] { whileHeld([&] { InteractionLifespan::SetInteraction(nullptr); }); },
        [&] { whileHeld([&] { SnapBlockManager::Instance->DeleteAllSnapBlocks(); }); },
    };
    for (std::size_t i = 0; i < mishaps.size(); ++i) {
        SCOPED_TRACE(i);
        // Each mishap gets a new zone and a new program, so no mishap depends on what the one
        // before has left.
        zone = NewZone();
        Load("Start WaitForTime(1) End");
        mishaps[i]();
        Frames(2);
        // A zone that is still there would lie over the zone of the next round, and could catch
        // its blocks.
        if (zone)
            zone->GetObject().Destroy();
        Frame();
        ExpectCanvasToAnswer();
    }
    // Only two kinds of errors may be logged. The first comes from the callbacks that throw. The second says that a
    // block has no view, because the test has deleted the block during its drag.
    EXPECT_THAT(std::exchange(errors, {}),
                testing::Each(testing::AnyOf("std::runtime_error: broken",
                                             testing::HasSubstr("There is no Programming::ISnapBlockView"))));
}

TEST_F(DragAndDropTest, APlaceThatIsGoneMeanwhileTakesNothing) {
    Load("SwitchCase(0 | 1, 2)[WaitForTime(1)|WaitForTime(2)|End]; CountLoop(3)[]");
    auto& loop = Find("CountLoop");
    auto hand = HandleOf("CountLoop");
    // The finger position at which the loop lies on the WaitForTime in the lane, so that it is
    // about to snap there.
    auto place = PlaceOf(Find("WaitForTime")) + hand - PlaceOf(loop);
    Down(hand);
    Move(place);
    // Removes the lane while the loop hovers over it. The snap that the last move found now leads
    // to a place that no longer exists.
    dynamic_cast<InstructionBlock&>(Find("SwitchCase")).RemoveInner(0);
    Move(place + Vector2{0.1f, 0});
    Up(place + Vector2{0.1f, 0});
    // The loop may snap somewhere else or lie free, so only the start of the text is certain.
    EXPECT_TRUE(Program().starts_with("SwitchCase")) << Program();
    ExpectCanvasToAnswer();
}

TEST_F(DragAndDropTest, ADragWhileTheCanvasGlidesIsLikeAnyOther) {
    Load("Start WaitForTime(1) End");
    // The zoom goes on for several frames after the wheel has turned, so the drag below starts
    // while the camera is moving.
    Engine::DeviceInput::Current().Wheel({640, 400}, {0, 3});
    Frames(3);
    auto hand = camera->WorldToScreenPoint(HandleOf("WaitForTime"));
    TouchScreen(Phase::Down, hand);
    TouchScreen(Phase::Move, hand + Vector2{0, -200});
    EXPECT_TRUE(dynamic_cast<BlockDragInteraction*>(InteractionLifespan::CurrentInteraction()));
    // The finger rests on the screen, but the canvas moves under it. So its place on the canvas
    // has to be calculated again for every frame.
    auto finger = [&] { return camera->ScreenToWorldPoint(hand + Vector2{0, -200}); };
    auto hold = PlaceOf(Find("WaitForTime")) - finger();
    for (int i = 0; i < 40; ++i) {
        // No pointer event arrives in these frames. The block must follow the camera by itself, or
        // it would drift away from the finger.
        Frame();
        EXPECT_EQ(At(PlaceOf(Find("WaitForTime"))), At(finger() + hold));
    }
    // The zoom has reached its goal, so the drag did not stop it.
    EXPECT_EQ(camera->CurrentZoom(), 7);
    TouchScreen(Phase::Up, hand + Vector2{0, -200});
    ExpectCanvasToAnswer();
}

TEST_F(DragAndDropTest, OnlyAShortTouchIsATap) {
    Load("Start WaitForTime(1) End");
    int taps = 0;
    struct Actions : Engine::Trackable, IBlockActions {
        int& taps;
        explicit Actions(int& counted) : taps(counted) {}
        bool DuplicateUnderPointer(Block&, Engine::Pointer&) override { return false; }
        // The increased count is never 0, so this also reports the tap as handled.
        bool DuplicateInPlace(Block&, Engine::Pointer&) override { return ++taps; }
        void EndValuePicking() override {}
        void EditComment(CommentBlock&) override {}
    } actions(taps);
    IBlockActions::Current = actions;
    Tap(HandleOf("WaitForTime"));
    EXPECT_EQ(taps, 1);
    Drag(HandleOf("WaitForTime"), HandleOf("WaitForTime") + Vector2{0, -3});
    EXPECT_EQ(taps, 1);
    // A press of the right button must not count as a tap, even if it is short and does not move.
    for (auto phase : {Phase::Down, Phase::Up}) {
        Engine::DeviceInput::Current().Mouse(Engine::Pointer::RightButton, phase,
                                             camera->WorldToScreenPoint(HandleOf("WaitForTime")));
        Frame();
    }
    EXPECT_EQ(taps, 1);
}

class DuplicationTest : public DragAndDropTest {
protected:
    std::string names;
    // Declared after `names`, so it is destroyed before the text that its function writes to.
    Engine::Connection duplicates = StripDuplicator::Instance->BlocksDuplicatedCallback.Connect([this](auto& copied) {
        // Cuts each name at its "#". A name without one is kept whole, because substr accepts npos
        // as a length.
        for (auto& name : copied)
            names += name.substr(0, name.find('#')) + " ";
    });

    // With this interaction, the next strip that is touched gets copied instead of moved.
    static void EnterMode() {
        InteractionLifespan::SetInteraction(std::make_shared<DuplicationInteraction>(nullptr, nullptr));
    }
};

TEST_F(DuplicationTest, ATouchedStripIsCopiedBelowItself) {
    Load("Start WaitForTime(1:TimerRead) CountLoop(3)[End]");
    EnterMode();
    Tap(HandleOf("WaitForTime"));
    EXPECT_EQ(Program(),
              "Start WaitForTime(1:TimerRead) CountLoop(3)[End]; WaitForTime(1:TimerRead) CountLoop(3)[End]");
    // Only the blocks of the strip itself are reported, not the reporter in WaitForTime or the
    // block inside the loop.
    EXPECT_EQ(names, "WaitForTime CountLoop ");
    EXPECT_FALSE(StripDuplicator::Instance->HasEvent());
    auto copy = GetSequences(*SnapBlockManager::Instance).at(1);
    EXPECT_EQ(PlaceOf(*copy).x, PlaceOf(Find("WaitForTime")).x);
    // The copy must lie clear of the strip but close to it: between 0.85 and 3 units below the
    // place of the reporter.
    EXPECT_LT(PlaceOf(*copy).y, PlaceOf(Find("TimerRead")).y - 0.85f);
    EXPECT_GT(PlaceOf(*copy).y, PlaceOf(Find("TimerRead")).y - 3);
    Frames(2);
    EXPECT_TRUE(camera->IsAnimating());
    EXPECT_EQ(Heard(), "Duplicate ");
    ExpectCanvasToAnswer();
}

TEST_F(DuplicationTest, ACopyFollowsTheFingerThatDrags) {
    Load("Start; WaitForTime(1)");
    EnterMode();
    Vector2 block = HandleOf("WaitForTime");
    Down(block, 1);
    Tap(block, 0); // another finger only touches the block
    for (float way : {0.5f, 1.5f, 2.5f})
        Move(block + Vector2{0, -way}, 1);
    Up(block + Vector2{0, -2.5f}, 1);
    EXPECT_FALSE(SnapBlockManager::Instance->AnyBlocksDragged());
    EXPECT_EQ(Program(), "Start; WaitForTime(1); WaitForTime(1)");
    ExpectCanvasToAnswer();
}

TEST_F(DuplicationTest, ACopyDoesNotSeemToLieInAnEmptyLane) {
    Load("Start IfSwitch(true)[WaitForTime(1)|]");
    auto& canvas = *ProgrammingCanvasPropertyManager::Instance->MainCanvasView;
    EnterMode();
    Tap(HandleOf("WaitForTime"));
    auto copy = GetSequences(*SnapBlockManager::Instance).at(1);
    // The top of the copy must be below the bottom of the whole strip of Start. If it only kept
    // clear of WaitForTime, it would cover the empty second lane and look as if it were in there.
    EXPECT_LT(canvas.CalculateWorldBoundsForBlockStrip(*copy).Max().y,
              canvas.CalculateWorldBoundsForBlockStrip(Find("Start")).y);
}

TEST_F(DuplicationTest, ADraggedStripStaysAndItsCopyFollowsTheFinger) {
    Load("Start WaitForTime(1) End");
    // There will be two blocks of this type, and Find returns only the first match. This pointer
    // keeps hold of the original.
    auto original = Find("WaitForTime").Share();
    auto hand = HandleOf("WaitForTime"), hold = PlaceOf(Find("WaitForTime")) - hand;
    EnterMode();
    Down(hand);
    for (float y : {-1.0f, -2.0f, -4.0f}) {
        Move(hand + Vector2{0, y});
        // The copy is the second sequence. It hangs from the finger with the same offset that the
        // original had.
        auto& copy = *GetSequences(*SnapBlockManager::Instance).at(1);
        EXPECT_EQ(At(PlaceOf(copy)), At(hand + Vector2{0, y} + hold));
    }
    Up(hand + Vector2{0, -4});
    EXPECT_EQ(Program(), "Start WaitForTime(1) End; WaitForTime(1) End");
    EXPECT_EQ(At(original->View->GetWorldPosition()), At(hand + hold));
    EXPECT_EQ(Heard(), "Duplicate Grab Drop ");
    EXPECT_FALSE(StripDuplicator::Instance->HasEvent());
    EXPECT_EQ(errors, std::vector<std::string>());
    ExpectCanvasToAnswer();
}

TEST_F(DragAndDropTest, ABlockFromThePaletteHangsFromTheFingerThatPulledIt) {
    struct PaletteBlock : Surface, Engine::IBeginDrag {
        void BeginDrag(Engine::Pointer& pointer) override {
            auto definition = BlockDefinitionManager::Instance->GetBlockDefinition("WaitForTime");
            EXPECT_TRUE(CreateCodingBlockWithDrag(pointer, definition, &GetObject()));
            EXPECT_FALSE(CreateCodingBlockWithDrag(pointer, definition, &GetObject()))
                << "the finger already holds a block";
        }
    };
    auto& panel = NewObject("Panel");
    panel.Add<Engine::Canvas>();
    auto& cell = panel.AddChild("Cell");
    cell.Rect().SetSize({100, 100});
    cell.Rect().SetWorldPosition({Vector2{20, 100}});
    cell.Rect().SetLocalScale(0.5f);
    cell.Add<PaletteBlock>();
    Load("Start End");
    // Both zones are there when the block leaves the palette. `closes` must go at that moment,
    // which empties its reference, and `stays` must remain.
    Engine::Ref<Zone> stays = NewZone(), closes = NewZone();
    closes->closes = true;
    TouchScreen(Phase::Down, {20, 100});
    TouchScreen(Phase::Move, {20, 200});
    EXPECT_TRUE(stays && !closes);
    auto& block = Find("WaitForTime");
    // Divides the scale in the world by the world units per pixel. The result is the size on the
    // screen: 0.5 at first, like the scaled cell, and the normal size of the canvas at the end.
    auto pixelsPerUnit = [&] {
        auto& background = static_cast<BlockView*>(block.View->ContentView())->BackgroundHandler();
        return background.Rect().WorldScale().x / camera->PixelsToWorld();
    };
    Frames(3);
    EXPECT_FLOAT_EQ(pixelsPerUnit(), 0.5f);
    auto finger = camera->ScreenToWorldPoint({20, 200});
    // A unit of the block's rectangle is 0.01 world units at normal size. The place of a block is
    // its top left corner, so a finger in the middle is half a width to the right of it and half a
    // height below.
    auto size = block.View->RootObject()->Rect().Size() * 0.01f;
    EXPECT_EQ(At(PlaceOf(block)), At(finger + Vector2{-size.x / 2, size.y / 2}));
    EXPECT_TRUE(dynamic_cast<BlockDragInteraction*>(InteractionLifespan::CurrentInteraction()));
    // The reverse calculation: with the finger here, the corner of the block lies on the place of
    // `End`, so it snaps in front of it.
    auto end = PlaceOf(Find("End")) + Vector2{size.x / 2, -size.y / 2};
    Move(end);
    Up(end);
    EXPECT_EQ(Program(), "Start WaitForTime(1) End");
    Frames(15);
    EXPECT_FLOAT_EQ(pixelsPerUnit(), 0.01f / camera->PixelsToWorld());
    ExpectCanvasToAnswer();
}

TEST_F(DragAndDropTest, ThreeQuickTapsAddALaneAndRemoveNone) {
    Load("SwitchCase(0 | 1)[|End]");
    auto add = Find("SwitchCase").View->RootObject()->FindAllInChildren<Engine::Button>().back();
    // Calculated once, before the first tap. All taps hit the same point, although the new lane
    // changes what lies under it.
    auto place = add->Rect().ToWorld(add->Rect().LocalArea().Center());
    for (int i = 0; i < 3; ++i)
        Tap(place);
    EXPECT_EQ(Program(), "SwitchCase(0 | 1, 2)[||End]");
    // After a second, a tap at this point counts again. It now hits the button that removes a
    // lane, which is what the second and third quick tap must not do.
    Frames(10, 0.1);
    Tap(place);
    EXPECT_EQ(Program(), "SwitchCase(0 | 1)[|End]");
}

} // namespace
