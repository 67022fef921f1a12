#include "ActivityScreenTest.h"

using namespace Kinetra;
using namespace Programming;

namespace {

struct WidgetLibraryTest : ControlPadTest {};

TEST_F(WidgetLibraryTest, FillsThePadAndLeavesItsButtonsFree) {
    using namespace WidgetId;
    OpenScreen();
    Confirm({// Buttons and controls.
             Button, WideButton, PlusMinus, Slider, HorizontalSlider, Toggle, MultiStateButton, SmallDial, Dial,
             Joystick, LandscapeJoystick,
             // Displays and decorations.
             Gauge, Bar, NumberDisplay, Odometer, Clock, Lamp, Sticker, Lawn, Rails});
    Frames(250);
    EXPECT_GT(Widgets().size(), 12u);
    Press(view->endEditingButton);
    for (auto& widget : Widgets()) {
        auto area = widget->Rect().WorldArea();
        for (auto& button : {view->backButton, view->restartButton, view->codeCanvasButton, view->editButton}) {
            auto at = button->Rect().WorldArea();
            EXPECT_TRUE(area.Max().y < at.y + 1 || area.Max().x < at.x + 1 || area.x > at.Max().x - 1)
                << widget->GetObject().Name();
        }
    }
}

TEST_F(WidgetLibraryTest, AddsAllThatWasChosenWhenThePadIsLeftInTheMidstOfIt) {
    auto stored = [this] { return WidgetMapReader::Read(*activity->GetActivityDirectory()).size(); };
    OpenScreen();
    Confirm({WidgetId::Button, WidgetId::Slider, WidgetId::PlusMinus});
    Until([this] { return Widgets().size() == 1; });
    world.NotifyPause(true);
    EXPECT_EQ(stored(), 3u);
    world.NotifyPause(false);
    Frames(30);
    Confirm({WidgetId::Button, WidgetId::Slider});
    Frames(2);
    ASSERT_EQ(Widgets().size(), 3u) << "the new widgets are only added when the library has closed";
    world.NotifyQuit();
    EXPECT_EQ(stored(), 5u);
}

TEST_F(WidgetLibraryTest, AddsAllThatWasChosenBeforeAWidgetIsDragged) {
    OpenScreen();
    using namespace WidgetId;
    Confirm({Button, Slider, PlusMinus, Toggle, Lamp});
    Until([this] { return pointers.IsOn(); }); // the closed library has locked them
    ASSERT_LT(Widgets().size(), 5u);
    Vector2 place = MiddleOf(*Widgets()[0]);
    Finger(Phase::Down, place);
    Finger(Phase::Move, place + Vector2{0, 100});
    EXPECT_EQ(Widgets().size(), 5u) << "otherwise the widget could be dropped on the place of another one";
    Finger(Phase::Up, place + Vector2{0, 100});
}

// The button that adds the chosen widgets appears above the list, and can cover the widget that was just tapped.
TEST_F(WidgetLibraryTest, ASecondTapOnAWidgetDoesNotAddIt) {
    OpenScreen();
    Pad().firstAddButton->Submit();
    Frames(30);
    auto& library = *root.GetObject().FindInChildren<WidgetLibraryPresentation>();
    library.OnWidgetPreviewClicked(0);
    auto tapButtonAfter = [&](int frames) {
        Frames(frames);
        Vector2 button = library.confirmButton->Rect().WorldArea().Center();
        Finger(Phase::Down, button);
        Finger(Phase::Up, button);
        Frames(60);
    };
    tapButtonAfter(16);
    EXPECT_TRUE(Widgets().empty());
    tapButtonAfter(0);
    EXPECT_EQ(Widgets().size(), 1u);
}

} // namespace
