/*
 * Drives buttons, toggles and sliders with simulated touches and with calls from code, and checks
 * what they report and show. The fixtures place each control at a known area of the screen, so
 * touch positions can be worked out from it. Listeners collect the reports in a list or a count,
 * where a missing, doubled or wrongly ordered one shows up.
 */
#include "TouchStage.h"

#include "engine/ui/Template.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/Toggle.h"

using namespace Engine;

namespace {

class ControlsTest : public TouchStage {
protected:
    template <class Control>
    Control& New(Area area, std::string name = "control") {
        return NewSurface(std::move(name), area).template Add<Control>();
    }
};

TEST_F(ControlsTest, AButtonReactsOnlyIfItsGroupsDo) {
    auto& panel = NewSurface("panel", {0, 0, 200, 200});
    auto& group = panel.Add<Group>();
    auto& button = NewSurface(panel, "button", {0, 0, 100, 100}).Add<Button>();
    int clicks = 0;
    button.Clicked.Add([&] { ++clicks; });
    Tap({50, 50});
    EXPECT_EQ(clicks, 1);

    group.SetInteractable(false);
    Tap({50, 50});
    button.Submit();
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(button.GetState(), Selectable::State::Disabled);

    // A group on the button itself that ignores its parents cuts it off from the panel's group, so
    // it reacts again although the panel does not. The button's own switch below still counts.
    button.GetObject().Add<Group>().SetIgnoresParents(true);
    button.Submit();
    EXPECT_EQ(clicks, 2);
    button.SetInteractable(false);
    Tap({50, 50});
    EXPECT_EQ(clicks, 2);
}

TEST_F(ControlsTest, AButtonShowsAPressAtOnceAndLetsItFade) {
    auto& button = New<Button>({0, 0, 100, 100});
    auto& surface = *button.GetObject().Find<Surface>();
    surface.SetColor({1, 0, 0});
    button.SetTarget(&surface);
    button.SetLook({.pressed = {0.5f, 0.5f, 0.5f}});
    Down({50, 50});
    EXPECT_EQ(surface.Tint(), (Color{0.5f, 0, 0}));
    Move({150, 50});
    // The finger has left the button, which ends at 100. The tint starts back from 0.5 at once and
    // reaches the full color within 20 frames, while the surface's own color stays as it was.
    EXPECT_GT(surface.Tint().r, 0.5f);
    Frames(20);
    EXPECT_EQ(surface.Tint(), (Color{1, 0, 0}));
    EXPECT_EQ(surface.GetColor(), (Color{1, 0, 0}));
}

TEST_F(ControlsTest, ATogglesChangeIsReportedUnlessItIsNone) {
    auto& toggle = New<Toggle>({0, 0, 100, 100});
    std::vector<bool> changes;
    toggle.Changed.Add([&](bool on) { changes.push_back(on); });
    Tap({50, 50});
    toggle.SetOn(true);
    toggle.SetOn(false);
    toggle.SetOn(true, Notify::No);
    EXPECT_EQ(changes, (std::vector{true, false}));
    EXPECT_TRUE(toggle.IsOn());
}

TEST_F(ControlsTest, OneToggleOfAGroupIsOn) {
    auto& group = NewObject().Add<ToggleGroup>();
    std::vector<std::string> changes;
    std::vector<Toggle*> toggles;
    for (std::string name : {"a", "b"}) {
        toggles.push_back(&New<Toggle>({100.0f * static_cast<float>(toggles.size()), 0, 100, 100}, name));
        toggles.back()->Changed.Add([&changes, name](bool on) { changes.push_back(name + (on ? " on" : " off")); });
        toggles.back()->SetGroup(&group);
    }
    Tap({50, 50});
    Tap({150, 50});
    EXPECT_EQ(changes, (std::vector<std::string>{"a on", "a off", "b on"}));
    // A second tap on the toggle that is on changes nothing until the group allows none.
    Tap({150, 50});
    EXPECT_EQ(group.OnToggle(), toggles[1]);
    group.SetAllowsNone(true);
    Tap({150, 50});
    EXPECT_EQ(group.OnToggle(), nullptr);
}

class SliderTest : public ControlsTest {
protected:
    Slider& slider = NewSlider();
    std::vector<float> values;

    // Creates a slider of 200 by 20 units. Its handle is 20 units wide.
    Slider& NewSlider() {
        Node node{"slider",
                  Anchored(Place::BottomLeft, 200, 20, 100, 100),
                  Image(),
                  Slider(),
                  Node{"Fill", Image()},
                  Node{"Handle", Sized(20, 0), Image()}};
        return *canvas.GetObject().AddChild(node.Take()).Find<Slider>();
    }
    void SetUp() override {
        slider.Changed.Add([this](float value) { values.push_back(value); });
    }
    float HandleX() { return slider.Handle()->Rect().WorldPosition().x; }
};

TEST_F(SliderTest, ATouchBringsTheHandleAndADragMovesItAtOnce) {
    slider.SetRange(-100, 100);
    slider.SetWholeNumbers(true);
    EXPECT_EQ(slider.Value(), 0);
    EXPECT_FLOAT_EQ(HandleX(), 200);
    Down({250, 110});
    // The track runs from x = 100 to 300, so 250 is three quarters of the way: -100 + 0.75 * 200 =
    // 50. The touch at 900 lies past the end and gives 100.
    EXPECT_FLOAT_EQ(HandleX(), 250);
    Move({252, 110});
    Move({900, 110});
    Up({900, 110});
    EXPECT_EQ(values, (std::vector<float>{50, 52, 100}));

    // If the finger takes hold of the handle at its edge, the handle must not center itself under the finger.
    Down({293, 110});
    EXPECT_EQ(slider.Value(), 100);
    // The handle reaches from 290 to 310, so 293 holds it 7 units left of its center. That
    // distance is kept: 10 units to the left make the value 10 less, not 83.
    Move({283, 110});
    EXPECT_EQ(slider.Value(), 90);
}

TEST_F(SliderTest, ReportsWhatCodeChangesAndKeepsToItsRange) {
    slider.SetRange(0, 6);
    slider.SetValue(4);
    slider.SetValue(4);
    slider.SetValue(2, Notify::No);
    slider.SetValue(9);
    slider.SetValue(NAN);
    // The repeated 4 is no change, the 2 is silent, the 9 is cut to 6, and NAN is ignored.
    EXPECT_EQ(values, (std::vector<float>{4, 6}));
}

TEST_F(SliderTest, ItsDirectionTurnsTheTrack) {
    slider.SetValue(0.25f);
    EXPECT_FLOAT_EQ(HandleX(), 150);
    EXPECT_EQ(slider.Fill()->Rect().Width(), 50);
    slider.SetDirection(Slider::Direction::RightToLeft);
    EXPECT_FLOAT_EQ(HandleX(), 250);
    Down({110, 110});
    // Measured from the right end, (300 - 110) / 200 = 0.95. Turned downward, the track is the 20
    // units from y = 120 to 100, and the running drag gives (120 - 118) / 20 = 0.1.
    EXPECT_FLOAT_EQ(slider.Value(), 0.95f);
    slider.SetDirection(Slider::Direction::TopToBottom);
    Move({110, 118});
    EXPECT_FLOAT_EQ(slider.Value(), 0.1f);
}

} // namespace
