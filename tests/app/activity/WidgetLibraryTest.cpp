/*
 * Adds widgets from the library to the control pad and checks where they land, when they are
 * stored and which touches count around its closing. A confirmed choice reaches the pad one widget
 * after another over several frames, so the tests stop at a chosen moment to find the pad half
 * filled. Pausing, quitting or dragging at that moment has to add the rest at once.
 */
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
            // A widget must end below the button or lie to its left or right, with less than one
            // unit of overlap. For a button that starts at y 500, a widget ending at 500.5 passes,
            // while one ending at 501 has to be beside it.
            EXPECT_TRUE(area.Max().y < at.y + 1 || area.Max().x < at.x + 1 || area.x > at.Max().x - 1)
                << widget->GetObject().Name();
        }
    }
}

TEST_F(WidgetLibraryTest, AddsAllThatWasChosenWhenThePadIsLeftInTheMidstOfIt) {
    auto stored = [this] { return WidgetMapReader::Read(*activity->GetActivityDirectory()).size(); };
    OpenScreen();
    Confirm({WidgetId::Button, WidgetId::Slider, WidgetId::PlusMinus});
    // Stops at the first widget, so that the pause comes while two are still due.
    Until([this] { return Widgets().size() == 1; });
    world.NotifyPause(true);
    EXPECT_EQ(stored(), 3u);
    world.NotifyPause(false);
    Frames(30);
    Confirm({WidgetId::Button, WidgetId::Slider});
    Frames(2);
    ASSERT_EQ(Widgets().size(), 3u) << "the new widgets are only added when the library has closed";
    world.NotifyQuit();
    // The 3 stored before and the 2 still waiting for the library to close.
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
    // Checked while the finger is still down, because the places must be taken before the drop.
    EXPECT_EQ(Widgets().size(), 5u) << "otherwise the widget could be dropped on the place of another one";
    Finger(Phase::Up, place + Vector2{0, 100});
}

TEST_F(WidgetLibraryTest, TheWidgetsBelowReactAsSoonAsItHasClosed) {
    PutWidget(WidgetId::Button, {0.5f, 0.5f});
    OpenScreen();
    Press(view->editButton);
    Pad().addButton->Submit();
    Frames(30);
    root.GetObject().FindInChildren<WidgetLibraryPresentation>()->closeButton->Submit();
    Frames(18);
    Vector2 place = MiddleOf(*Widgets().at(0));
    Move(place, place);
    EXPECT_TRUE(root.GetObject().FindInChildren<WidgetEditorPresentation>());
}

// The button that adds the chosen widgets appears above the list, and can cover the widget that was just tapped.
TEST_F(WidgetLibraryTest, OnlyASecondTapInTheSamePlaceDoesNotAddAWidget) {
    OpenScreen();
    Pad().firstAddButton->Submit();
    Frames(30);
    auto& library = *root.GetObject().FindInChildren<WidgetLibraryPresentation>();
    Engine::Area button;
    // The first click selects the widget and the second deselects it, so the test goes on with
    // nothing selected.
    for (int tap = 0; tap < 2; ++tap) { // shows the button once, to find out where it appears
        library.OnWidgetPreviewClicked(0);
        Frames(30);
        if (tap == 0)
            button = library.confirmButton->Rect().WorldArea();
    }
    auto tap = [this](Vector2 place) {
        Finger(Phase::Down, place);
        Finger(Phase::Up, place);
        Frames(16);
    };
    auto hitsWidget = [](Vector2 place) {
        return Engine::Pointers::HitTest(place).at(0)->FindInParents<WidgetPreview>() != nullptr;
    };
    // Climbs from the lower edge of the button's area, while the button is hidden, to a point
    // where a preview lies.
    Vector2 covered = button.Min() + Vector2{20, 4};
    while (covered.y < button.Max().y && !hitsWidget(covered))
        ++covered.y;
    ASSERT_TRUE(hitsWidget(covered)) << "no widget lies below the button";
    tap(covered);
    tap(covered);
    Frames(60);
    EXPECT_TRUE(Widgets().empty());

    tap(covered); // deselects the widget
    Frames(60);
    tap(covered);
    // As quick as the second tap before, but 100 units aside, so this one does press the button.
    tap({covered.x + 100, covered.y});
    Frames(60);
    EXPECT_EQ(Widgets().size(), 1u);
}

} // namespace
