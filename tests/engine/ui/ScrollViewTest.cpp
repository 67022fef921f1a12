/*
 * Drags, flicks and scrolls a list that is longer than its view, and checks where it comes to
 * rest. Its place is 0 at the top and grows as the list moves up, to 1600 at the bottom, which is
 * its height of 2000 less the 400 of the view. Share positions run the other way, from 1 at the
 * top to 0 at the bottom. Fingers are moved frame by frame, because speed, gliding and springing
 * back depend on the time that passes.
 */
#include "TouchStage.h"

#include "engine/ui/controls/ScrollView.h"

using namespace Engine;

namespace {

// A view of 200 by 400 units. Its list of 200 by 2000 units is aligned to the top.
class ScrollViewTest : public TouchStage {
protected:
    // The order of these three members matters: NewList uses the view and the scroll view, so both
    // must be initialized before the list.
    Object& view = NewSurface("view", {0, 0, 200, 400});
    ScrollView& scroll = view.Add<ScrollView>();
    Rectangle& list = NewList(2000).Rect();

    void SetUp() override { scroll.SetHorizontal(false); }

    Object& NewList(float height) {
        Object& object = view.AddChild("list");
        // Anchors and pivot at the upper edge make the anchored y the distance scrolled, whatever
        // the height. The width follows the view.
        object.Rect().SetAnchors({0, 1}, {1, 1});
        object.Rect().SetPivot({0.5f, 1});
        object.Rect().SetSizeDelta({0, height});
        scroll.SetContent(&object);
        return object;
    }
    float Place() const { return list.AnchoredPosition().y; }

    // Flicks upwards with about 1000 units a second.
    void Flick() {
        Down({100, 100});
        for (float y : {120.0f, 140.0f, 160.0f, 180.0f})
            Move({100, y});
        Up({100, 200});
    }
};

TEST_F(ScrollViewTest, TheContentStaysUnderTheFinger) {
    Down({100, 100});
    Move({100, 105}); // too short to begin a drag
    Move({100, 120});
    Move({130, 170});
    // The list follows the finger from 105, where it was before the drag began: 170 - 105 = 65.
    EXPECT_FLOAT_EQ(Place(), 65);
    // The finger also moved 30 units sideways, but horizontal scrolling is off.
    EXPECT_EQ(list.AnchoredPosition().x, 0);
    Frames(10); // the finger rests before it is lifted, so the list must not glide on
    Up({130, 170});
    Frames(10);
    EXPECT_FLOAT_EQ(Place(), 65);
}

TEST_F(ScrollViewTest, AFlickGlidesOnTheSameWayAtEveryFrameRate) {
    std::vector<float> places;
    for (int rate : {30, 60, 120}) {
        list.SetAnchoredPosition({0, 100});
        scroll.SetVelocity({0, 900});
        // One second passes at each rate, so the places can be compared directly.
        Frames(rate, 1.0 / rate);
        places.push_back(Place());
    }
    EXPECT_GT(places[0], 400);
    EXPECT_NEAR(places[0], places[1], 1);
    EXPECT_NEAR(places[0], places[2], 1);
}

TEST_F(ScrollViewTest, TheSpeedIsThatOfTheFinger) {
    Flick();
    EXPECT_NEAR(scroll.Velocity().y, 1000, 100);
    scroll.StopMovement();
    // The speed must also be right if the finger goes down, moves and is lifted within one frame.
    auto& touch = DeviceInput::Current().Touch;
    touch(0, Phase::Down, {100, 100});
    touch(0, Phase::Move, {100, 120});
    Up({100, 140});
    // 40 units in one frame are twice the 20 units per frame of the flick, so the speed doubles.
    EXPECT_NEAR(scroll.Velocity().y, 2000, 100);
}

TEST_F(ScrollViewTest, AMovingListIsCaughtWithoutAJumpAndTheTapPressesNothing) {
    int presses = 0;
    struct Press : Component, IPointerDown, IPointerClick {
        int* count = nullptr;
        void PointerDown(Pointer&) override { ++*count; }
        void PointerClick(Pointer&) override { ++*count; }
    };
    // The row fills the list, so a finger on the list is always over something that can be
    // pressed.
    NewSurface(*scroll.Content(), "row", {0, 0, 200, 2000}).Add<Press>().count = &presses;
    Flick();
    Frames(5);
    float caught = Place();
    // The flick itself began with a press of the row, which must not be counted.
    presses = 0;
    Down({100, 100});
    EXPECT_EQ(Place(), caught);
    Frames(5);
    EXPECT_EQ(Place(), caught);
    Up({100, 100});
    Frames(5);
    EXPECT_EQ(Place(), caught);
    EXPECT_EQ(presses, 0);
    Tap({100, 100});
    // The list is at rest now, so the tap presses again: one down and one click.
    EXPECT_EQ(presses, 2);
}

TEST_F(ScrollViewTest, AnElasticEndGivesWayAndSpringsBack) {
    Down({100, 300});
    Move({100, 280});
    Move({100, 80});
    float pulled = Place();
    EXPECT_LT(pulled, -50);
    // The finger pulls by about 200 units beyond the end, but the list follows by less.
    EXPECT_GT(pulled, -200);
    EXPECT_GT(scroll.VerticalPosition(), 1);
    Frames(10);
    // As long as the finger holds the list, it does not spring back.
    EXPECT_EQ(Place(), pulled);
    // If the user catches the list on its way back, the list must stay where it is.
    Up({100, 80});
    Frames(3);
    float caught = Place();
    EXPECT_GT(caught, pulled);
    Down({100, 80});
    EXPECT_EQ(Place(), caught);
    Move({100, 60});
    // The pull goes on from the caught place and is still damped, so 20 units of the finger move
    // the list by less than 20.
    EXPECT_NEAR(Place(), caught, 20);
    EXPECT_LT(Place(), caught);
    Up({100, 60});
    Frames(60);
    // It must arrive exactly, with no rest of movement left.
    EXPECT_EQ(Place(), 0);
    EXPECT_EQ(scroll.Velocity(), Vector2());
}

TEST_F(ScrollViewTest, AThrownListOvershootsItsEndALittle) {
    // 10 units before the end, so nearly all of the speed is left when the list reaches it.
    list.SetAnchoredPosition({0, 1590});
    scroll.SetVelocity({0, 3000});
    float furthest = 0;
    for (int i = 0; i < 100; ++i) {
        Frame();
        furthest = std::max(furthest, Place());
    }
    EXPECT_GT(furthest, 1630);
    EXPECT_LT(furthest, 1750);
    EXPECT_EQ(Place(), 1600);
}

TEST_F(ScrollViewTest, AClampedListStopsAtItsEnds) {
    scroll.SetMovement(ScrollView::Movement::Clamped);
    Down({100, 300});
    Move({100, 280});
    Move({100, 80});
    EXPECT_EQ(Place(), 0);
    Up({100, 80});
    // So fast that a single frame would carry the list far past its end.
    scroll.SetVelocity({0, 1e6});
    Frames(2);
    EXPECT_EQ(Place(), 1600);
    EXPECT_EQ(scroll.Velocity().y, 0);
}

TEST_F(ScrollViewTest, PositionsAreSharesOfWhatIsHidden) {
    std::vector<float> changes;
    scroll.Changed.Add([&](Vector2 position) { changes.push_back(position.y); });
    Frame();
    scroll.SetVerticalPosition(0.25f);
    // A quarter of the 1600 hidden units remains below, so 1200 have been scrolled.
    EXPECT_FLOAT_EQ(Place(), 1200);
    EXPECT_FLOAT_EQ(scroll.VerticalPosition(), 0.25f);
    Frames(3);
    list.SetAnchoredPosition({0, 1600});
    Frames(3);
    // The first frame reports the starting position. After that a change is reported once, however
    // it was made, and frames without one add nothing.
    EXPECT_EQ(changes, (std::vector<float>{1, 0.25f, 0}));

    // A list that is shorter than the view must stay at the top.
    list.SetSizeDelta({0, 100});
    Frames(100);
    EXPECT_EQ(Place(), 0);
    EXPECT_EQ(scroll.VerticalPosition(), 0);
    list.SetAnchoredPosition({0, -10});
    // Nothing is hidden now, so there are no shares in between: 1 if the list hangs below the top,
    // otherwise 0.
    EXPECT_EQ(scroll.VerticalPosition(), 1);
}

TEST_F(ScrollViewTest, TheWheelStopsAtTheEnds) {
    DeviceInput::Current().Wheel({100, 100}, {0, -2});
    Frame();
    // One notch moves the list by 60 units.
    EXPECT_EQ(Place(), 120);
    DeviceInput::Current().Wheel({100, 100}, {0, 5});
    Frame();
    // Five notches back would be 300 units. The wheel stops at the end even though this list is
    // elastic for a finger.
    EXPECT_EQ(Place(), 0);
}

TEST_F(ScrollViewTest, AScrollBarShowsAndSetsThePlace) {
    auto& bar = NewSurface("bar", {200, 0, 10, 400}).Add<Slider>();
    auto& handle = bar.GetObject().AddChild("handle");
    handle.Rect().SetSizeDelta({0, 0});
    bar.SetHandle(&handle);
    scroll.SetVerticalBar(&bar);
    Frame();
    // The handle takes the visible share of the bar: 400 of 2000 units, which is a fifth of 400.
    EXPECT_FLOAT_EQ(handle.Rect().Height(), 80);
    EXPECT_EQ(bar.Value(), 1);
    Down({205, 390});
    Move({205, 230});
    // The handle of 80 units can travel 320. The finger takes hold of it at 390 and moves it by
    // 160, which is half of the way.
    EXPECT_FLOAT_EQ(scroll.VerticalPosition(), 0.5f);
    EXPECT_FLOAT_EQ(Place(), 800);
}

TEST_F(ScrollViewTest, ADragIsHandedToItByCallingItsHandlers) {
    auto& cell = NewSurface("cell", {0, 0, 200, 400});
    // Covers the view and catches the touch, then forwards the three drag events by plain calls.
    struct Passing : Component, IBeginDrag, IDrag, IEndDrag {
        ScrollView* to = nullptr;
        void BeginDrag(Pointer& pointer) override { to->BeginDrag(pointer); }
        void Drag(Pointer& pointer) override { to->Drag(pointer); }
        void EndDrag(Pointer& pointer) override { to->EndDrag(pointer); }
    };
    cell.Add<Passing>().to = &scroll;
    Down({100, 100});
    Move({100, 120});
    Move({100, 150});
    EXPECT_EQ(Place(), 50);
    // The destroyed cell cannot forward the end of the drag to the scroll view, but the list must still glide on.
    cell.Destroy();
    Up({100, 150});
    Frames(3);
    // More than the 50 of the drag, so the list moved on without having been told of the end.
    EXPECT_GT(Place(), 51);
}

} // namespace
