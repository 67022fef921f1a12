/*
 * Checks how fingers, the mouse wheel and other parts of the program move and zoom the canvas.
 * Most tests send touches in pixels, run frames, and then ask which place of the canvas lies under
 * a pixel, or which interaction is current. The camera starts at zoom 4, where the 800 pixels of
 * the screen's height show 8 units, so 100 pixels are one unit. A larger zoom value shows more of
 * the canvas. `Report` only hands over a touch, while `TouchScreen` also runs a frame, so the
 * choice between them decides which touches arrive together.
 */
#include "CanvasTest.h"

#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/canvas/camera/ProgrammingCamera.h"

using namespace Programming;
using Engine::DeviceInput;

namespace {

class CameraTest : public CanvasTest {
protected:
    // Returns the place of the canvas under a pixel as text in hundredths of a unit, so that small
    // rounding errors of the camera do not fail a comparison.
    std::string Seen(Vector2 pixels) const { return At(camera->ScreenToWorldPoint(pixels)); }
    // The wheel turns at the centre of the screen, so zooming alone leaves the position of the
    // camera as it is.
    void Wheel(float notches) {
        DeviceInput::Current().Wheel({640, 400}, {0, notches});
        Frame();
    }
    // False if there is no interaction at all, because the cast of a null pointer gives null.
    template <class Kind>
    static bool Is() {
        return dynamic_cast<Kind*>(InteractionLifespan::CurrentInteraction());
    }
};

TEST_F(CameraTest, FollowsTheFingerAndSpringsBackFromBeyondItsLimits) {
    TouchScreen(Phase::Down, {640, 400});
    TouchScreen(Phase::Move, {620, 400});
    // Taken after the first move, when the finger is already dragging. From here on, the same
    // place must stay under it.
    auto held = Seen({620, 400});
    for (float x : {500.0f, 300.0f, 100.0f}) {
        TouchScreen(Phase::Move, {x, 300});
        EXPECT_EQ(Seen({x, 300}), held);
    }
    EXPECT_TRUE(Is<PanningInteraction>());
    TouchScreen(Phase::Up, {100, 300});
    EXPECT_FALSE(camera->IsAnimating());

    // Leaves the finger down, so that a caller can look at the camera before the release.
    auto pull = [&] {
        TouchScreen(Phase::Down, {1200, 400});
        for (float x = 1180; x > 0; x -= 40)
            TouchScreen(Phase::Move, {x, 400});
    };
    // One pull may not reach the limit, so this repeats until a release starts the way back. The
    // bound of 20 keeps a camera without limits from looping forever.
    for (int i = 0; i < 20 && !camera->IsAnimating(); ++i) {
        pull();
        TouchScreen(Phase::Up, {0, 400});
    }
    EXPECT_TRUE(camera->IsAnimating());
    float beyond = camera->CurrentPosition().x;
    Frames(36);
    EXPECT_FALSE(camera->IsAnimating());
    float limit = camera->CurrentPosition().x;
    EXPECT_LT(limit, beyond);
    // Beyond the limit, the canvas follows the finger less and less.
    pull();
    float once = camera->CurrentPosition().x;
    TouchScreen(Phase::Up, {0, 400});
    EXPECT_GT(once, limit + 1);
    // The finger travels from 1200 to 20, which is 11.8 units, but the camera may gain only
    // between 1 and 5.12 units beyond the limit.
    EXPECT_LT(once, limit + 12.8f * 0.4f);
}

TEST_F(CameraTest, ZoomsAroundWhatLiesBetweenTwoFingers) {
    TouchScreen(Phase::Down, {300, 300});
    TouchScreen(Phase::Down, {500, 500}, 1);
    EXPECT_TRUE(Is<ZoomInteraction>());
    auto between = Seen({400, 400});
    for (float i = 1; i <= 10; ++i) {
        // The first finger is only reported, so the camera sees both moves in the same frame. The
        // distance between the fingers stays the same, and so must the zoom.
        Report(Phase::Move, {300 - 5 * i, 300 - 5 * i});
        TouchScreen(Phase::Move, {500 - 5 * i, 500 - 5 * i}, 1);
        EXPECT_EQ(Seen({400 - 5 * i, 400 - 5 * i}), between);
    }
    EXPECT_EQ(camera->CurrentZoom(), 4);
    // Now the fingers approach each other around the fixed point (350, 350). Their distance
    // halves, from 200 to 100 pixels along each axis, and the zoom value must grow.
    for (float i = 1; i <= 10; ++i) {
        Report(Phase::Move, {250 + 5 * i, 250 + 5 * i});
        TouchScreen(Phase::Move, {450 - 5 * i, 450 - 5 * i}, 1);
        EXPECT_EQ(Seen({350, 350}), between);
    }
    EXPECT_GT(camera->CurrentZoom(), 4.5f);
}

// On a phone, fingers cover a larger part of the screen than on a tablet. The canvas must still zoom just as far.
TEST_F(CameraTest, KeepsBlocksUnderTheFingersThatZoomOnAPhone) {
    Engine::Screen::Current().size = {1200, 540};
    Engine::Screen::Current().Changed();
    TouchScreen(Phase::Down, {500, 300});
    TouchScreen(Phase::Down, {700, 300}, 1);
    auto left = Seen({500, 300}), right = Seen({700, 300});
    for (float i = 1; i <= 10; ++i) {
        Report(Phase::Move, {500 + 4 * i, 300});
        TouchScreen(Phase::Move, {700 - 4 * i, 300}, 1);
    }
    // The fingers were 200 pixels apart and are now 120 apart. Each must still cover the place
    // where it came down.
    EXPECT_EQ(Seen({540, 300}), left);
    EXPECT_EQ(Seen({660, 300}), right);
}

// On a slow device, both fingers can come down and move within one frame.
TEST_F(CameraTest, ZoomsAndMovesNoBlocksWhenTwoFingersSpreadQuickly) {
    Load("Start WaitForTime(1) End");
    auto block = camera->WorldToScreenPoint(HandleOf("WaitForTime"));
    Report(Phase::Down, block);
    // Both fingers come down on or near the block, 60 pixels apart. They end 160 apart, so the
    // zoom value must fall below 4.
    Report(Phase::Down, block + Vector2{60, 0}, 1);
    Report(Phase::Move, block - Vector2{50, 0});
    TouchScreen(Phase::Move, block + Vector2{110, 0}, 1);
    EXPECT_TRUE(Is<ZoomInteraction>());
    EXPECT_LT(camera->CurrentZoom(), 4);
    Report(Phase::Up, block - Vector2{50, 0});
    TouchScreen(Phase::Up, block + Vector2{110, 0}, 1);
    // Neither finger may have pulled the block out of its row.
    EXPECT_EQ(Program(), "Start WaitForTime(1) End");
}

// While the user drags the canvas, fingers may touch the screen or leave it. This alone must not move the canvas, and
// the last finger must still be able to drag it.
TEST_F(CameraTest, IsHandedFromFingerToFinger) {
    Load("Start WaitForTime(1) End");
    auto block = camera->WorldToScreenPoint(HandleOf("WaitForTime"));
    TouchScreen(Phase::Down, {900, 200});
    TouchScreen(Phase::Move, {880, 200});
    EXPECT_TRUE(Is<PanningInteraction>());
    auto position = camera->CurrentPosition();
    // Changes one finger and checks that neither position nor zoom has followed. Places are
    // compared as text, the zoom exactly.
    auto change = [&](Phase phase, Vector2 pixels, int finger) {
        TouchScreen(phase, pixels, finger);
        EXPECT_EQ(At(camera->CurrentPosition()), At(position));
        EXPECT_EQ(camera->CurrentZoom(), 4);
    };
    // This finger lands on a block, but the canvas is already being dragged, so it must join the
    // zoom and not take the block.
    change(Phase::Down, block, 1);
    EXPECT_TRUE(Is<ZoomInteraction>());
    change(Phase::Down, {900, 700}, 2);
    // The finger that began the drag leaves first. Two others remain, so the zoom goes on with
    // them.
    change(Phase::Up, {880, 200}, 0);
    EXPECT_TRUE(Is<ZoomInteraction>());
    change(Phase::Up, {900, 700}, 2);
    EXPECT_TRUE(Is<PanningInteraction>());
    TouchScreen(Phase::Move, block + Vector2{30, 0}, 1);
    // At 100 pixels per unit, 30 pixels to the right move the camera 0.3 units to the left.
    EXPECT_EQ(At(camera->CurrentPosition()), At(position - Vector2{0.3f, 0}));
    TouchScreen(Phase::Up, block + Vector2{30, 0}, 1);
    EXPECT_EQ(InteractionLifespan::CurrentInteraction(), nullptr);
    EXPECT_EQ(Program(), "Start WaitForTime(1) End");
}

TEST_F(CameraTest, LeavesAFingerThatHoldsABlockAlone) {
    Load("Start WaitForTime(1) End");
    auto from = HandleOf("WaitForTime");
    Down(from);
    // Two units down are enough to pull the block, and the `End` behind it, away from `Start`.
    Move(from + Vector2{0, -2});
    auto position = camera->CurrentPosition();
    TouchScreen(Phase::Down, {900, 200}, 1);
    TouchScreen(Phase::Move, {700, 300}, 1);
    // The wheel must be ignored as well while a block is held, so no animation may begin.
    Wheel(1);
    EXPECT_TRUE(Is<BlockDragInteraction>());
    EXPECT_EQ(camera->CurrentPosition(), position);
    EXPECT_FALSE(camera->IsAnimating());
    TouchScreen(Phase::Up, {700, 300}, 1);
    Up(from + Vector2{0, -2});
    EXPECT_EQ(Program(), "Start; WaitForTime(1) End");
}

// One child holds a slider in a picker, and another child drags the canvas, which closes the picker.
TEST_F(CameraTest, DoesNotZoomWithAFingerWhosePanelHasClosed) {
    auto& panel = NewObject("Panel");
    panel.Add<Engine::Canvas>();
    panel.AddChild("Slider").Add<Surface>();
    panel.Child(0).Rect().SetSize({200, 200});
    panel.Child(0).Rect().SetWorldPosition({Vector2{300, 300}});
    Frame();
    TouchScreen(Phase::Down, {300, 300});
    // The first finger is still down when its panel disappears. It must not count as a finger on
    // the canvas, or the next one would start a zoom.
    panel.Destroy();
    float zoom = camera->CurrentZoom();
    TouchScreen(Phase::Down, {900, 300}, 1);
    for (float x : {880.0f, 840.0f, 800.0f})
        TouchScreen(Phase::Move, {x, 300}, 1);
    EXPECT_EQ(camera->CurrentZoom(), zoom);
    EXPECT_TRUE(dynamic_cast<PanningInteraction*>(InteractionLifespan::CurrentInteraction()));
    TouchScreen(Phase::Up, {800, 300}, 1);
    TouchScreen(Phase::Up, {300, 300});
}

TEST_F(CameraTest, CountsNotchesOfTheWheelThatComeWhileItStillMoves) {
    Wheel(1);
    Wheel(1);
    Wheel(0.5f);
    Frames(40);
    // Each notch adds 1 to the target and not to the zoom reached so far: 4 + 1 + 1 + 0.5 = 6.5.
    EXPECT_EQ(camera->CurrentZoom(), 6.5f);
    // Far more than needed, so the zoom has to stop at its minimum.
    Wheel(-20);
    Frames(40);
    EXPECT_EQ(camera->CurrentZoom(), camera->MinZoom());
    camera->LockZoom = true;
    Wheel(1);
    EXPECT_FALSE(camera->IsAnimating());
}

TEST_F(CameraTest, FollowsTheMouseWhileTheWheelZooms) {
    TouchScreen(Phase::Down, {640, 400});
    TouchScreen(Phase::Move, {620, 400});
    Wheel(1);
    for (float x : {580.0f, 540.0f, 500.0f}) {
        auto position = camera->CurrentPosition();
        TouchScreen(Phase::Move, {x, 400});
        // A step of 40 pixels is 0.4 units at zoom 4 and more at a larger zoom value. The bound of
        // 0.3 leaves room for rounding, but fails if the wheel's animation holds the canvas back.
        EXPECT_GT(camera->CurrentPosition().x, position.x + 0.3f);
    }
    auto position = camera->CurrentPosition();
    Frames(40);
    // The rest of the zoom must not pull the camera back to where it was when the wheel turned.
    EXPECT_EQ(At(camera->CurrentPosition()), At(position));
    EXPECT_EQ(camera->CurrentZoom(), 5);
}

TEST_F(CameraTest, ShowsAllBlocksBesideThePanels) {
    Load("Start WaitForTime(1) WaitForTime(2) WaitForTime(3) WaitForTime(4) WaitForTime(5) WaitForTime(6) End; Start");
    ProgrammingCamera facade(*camera);
    facade.SetEdgeOffsetPercentages(0.25f, 0, 0, 0.2f);
    facade.CanvasZoomToFit();
    Frames(40);
    auto bounds = camera->ContentWorldBounds();
    auto low = camera->WorldToScreenPoint(bounds.Min()), high = camera->WorldToScreenPoint(bounds.Max());
    // The left quarter of the screen is covered, so the blocks begin at 0.25 * 1280 = 320 pixels
    // and end at 1280. Dividing by 100 makes `At` compare whole pixels, and `low.y` is compared
    // with itself because only x matters here.
    EXPECT_EQ(At(low / 100), At({3.2f, low.y / 100}));
    EXPECT_EQ(At(high / 100), At({12.8f, high.y / 100}));
    // The lower fifth, 160 pixels, is covered too. The room below and above the blocks must be
    // equal in what remains.
    EXPECT_NEAR(low.y - 160, 800 - high.y, 1);
    camera->SetMaxZoom(2); // with this limit, the screen cannot show all blocks at once
    facade.CanvasZoomToFit();
    Frames(40);
    EXPECT_NEAR(camera->WorldToScreenPoint(bounds.Min()).x, 320, 1) << "the beginning of the program must be visible";
}

TEST_F(CameraTest, SeesABlockByItsFaceAndNotByTheRoomInItsLanes) {
    Load("SwitchCase(2 | 1)[WaitForTime(1) WaitForTime(1) WaitForTime(1) |]");
    auto& view = *ProgrammingCanvasPropertyManager::Instance->MainCanvasView;
    Vector2 corner = PlaceOf(Find("SwitchCase"));
    // Distances from the block's corner down to the lower edge of the tested area. The first lane
    // holds three blocks and the second none, so only the second has bare room at 5.2 units to the
    // right.
    constexpr float emptyLane = -3.2f, fullLane = -1.5f;
    EXPECT_TRUE(view.ShowsBlocksIn({corner.x, corner.y + fullLane, 1.4f, 1.4f}));
    EXPECT_TRUE(view.ShowsBlocksIn({corner.x + 5.2f, corner.y + fullLane, 1.4f, 1.4f}));
    EXPECT_FALSE(view.ShowsBlocksIn({corner.x + 5.2f, corner.y + emptyLane, 1.4f, 1.4f}));
}

// A new minimum zoom must not move the blocks. A window of another size, but of the same shape, must not change how far
// the canvas extends.
TEST_F(CameraTest, KeepsItsLimitsAroundTheBlocks) {
    Load("Start End");
    auto reach = [&] {
        auto mat = world.FindAll<BackgroundHandler>().front()->GetObject().FindChild("Mat");
        auto area = mat->Rect().WorldArea();
        return At(area.Min()) + " to " + At(area.Max());
    };
    camera->EnsureWorldBoundsUpdated();
    auto before = reach();
    // Half of 1280 × 800 in both directions, so the shape is the same.
    Engine::Screen::Current().size = {640, 400};
    Engine::Screen::Current().Changed();
    EXPECT_EQ(reach(), before);
    auto place = PlaceOf(Find("Start"));
    camera->SetMinZoom(1.5f);
    EXPECT_EQ(PlaceOf(Find("Start")), place);
    auto content = camera->ContentWorldBounds();
    auto mat = world.FindAll<BackgroundHandler>().front()->GetObject().FindChild("Mat")->Rect().WorldArea();
    // At the minimum zoom of 1.5, the screen is 3 units high and 3 * 1.6 = 4.8 wide. The mat must
    // reach at least 1.75 such widths beyond the blocks on either side.
    EXPECT_LE(mat.x, content.x - 1.75f * 4.8f);
    EXPECT_GE(mat.Max().x, content.Max().x + 1.75f * 4.8f);
}

TEST_F(CameraTest, MovesOnUnderABlockThatIsHeldNearTheEdge) {
    Load("Start WaitForTime(1) End");
    auto from = HandleOf("End");
    Down(from);
    Move(from + Vector2{0.3f, 0});
    Frames(5);
    EXPECT_EQ(At(camera->CurrentPosition()), "0 0"); // the canvas only scrolls at the edges of the screen
    // Both places are near an edge, 96 and 60 pixels away, but not yet near enough to scroll.
    for (Vector2 border : {Vector2{1184, 400}, {600, 740}}) {
        TouchScreen(Phase::Move, border);
        Frame();
        EXPECT_EQ(At(camera->CurrentPosition()), "0 0");
    }
    TouchScreen(Phase::Move, {1250, 400});
    // The distance between block and finger. The block must keep it while the canvas scrolls
    // below, even though the finger rests.
    auto hold = PlaceOf(Find("End")) - camera->ScreenToWorldPoint({1250, 400});
    for (int i = 0; i < 20; ++i) {
        float x = camera->CurrentPosition().x;
        Frame();
        EXPECT_GT(camera->CurrentPosition().x, x);
        EXPECT_EQ(At(PlaceOf(Find("End")) - camera->ScreenToWorldPoint({1250, 400})), At(hold));
    }
    TouchScreen(Phase::Move, {1500, 400}); // outside the window, which only a mouse can reach
    float x = camera->CurrentPosition().x;
    Frame();
    EXPECT_GT(camera->CurrentPosition().x, x);
    // A finger beyond the window counts as one on its edge, so the distance is measured from 1280
    // and not from 1500.
    EXPECT_EQ(At(PlaceOf(Find("End")) - camera->ScreenToWorldPoint({1280, 400})), At(hold));
    TouchScreen(Phase::Up, {1250, 400});
    auto position = camera->CurrentPosition();
    Frames(5);
    EXPECT_EQ(camera->CurrentPosition(), position);
}

// The first block of a long program lies near the left edge when all blocks are shown. Blocks lie near the upper edge
// when the user has made room below them.
TEST_F(CameraTest, StaysInItsPlaceWhenABlockIsTakenNearTheEdge) {
    Load("Start; WaitForTime(1)");
    for (auto [hand, edge] : {std::pair{Vector2{70, 400}, Vector2{5, 400}}, {{640, 760}, {640, 795}}}) {
        // Moves the camera by the way from the hand to the block, which brings the block's handle
        // under the hand.
        camera->SetCurrentPosition(camera->CurrentPosition() + HandleOf("WaitForTime") -
                                   camera->ScreenToWorldPoint(hand));
        auto position = camera->CurrentPosition();
        TouchScreen(Phase::Down, hand);
        // Starts the drag within the zone near the edge. This small move must not scroll the
        // canvas.
        TouchScreen(Phase::Move, hand + Vector2{12, -12});
        Frames(5);
        EXPECT_EQ(camera->CurrentPosition(), position);
        TouchScreen(Phase::Move, edge);
        Frame();
        Vector2 way = edge - hand, moved = camera->CurrentPosition() - position;
        // A positive product means that the camera moved towards the edge, whichever edge it is.
        EXPECT_GT(moved.x * way.x + moved.y * way.y, 0)
            << "the canvas must scroll when the finger moves on to the edge";
        TouchScreen(Phase::Up, edge);
    }
}

TEST_F(CameraTest, MakesRoomForAnEditorTogetherWithItsBlock) {
    auto& editor = NewObject("Editor");
    editor.Rect().SetWorldPosition({Vector2{1200, 400}});
    ProgrammingCamera facade(*camera);
    auto below = Seen({1200, 400});
    std::string done;
    facade.MoveCameraToFitTransform(editor, {100, 50}, [&] { done += "first "; });
    Frames(3);
    // Has no way to go and so ends within one frame. It must not stop or finish the first
    // movement, which is still under way.
    facade.MoveCameraToFitTransform(editor, {0, 0}, [&] { done += "none "; });
    Frames(1);
    EXPECT_EQ(done, "none ");
    Frames(6);
    EXPECT_EQ(done, "none first ");
    // The offset of 100 and 50 moves the editor from (1200, 400) to (1100, 450). The canvas below
    // must move by the same amount.
    EXPECT_EQ(At(editor.Rect().WorldPosition().Flat() / 100), At({11, 4.5f}));
    EXPECT_EQ(Seen({1100, 450}), below);
}

TEST_F(CameraTest, HearsNoFingerWhileInteractionIsLocked) {
    Common::InteractionLocker::Instance->LockInteraction(this, 0.1f);
    TouchScreen(Phase::Down, {640, 400});
    TouchScreen(Phase::Move, {400, 400});
    EXPECT_EQ(InteractionLifespan::CurrentInteraction(), nullptr);
    // The finger leaves while the lock still holds, so the drag after the lock begins with a new
    // touch.
    TouchScreen(Phase::Up, {400, 400});
    Frames(10);
    TouchScreen(Phase::Down, {640, 400});
    TouchScreen(Phase::Move, {400, 400});
    EXPECT_TRUE(Is<PanningInteraction>());
}

} // namespace
