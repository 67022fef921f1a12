#include "ActivityScreenTest.h"

using namespace Kinetra;
using namespace Programming;

namespace {

struct WidgetLibraryTest : ControlPadTest {};

TEST_F(WidgetLibraryTest, FillsThePadAndLeavesItsButtonsFree) {
    OpenScreen();
    Confirm({503, 504, 507, 505, 506, 508, 509, 510, 511, 512, 513, 514, 516, 517, 518, 519, 520, 521, 560, 561});
    Frames(250);
    EXPECT_GT(Widgets().size(), 12u);
    Press(view->endEditingButton);
    for (auto& widget : Widgets()) {
        auto corners = widget->Rect().WorldCorners();
        for (auto& button : {view->backButton, view->restartButton, view->codeCanvasButton, view->editButton}) {
            auto at = button->Rect().WorldCorners();
            EXPECT_TRUE(corners[2].y < at[0].y + 1 || corners[2].x < at[0].x + 1 || corners[0].x > at[2].x - 1)
                << widget->GetObject().Name();
        }
    }
    EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(WidgetLibraryTest, AddsAllThatWasChosenWhenThePadIsLeftInTheMidstOfIt) {
    auto stored = [this] { return WidgetMapReader::Read(*activity->GetActivityDirectory()).size(); };
    OpenScreen();
    Confirm({503, 505, 507});
    Until([this] { return Widgets().size() == 1; });
    world.NotifyPause(true);
    EXPECT_EQ(stored(), 3u);
    world.NotifyPause(false);
    Frames(30);
    Confirm({503, 505});
    Frames(2);
    ASSERT_EQ(Widgets().size(), 3u) << "the new widgets are only added when the library has closed";
    world.NotifyQuit();
    EXPECT_EQ(stored(), 5u);
    EXPECT_EQ(errors, std::vector<std::string>());
}

} // namespace
