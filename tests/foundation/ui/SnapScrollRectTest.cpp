/*
 * Sends touch flicks to a horizontal strip of pages that sits inside a vertically scrolling list.
 * The strip's drag events append words to `story`, so one string comparison checks which events
 * came, their order and their direction. The scroll positions of both views show which of them
 * took the drag.
 */
#include "foundation/ui/lists/SnapScrollRect.h"

#include "tests/engine/ui/TouchStage.h"

using namespace Common;
using namespace Engine;

namespace {

// A horizontal row of pages inside a list that scrolls vertically.
class SnapScrollRectTest : public TouchStage {
protected:
    ScrollView& list = Add<ScrollView>(canvas.GetObject(), {100, 100, 200, 200}, {200, 800}, {.horizontal = false});
    NestedSnapScrollRect& strip =
        Add<NestedSnapScrollRect>(*list.Content(), {0, 600, 200, 200}, {800, 200}, {.vertical = false});
    std::string story;

    template <class View>
    static View& Add(Object& parent, Area area, Vector2 content, ScrollAxes axes) {
        auto& object = NewSurface(parent, "View", area);
        auto& view = object.Add<View>(axes);
        // Aligns the top of the content with the top of the view. The list gets 200 - 800 = -600,
        // so 600 units hang below it.
        auto& pages = NewSurface(object, "Content", {0, area.height - content.y, content.x, content.y});
        view.SetContent(&pages);
        return view;
    }
    void SetUp() override {
        strip.DragBegin.Add([this] { story += "begin "; });
        strip.DragEnd.Add([this](const DragEndArgs& end) {
            story +=
                std::array{"left ", "up ", "right ", "down ", "none "}[static_cast<std::size_t>(end.MoveDirection)];
        });
    }
    // Moves in five equal steps. `wait` frames pass before the finger lifts, so a long wait ends
    // the drag at rest.
    void Flick(Vector2 way, int wait = 0) {
        Vector2 from{200, 200};
        Down(from);
        for (int i = 1; i <= 5; ++i)
            Move(from + way * (float(i) / 5));
        Frames(wait);
        Up(from + way);
    }
};

TEST_F(SnapScrollRectTest, TellsWhereItWasFlicked) {
    Flick({-80, 0});
    Frames(100);
    Flick({80, 0});
    Frames(100);
    // The finger rests for 30 frames first, so the direction is "none".
    Flick({-80, 0}, 30);
    EXPECT_EQ(story, "begin right begin left begin none ");
    EXPECT_FLOAT_EQ(list.VerticalPosition(), 1);
}

TEST_F(SnapScrollRectTest, HandsDragsAcrossItToTheListAround) {
    Flick({0, 80});
    EXPECT_EQ(story, "begin none ");
    EXPECT_LT(list.VerticalPosition(), 1);
    EXPECT_FLOAT_EQ(strip.HorizontalPosition(), 0);
}

} // namespace
