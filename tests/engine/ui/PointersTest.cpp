/*
 * Plays touches and mouse events into a stage of surfaces and checks which handlers hear them, and
 * in what order. The test components write their object's name and the kind of event to one shared
 * list. Heard() hands that list out and empties it, so a check sees just what came since the last
 * call. Down, Move and Up let a frame pass. To put several events into one frame, a test sends
 * them straight to DeviceInput and then calls Frame, or one of these helpers.
 */
#include "TouchStage.h"

#include "engine/ui/PointerTrigger.h"

using namespace Engine;

namespace {

using Words = std::vector<std::string>;
// Shared by the listening components and by the functions that tests attach. It outlives a test,
// so SetUp clears it.
Words heard;

// Base of the listening components. The handlers below pass their event to Hear, so a test can
// react to different kinds through one function.
struct Ear : Component {
    // An optional reaction of the test. It may change the pointer, destroy the object or throw.
    std::function<void(const std::string&, Pointer&)> then;

    void Hear(const std::string& what, Pointer& pointer) {
        // The event is noted before the reaction runs, so it is in the list even if the reaction
        // throws.
        heard.push_back(GetObject().Name() + " " + what);
        if (then)
            then(what, pointer);
    }
};
struct Presses : Ear, IPointerDown, IPointerUp, IPointerClick {
    void PointerDown(Pointer& p) override { Hear("down", p); }
    void PointerUp(Pointer& p) override { Hear("up", p); }
    // The dragging flag is still set when the click that follows a drag arrives. The different
    // word lets a test tell such a click from a plain one.
    void PointerClick(Pointer& p) override { Hear(p.dragging ? "click of a drag" : "click", p); }
};
// The potential drag comes with the press, before it is known whether the finger will move far
// enough. The begin comes later, or not at all if the touch stays a tap.
struct Drags : Ear, IPotentialDrag, IBeginDrag, IDrag, IEndDrag {
    void PotentialDrag(Pointer& p) override { Hear("potential", p); }
    void BeginDrag(Pointer& p) override { Hear("begin", p); }
    void Drag(Pointer& p) override { Hear("drag", p); }
    void EndDrag(Pointer& p) override { Hear("end", p); }
};
struct Hovers : Ear, IPointerEnter, IPointerExit {
    void PointerEnter(Pointer& p) override { Hear("enter", p); }
    void PointerExit(Pointer& p) override { Hear("exit", p); }
};
struct Scrolls : Ear, IScroll {
    void Scroll(Pointer& p) override { Hear("scroll", p); }
};

class PointersTest : public TouchStage {
protected:
    void SetUp() override { heard.clear(); }
    // Returns the events and leaves an empty list. Tests also call it without using the result, to
    // skip events that they do not check.
    Words Heard() { return std::exchange(heard, {}); }
};

TEST_F(PointersTest, ADragOfThePressedObjectEndsWithUpClickAndEnd) {
    auto& block = NewSurface("block", {0, 0, 500, 500});
    block.Add<Presses>();
    block.Add<Drags>();
    Down({100, 100});
    Move({105, 100});
    // 5 units are too short a way to begin a drag, so the move is not reported at all.
    EXPECT_EQ(Heard(), (Words{"block down", "block potential"}));
    Move({120, 100});
    Move({130, 100});
    // The move that begins the drag also delivers a first drag event, so two moves give one begin
    // and two drags.
    EXPECT_EQ(Heard(), (Words{"block begin", "block drag", "block drag"}));
    Up({130, 100});
    // The pressed object and the dragged one are the same, so the press survives the drag and
    // still clicks. The end comes after the click.
    EXPECT_EQ(Heard(), (Words{"block up", "block click of a drag", "block end"}));
}

// When the drag goes to another object than the pressed one, the press is given up as the drag
// begins.
TEST_F(PointersTest, AButtonIsLetGoWhenTheListAroundItMoves) {
    auto& list = NewSurface("list", {0, 0, 500, 500});
    list.Add<Drags>();
    auto& button = NewSurface(list, "button", {50, 50, 100, 100});
    button.Add<Presses>();
    // A picture on the button catches the touch and passes it on.
    NewSurface(button, "icon", {10, 10, 50, 50});

    Tap({70, 70});
    EXPECT_EQ(Heard(), (Words{"button down", "list potential", "button up", "button click"}));
    Down({70, 70});
    Move({70, 100});
    // The button hears its up between the begin and the first drag of the list. No click follows,
    // although the finger has not left the button.
    EXPECT_EQ(Heard(), (Words{"button down", "list potential", "list begin", "button up", "list drag"}));
    Up({70, 100});
    // The button was let go before, so lifting the finger just ends the drag.
    EXPECT_EQ(Heard(), Words{"list end"});
}

// IgnoreSecondTap suppresses the press of a tap near the previous one, for a short time.
TEST_F(PointersTest, ASecondTapIsIgnoredOnlyInThePlaceOfTheFirst) {
    auto& list = NewSurface("list", {0, 0, 500, 500});
    list.Add<Drags>();
    NewSurface(list, "left", {0, 0, 200, 200}).Add<Presses>();
    NewSurface(list, "right", {200, 0, 200, 200}).Add<Presses>();
    Down({170, 100});
    // This finger stays down over the bare list, so its press and its later release must not be
    // mistaken for the tap that counts.
    Down({400, 400}, 1); // another finger
    Frame(1.5);          // a slow frame
    Up({170, 100});
    pointers.IgnoreSecondTap();
    Frame(0.7); // another slow frame, in which the user saw no change yet
    Heard();
    Tap({180, 100});
    // The tap is 10 units from the first one. Its press is swallowed, but the list still hears of
    // a potential drag.
    EXPECT_EQ(Heard(), Words{"list potential"});
    pointers.IgnoreSecondTap();
    Up({400, 400}, 1);
    Tap({225, 100}); // 7 mm away, like the next button on a phone
    EXPECT_EQ(Heard(), (Words{"right down", "list potential", "right up", "right click"}));
    // Once enough time has gone by, the same place can be pressed again.
    Frames(60);
    Tap({180, 100});
    EXPECT_EQ(Heard(), (Words{"left down", "list potential", "left up", "left click"}));
    Frames(90);
    // The last tap is long past by now, so the call has no tap to guard and the next one must
    // work.
    pointers.IgnoreSecondTap(); // not because of a tap, but for example because of the back key
    Tap({180, 100});
    EXPECT_EQ(Heard(), (Words{"left down", "list potential", "left up", "left click"}));
}

TEST_F(PointersTest, OnlyAReleaseOverThePressedObjectClicks) {
    NewSurface("left", {0, 0, 100, 100}).Add<Presses>();
    NewSurface("right", {100, 0, 100, 100}).Add<Presses>();
    Down({50, 50});
    Up({150, 50});
    EXPECT_EQ(Heard(), (Words{"left down", "left up"}));
    Down({50, 50});
    // A cancelled touch sends an up, so that the object does not stay pressed, but no click, even
    // over the pressed object.
    Touch(Phase::Cancel, {50, 50});
    EXPECT_EQ(Heard(), (Words{"left down", "left up"}));
}

// The search for a handler runs upwards from the touched object, separately for every kind of
// event. One touch can therefore reach several objects.
TEST_F(PointersTest, EveryKindFindsItsNearestHandler) {
    auto& outer = NewSurface("outer", {0, 0, 200, 200});
    outer.Add<Presses>();
    auto& inner = NewSurface(outer, "inner", {0, 0, 100, 100});
    struct OnlyUp : Ear, IPointerUp {
        void PointerUp(Pointer& p) override { Hear("up", p); }
    };
    inner.Add<OnlyUp>();
    // A disabled component is passed over. Since no other object here handles drags, no potential
    // drag is heard.
    inner.Add<Drags>().SetEnabled(false);
    Tap({50, 50});
    // The inner object takes the up, but this does not stop the click of the outer one, which took
    // the down.
    EXPECT_EQ(Heard(), (Words{"outer down", "inner up", "outer click"}));
}

// A trigger must not swallow kinds of events for which it has no function, or a list could not be
// dragged by the objects in it.
TEST_F(PointersTest, ATriggerHandlesOnlyTheKindsThatItWasGiven) {
    auto& list = NewSurface("list", {0, 0, 500, 500});
    list.Add<Drags>();
    auto& blocker = *NewSurface(list, "blocker", {0, 0, 100, 100}).Find<Surface>();
    AddEvent<IPointerClick>(blocker, [](Pointer&) { heard.push_back("first"); });
    // A second function for the same kind is added to the first one. Both run, in the order in
    // which they were added.
    AddEvent<IPointerClick>(blocker, [](Pointer&) { heard.push_back("second"); });
    Tap({50, 50});
    EXPECT_EQ(Heard(), (Words{"list potential", "first", "second"}));
    Down({50, 50});
    Move({80, 50});
    Up({80, 50});
    // The finger is lifted over the blocker, yet there is no click, because the drag of the list
    // ended the press.
    EXPECT_EQ(Heard(), (Words{"list potential", "list begin", "list drag", "list end"}));
}

// A handler can redirect a running drag by changing the pointer. The new object then gets the
// remaining events.
TEST_F(PointersTest, ARunningDragIsHandedToAnotherObject) {
    auto& palette = NewSurface("palette", {0, 0, 500, 100});
    auto& cell = palette.Add<Drags>();
    palette.Add<Presses>();
    Object* block = nullptr;
    cell.then = [&](const std::string& what, Pointer& pointer) {
        // The palette is 100 units high, so the handover waits until the finger is above it. The
        // check of block makes it happen once.
        if (what != "drag" || pointer.position.y < 100 || block)
            return;
        block = &NewSurface("block", {0, 0, 10, 10});
        block->Add<Drags>();
        // Both fields must change. With the palette still as the pressed object, its Presses
        // component would hear an up at the end.
        pointer.pressed = pointer.dragTarget = block;
        // The drag has already begun, so the new object would hear no begin unless it is sent
        // here.
        Send(block, &IBeginDrag::BeginDrag, pointer);
    };
    Down({50, 50});
    Move({50, 80});
    Heard();
    Move({50, 120});
    // The block gets no drag event for the move in which it took over. Its first one comes with
    // the next move.
    EXPECT_EQ(Heard(), (Words{"palette drag", "block begin"}));
    Move({50, 130});
    Up({50, 130});
    // Nothing here handles an up for the block, and the palette is no longer the pressed object,
    // so just the end is heard.
    EXPECT_EQ(Heard(), (Words{"block drag", "block end"}));
}

TEST_F(PointersTest, ATouchHandedOverBeforeItMovesBeginsItsDragThere) {
    // The copy lies far from the finger, so it can get the drag through the handover alone and not
    // by being touched.
    auto& copy = NewSurface("copy", {300, 0, 100, 100});
    copy.Add<Drags>();
    auto& original = NewSurface("original", {0, 0, 100, 100});
    original.Add<Drags>().then = [&](const std::string& what, Pointer& pointer) {
        // The target is changed before the drag has begun, so the begin goes to the copy by itself
        // and need not be sent by hand.
        if (what == "potential")
            pointer.dragTarget = copy;
    };
    Down({50, 50});
    Move({80, 50});
    Up({80, 50});
    EXPECT_EQ(Heard(), (Words{"original potential", "copy begin", "copy drag", "copy end"}));
}

// A handler refuses a drag by clearing the target in its begin. The next move must not ask again,
// and the release must not count as a click.
TEST_F(PointersTest, ARefusedDragStaysRefusedAndIsNoClick) {
    auto& block = NewSurface("block", {0, 0, 500, 500});
    block.Add<Presses>();
    block.Add<Drags>().then = [](const std::string& what, Pointer& pointer) {
        if (what == "begin")
            pointer.dragTarget.Reset();
    };
    Down({50, 50});
    Move({80, 50});
    Move({90, 50});
    Up({90, 50});
    EXPECT_EQ(Heard(), (Words{"block down", "block potential", "block begin", "block up"}));
}

TEST_F(PointersTest, EnterAndExitFollowADragAndWhatComesAndGoes) {
    NewSurface("block", {0, 0, 100, 100}).Add<Drags>();
    auto& area = NewSurface("area", {200, 0, 100, 100});
    area.Add<Hovers>();
    // The icon reaches from 200 to 400, beyond its parent, which ends at 300. At 350 the finger is
    // over the icon alone, and this counts as being over the area too.
    auto& icon = NewSurface(area, "icon", {0, 0, 200, 100});
    Down({50, 50});
    Move({350, 50});
    EXPECT_EQ(Heard(), (Words{"block potential", "area enter", "block begin", "block drag"}));
    icon.SetActive(false);
    // The finger does not move here. A frame is enough to notice that the object under it has gone
    // or come back.
    Frame();
    EXPECT_EQ(Heard(), Words{"area exit"});
    icon.SetActive(true);
    Frame();
    EXPECT_EQ(Heard(), Words{"area enter"});
    icon.Destroy();
    Frame();
    EXPECT_EQ(Heard(), Words{"area exit"});
}

// A finger that has been lifted is nowhere, unlike a mouse, so the exit follows at once.
TEST_F(PointersTest, AFingerLeavesWhenItIsLifted) {
    NewSurface("area", {0, 0, 100, 100}).Add<Hovers>();
    Tap({50, 50});
    EXPECT_EQ(Heard(), (Words{"area enter", "area exit"}));
}

// Each round lets another event destroy the list and throw. The pointers must report the error and
// carry on with the rest of the touch.
TEST_F(PointersTest, AHandlerMayDestroyItsObjectOrFail) {
    for (std::string last : {"down", "potential", "begin", "drag", "up", "end"}) {
        SCOPED_TRACE(last);
        auto& list = NewSurface("list", {0, 0, 500, 500});
        auto die = [&](const std::string& what, Pointer&) {
            if (what != last)
                return;
            list.Destroy();
            throw std::runtime_error("lost " + what);
        };
        list.Add<Presses>().then = die;
        list.Add<Drags>().then = die;
        Down({50, 50});
        Move({80, 50});
        Up({80, 50});
        // After the destruction nothing more may be heard, so the failing event is the last one in
        // the list.
        EXPECT_EQ(Heard().back(), "list " + last);
        // Taking the errors out leaves none for the next round.
        EXPECT_EQ(std::exchange(errors, {}), Words{"std::runtime_error: lost " + last});
    }
}

TEST_F(PointersTest, APointerReleasedWhileOffEndsWithoutClickOnceItIsOnAgain) {
    auto& block = NewSurface("block", {0, 0, 500, 500});
    block.Add<Presses>();
    block.Add<Drags>();
    Down({50, 50});
    Move({80, 50});
    Heard();
    pointers.SetOn(false);
    Move({90, 50});
    Up({90, 50});
    // A touch that begins while the pointers are off is never reported, not even when it is lifted
    // after they are on again.
    Down({90, 50}, 1);
    EXPECT_EQ(Heard(), Words{});
    pointers.SetOn(true);
    Frame();
    // The block gets its up and its end late, so it is not left pressed or dragged. There is no
    // click, although the release was over it.
    EXPECT_EQ(Heard(), (Words{"block up", "block end"}));
    Up({90, 50}, 1);
    EXPECT_EQ(Heard(), Words{});

    // If the finger is lifted while the pointers are off, and touches again in the same frame, the old touch must end
    // before the new one begins.
    Down({50, 50});
    Heard();
    pointers.SetOn(false);
    // The event goes straight to the device, so that no frame passes between the release and the
    // new touch.
    DeviceInput::Current().Touch(0, Phase::Up, {50, 50});
    pointers.SetOn(true);
    Down({50, 50});
    // No end is heard here, because this touch had not moved far enough to begin a drag.
    EXPECT_EQ(Heard(), (Words{"block up", "block down", "block potential"}));
}

// The mouse still moves while the pointers are off. Its hovering stays frozen until then and
// catches up in the next frame.
TEST_F(PointersTest, TheMouseHoversWhereItWentWhileOff) {
    NewSurface("left", {0, 0, 100, 100}).Add<Hovers>();
    NewSurface("right", {100, 0, 100, 100}).Add<Hovers>();
    auto& mouse = DeviceInput::Current().Mouse;
    mouse(Pointer::LeftButton, Phase::Move, {50, 50});
    Frame();
    pointers.SetOn(false);
    mouse(Pointer::LeftButton, Phase::Move, {150, 50});
    Frame();
    EXPECT_EQ(Heard(), Words{"left enter"});
    pointers.SetOn(true);
    Frame();
    EXPECT_EQ(Heard(), (Words{"left exit", "right enter"}));
}

TEST_F(PointersTest, WithoutMultiTouchOnlyTheFirstFingerCounts) {
    NewSurface("left", {0, 0, 100, 100}).Add<Presses>();
    NewSurface("right", {100, 0, 100, 100}).Add<Presses>();
    Down({50, 50}, 0);
    Down({150, 50}, 1);
    EXPECT_EQ(Heard(), (Words{"left down", "right down"}));
    EXPECT_EQ(pointers.Fingers().size(), 2u);
    Up({50, 50}, 0);
    Up({150, 50}, 1);
    Heard();
    pointers.SetMultiTouch(false);
    Down({50, 50}, 0);
    Down({150, 50}, 1);
    Up({50, 50}, 0);
    Up({150, 50}, 1);
    // The second finger stays ignored to its end. It does not take over when the first one is
    // lifted.
    EXPECT_EQ(Heard(), (Words{"left down", "left up", "left click"}));
    auto& device = DeviceInput::Current();
    Down({50, 50}, 0);
    device.Mouse(Pointer::LeftButton, Phase::Down, {150, 50});
    device.Mouse(Pointer::LeftButton, Phase::Up, {150, 50});
    Frame();
    Up({50, 50}, 0);
    EXPECT_EQ(Heard(), (Words{"left down", "left up", "left click"})) << "the mouse counts like a finger";
}

// There are two ways to limit the touch to one finger: holders, which can overlap, and the setting
// itself. Multi-touch returns when no holder is left and the setting allows it.
TEST_F(PointersTest, WhoeverWantsOneFingerEndsThatInAnyOrder) {
    auto first = pointers.HoldOneFinger(), second = pointers.HoldOneFinger();
    first.reset();
    EXPECT_FALSE(pointers.IsMultiTouch());
    pointers.SetMultiTouch(false);
    second.reset();
    // The last holder is gone, but the setting was switched off in the meantime and must not be
    // undone by that.
    EXPECT_FALSE(pointers.IsMultiTouch());
    pointers.SetMultiTouch(true);
    EXPECT_TRUE(pointers.IsMultiTouch());
}

TEST_F(PointersTest, TheMouseHoversScrollsAndLosesItsButtonsWithTheFocus) {
    auto& device = DeviceInput::Current();
    auto& list = NewSurface("list", {0, 0, 100, 100});
    list.Add<Hovers>();
    list.Add<Presses>();
    Vector2 notches;
    list.Add<Scrolls>().then = [&](const std::string&, Pointer& pointer) { notches = pointer.scrollDelta; };
    device.Mouse(Pointer::LeftButton, Phase::Move, {50, 50});
    device.Wheel({50, 50}, {0, -2});
    device.Mouse(Pointer::LeftButton, Phase::Down, {50, 50});
    // The three events arrive in one frame and are handled in the order in which they came.
    Frame();
    EXPECT_EQ(Heard(), (Words{"list enter", "list scroll", "list down"}));
    EXPECT_EQ(notches, (Vector2{0, -2}));
    device.FocusLost();
    Frame();
    // Losing the focus releases the button without a click, as the user did not let go over the
    // list on purpose.
    EXPECT_EQ(Heard(), (Words{"list exit", "list up"}));
    device.Mouse(Pointer::LeftButton, Phase::Move, {60, 50});
    Frame();
    EXPECT_EQ(Heard(), Words{"list enter"});
}

// A handler may keep the shared pointer of a press. Later movement of the mouse must not change
// that record.
TEST_F(PointersTest, TheRecordOfAPressCanBeKept) {
    auto& device = DeviceInput::Current();
    std::shared_ptr<Pointer> kept;
    NewSurface("block", {0, 0, 100, 100}).Add<Presses>().then = [&](const std::string&, Pointer& pointer) {
        // The down, the up and the click of one press must all bring the same object.
        EXPECT_TRUE(!kept || kept.get() == &pointer);
        kept = pointer.shared_from_this();
    };
    device.Mouse(Pointer::LeftButton, Phase::Down, {50, 50});
    device.Mouse(Pointer::LeftButton, Phase::Up, {50, 50});
    device.Mouse(Pointer::LeftButton, Phase::Move, {90, 90});
    Frame();
    // The move to 90, 90 came after the release, so the record still holds the place of the press.
    EXPECT_EQ(kept->position, (Vector2{50, 50}));
}

TEST_F(PointersTest, QuickPressesOfOneObjectAreCounted) {
    std::vector<int> counts;
    auto count = [&](const std::string& what, Pointer& pointer) {
        if (what == "click")
            counts.push_back(pointer.clickCount);
    };
    NewSurface("left", {0, 0, 100, 100}).Add<Presses>().then = count;
    NewSurface("right", {100, 0, 100, 100}).Add<Presses>().then = count;
    Tap({50, 50});
    Tap({50, 50});
    Frame(1);
    Tap({50, 50});
    Tap({150, 50});
    // The second tap counts as 2. The third comes a second later and the fourth hits another
    // object, so both start again at 1.
    EXPECT_EQ(counts, (std::vector{1, 2, 1, 1}));
}

TEST_F(PointersTest, AllObjectsUnderAPointAreFoundFromTheTopDown) {
    auto& bottom = NewSurface("bottom", {0, 0, 100, 100});
    auto& clip = NewSurface("clip", {0, 0, 40, 100});
    clip.Add<ClipRectangle>();
    auto& clipped = NewSurface(clip, "clipped", {0, 0, 100, 100});
    auto& silent = NewSurface("silent", {0, 0, 100, 100});
    // This surface lies above the earlier ones but takes no pointer, so it must be missing from
    // the results.
    silent.Find<Surface>()->SetReceivesPointer(false);
    auto& raised = canvas.GetObject().AddChild("raised");
    // As the first sibling it would lie at the bottom. The sorting order of its own canvas lifts
    // it above the others.
    raised.SetAsFirstSibling();
    raised.Add<Canvas>().SetSortingOrder(5);
    raised.Rect().Stretch();
    auto& top = NewSurface(raised, "top", {0, 0, 30, 100});

    EXPECT_EQ(Pointers::HitTest({10, 50}), (std::vector<Object*>{&top, &clipped, &clip, &bottom}));
    // At 35 the top surface, 30 wide, is already passed, but the clip, 40 wide, is not. At 70 the
    // clip also hides its child, although that is 100 wide.
    EXPECT_EQ(Pointers::HitTest({35, 50}), (std::vector<Object*>{&clipped, &clip, &bottom}));
    EXPECT_EQ(Pointers::HitTest({70, 50}), (std::vector<Object*>{&bottom}));
    EXPECT_EQ(Pointers::HitTest({170, 50}), std::vector<Object*>{});
}

TEST_F(PointersTest, WhatACameraShowsLiesBelowAllThatIsFixedToTheScreen) {
    auto& button = NewSurface("button", {0, 0, 100, 100});
    auto& camera = NewObject("Camera").Add<Camera>();
    camera.SetOrthographicSize(500);
    auto& world = NewObject("World");
    // The order of 5 would win among canvases on the screen, but it does not lift this one above
    // the button.
    world.Add<Canvas>(&camera).SetSortingOrder(5);
    // So large that it lies under the tested point.
    auto& block = NewSurface(world, "block", {-5000, -5000, 10000, 10000});
    Frame();
    EXPECT_EQ(Pointers::HitTest({10, 10}), (std::vector<Object*>{&button, &block}));
}

} // namespace
