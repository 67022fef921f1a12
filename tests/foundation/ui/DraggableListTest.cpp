/*
 * Drives a reorderable list with touches at fixed points and checks where its rows end up. The
 * list is 200 wide and 300 high and rows are 50 high by default, so a finger at y = 275 meets the
 * middle of the first row. Fill adds rows with one-letter names and lays them out; Rows and Tops
 * then turn the state of the list into a short string, while announced orders gather in another.
 * The last test leaves the list aside and checks how a grid's height is fitted to its cells.
 */
#include "foundation/ui/lists/DraggableScrollRect.h"
#include "foundation/ui/lists/LayoutGroupExtensions.h"
#include "tests/engine/ui/TouchStage.h"

using namespace Common;

namespace {

class DraggableListTest : public TouchStage {
protected:
    // Members are built in the order written, and NewList uses view and content, so both must stay
    // above list. Its handler appends to order, which is built after list; this works because no
    // order is announced before a test begins.
    Engine::Object& view = NewSurface("list", {0, 0, 200, 300});
    Engine::Object& content = view.AddChild("content");
    DraggableScrollRect& list = NewList();
    std::string order;

    DraggableScrollRect& NewList() {
        // With anchors and pivot at the upper edge, the content grows downwards as rows are added.
        content.Rect().SetAnchors({0, 1}, {1, 1});
        content.Rect().SetPivot({0.5f, 1});
        content.Add<Engine::Column>(Engine::LineStyle{.expandWidth = true});
        auto& made = view.Add<DraggableScrollRect>();
        made.SetContent(&content);
        // This is more than the number of rows in these tests, so the limit has no effect until a
        // test lowers it.
        made.SetMaxDraggableIndex(100);
        made.OnNewElementOrder.Add([this](const std::vector<DraggableView*>& rows) {
            for (auto row : rows)
                order += row->GetObject().Name();
        });
        return made;
    }
    // Makes a row that can be dragged by its whole surface, but does not put it into the list;
    // that is left to the caller. The height is a minimum for the column's layout.
    DraggableView& NewRow(std::string name, float height = 50) {
        auto& object = NewObject(std::move(name));
        object.Add<Surface>();
        object.Add<Engine::LayoutElement>(Engine::LayoutSizes{.minimumHeight = height});
        auto& row = object.Add<DraggableView>();
        row.ConfigureReorderEvents(*object.Find<Surface>(), [this] { return canvas.ScaleFactor(); });
        return row;
    }
    void Fill(const char* names) {
        for (; *names; ++names)
            list.AddElement(NewRow({*names}));
        // The rows need a layout before a touch can meet them or Tops can measure them.
        Frame();
    }
    std::string Rows() {
        std::string names;
        for (auto row : list.GetElements())
            names += row->GetObject().Name();
        return names;
    }
    // Returns the distance between each row's upper edge and that of the list.
    std::string Tops() {
        std::string tops;
        // The list is 300 high and y grows upwards, so a row with its upper edge at y = 195 gives
        // 105. Entries come in the order of GetElements, where a held row stands last wherever it
        // hovers.
        for (auto row : list.GetElements())
            tops += row->GetObject().Name() + std::to_string(std::lround(300 - row->Rect().WorldArea().Max().y)) + " ";
        return tops;
    }
};

// An index past the end means the end. The order grows from ab to cab, cdab and cdabe; moving c to
// 99 gives dabec, and f at 5 is the new last row.
TEST_F(DraggableListTest, RowsComeWhereTheyAreWanted) {
    Fill("ab");
    list.AddElement(NewRow("c"), 0);
    list.AddElement(NewRow("d"), 1);
    list.AddElement(NewRow("e"), 99);
    EXPECT_EQ(Rows(), "cdabe");
    list.SetSiblingIndex(*list.GetElements()[0], 99);
    list.AddElement(NewRow("f"), 5);
    EXPECT_EQ(Rows(), "dabecf");
    EXPECT_TRUE(list.Contains(*list.GetElements()[5]));
    EXPECT_FALSE(list.Contains(NewRow("g")));
}

TEST_F(DraggableListTest, ADraggedRowTakesThePlaceUnderTheFinger) {
    Fill("abcde");
    Down({100, 275});
    Move({100, 250});
    Move({100, 170});
    // The finger took a 25 below its upper edge, so at y = 170 that edge is at 195, which is 105
    // from the top. The finger itself is 130 from the top, within the third place (100 to 150), so
    // the gap opens there between c and d.
    EXPECT_EQ(Tops(), "b0 c50 d150 e200 a105 ");
    Move({100, 20});
    Move({100, 120});
    // Now the finger is 180 from the top, in the fourth place, and the gap has come back up from
    // the end. On release the row settles from 155 into the gap at 150.
    EXPECT_EQ(Tops(), "b0 c50 d100 e200 a155 ");
    Up({100, 120});
    EXPECT_EQ(order, "bcdae");
    EXPECT_EQ(Tops(), "b0 c50 d100 a150 e200 ");
}

TEST_F(DraggableListTest, ARowKeepsItsPlaceWhileTheFingerStaysThere) {
    Fill("abc");
    // These heights are near the upper edge, in the middle and near the lower edge of b, which
    // reaches from y = 250 down to 200. Moving only sideways drags the row without a change of
    // place.
    for (float y : {245.0f, 225.0f, 205.0f}) {
        Down({100, y});
        Move({150, y});
        Up({150, y});
        EXPECT_EQ(Rows(), "abc");
    }
}

TEST_F(DraggableListTest, NoRowDropsBelowTheLowestPlace) {
    // Places count from zero, so a row dropped at the very bottom still lands second.
    list.SetMaxDraggableIndex(1);
    Fill("abcd");
    Down({100, 275});
    Move({100, 20});
    Up({100, 20});
    EXPECT_EQ(order, "bacd");
}

TEST_F(DraggableListTest, RowsWithoutAHeightCanBeDraggedToo) {
    auto& flat = NewRow("a", 0);
    list.AddElement(flat);
    list.AddElement(NewRow("b"));
    // The handlers are called directly because a finger cannot meet a row without height. The
    // heights include one far above the list.
    flat.OnViewBeginsDrag(flat);
    for (float y : {300.0f, 100.0f, 1000.0f})
        flat.OnViewDrag(flat, {100, y});
    flat.OnViewEndsDrag(flat);
    EXPECT_EQ(Rows(), "ab");
}

TEST_F(DraggableListTest, ARowThatDisappearsEndsItsDrag) {
    Fill("abc");
    Down({100, 275});
    Move({100, 250});
    Move({100, 220});
    // A row added during a drag goes below the others, and the gap for a stays open at 50.
    list.AddElement(NewRow("d"));
    Move({100, 221});
    EXPECT_EQ(Tops(), "b0 c100 d150 a54 ");
    // The held row is the last element, so this destroys a in the middle of its drag. The gap must
    // close, and the next touch must be able to drag another row.
    list.GetElements().back()->GetObject().Destroy();
    Frames(2);
    EXPECT_EQ(Tops(), "b0 c50 d100 ");
    Up({100, 170});
    Down({100, 275});
    Move({100, 220});
    Up({100, 220});
    EXPECT_EQ(Rows(), "cbd");

    Down({100, 275});
    Move({100, 250});
    Move({100, 170});
    // Hiding the list ends the drag as well. The held row c lands in the third place, where the
    // finger had taken it, and the later moves of the same finger no longer matter.
    view.SetActive(false);
    view.SetActive(true);
    Move({100, 100});
    Up({100, 100});
    EXPECT_EQ(Tops(), "b0 d50 c100 ");
}

TEST_F(DraggableListTest, ARowDropsThoughItsGripHasGone) {
    auto& row = NewRow("a");
    auto& grip = NewSurface(row.GetObject(), "grip", {0, 0, 50, 50});
    // This second call makes the small grip the part to drag by, in place of the whole row.
    row.ConfigureReorderEvents(*grip.Find<Surface>(), [] { return 1.0f; });
    list.AddElement(row);
    Fill("bc");
    Down({25, 275});
    Move({25, 220});
    grip.SetActive(false);
    Up({25, 220});
    EXPECT_EQ(order, "bac");
    EXPECT_EQ(Tops(), "b0 a50 c100 ");
}

TEST_F(DraggableListTest, APullSpringsBackAlsoWhenTheListWasHidden) {
    Fill("ab");
    // The two rows reach down to y = 200, so this touch meets the list below them and pulls the
    // content instead of a row.
    Down({100, 150});
    Move({100, 100});
    view.SetActive(false);
    Up({100, 100});
    view.SetActive(true);
    Frames(100);
    EXPECT_EQ(Tops(), "a0 b50 ");
}

TEST_F(DraggableListTest, ASecondFingerDragsNoSecondRow) {
    Fill("abcd");
    Down({100, 275}, 0);
    Down({100, 225}, 1);
    Move({100, 170}, 0);
    Move({100, 20}, 1);
    Up({100, 20}, 1);
    Up({100, 170}, 0);
    // The handler appends, so a single run of four letters also proves that the second finger
    // caused no announcement of its own.
    EXPECT_EQ(order, "bcad");
    Frame();
    EXPECT_EQ(Tops(), "b0 c50 a100 d150 ");
}

TEST_F(DraggableListTest, AllRowsCanGoWhileTwoAreHeld) {
    Fill("abcd");
    Down({100, 275}, 0);
    Down({100, 225}, 1);
    Move({100, 170}, 0);
    Move({100, 20}, 1);
    // Both fingers are still down when the rows vanish. There is nothing left to compare; the
    // frames and releases that follow just have to pass.
    content.Destroy();
    Frames(2);
    Up({100, 20}, 1);
    Up({100, 170}, 0);
}

TEST_F(DraggableListTest, APullFarEnoughRefreshes) {
    Fill("ab");
    auto& indicator = view.AddChild("indicator");
    indicator.Rect().SetSizeDelta({40, 40});
    list.SetRefreshImage(&indicator);
    std::string heard;
    list.DragBegan.Add([&] { heard += "begin "; });
    list.DragEnded.Add([&] { heard += "end "; });
    list.OnRefreshActivated.Add([&] { heard += "refresh "; });
    struct Case {
        float across, down;
        const char* heard;
    };
    // Only the way down counts: 90 across and 76 down is a longer path than 79 straight down, yet
    // it does not begin a pull. The end is announced even when no beginning was.
    for (auto [across, down, expected] :
         {Case{0, 60, "end "}, Case{90, 76, "end "}, Case{0, 79, "begin end "}, Case{20, 90, "begin end refresh "}}) {
        SCOPED_TRACE(testing::Message() << across << ", " << down);
        Vector2 beginning{20, 150}, end = beginning + Vector2{across, -down};
        Down({0, 150});
        // This sideways step starts the drag, so that the distances of the cases are measured from
        // here.
        Move(beginning);
        Move(end);
        Up(end);
        EXPECT_EQ(std::exchange(heard, {}), expected);
        // The content must spring back before the next case pulls it again.
        Frames(100);
    }
}

TEST_F(DraggableListTest, TheContentIsAsLongAsItsRows) {
    content.Find<Engine::Column>()->SetStyle({.spacing = 10, .padding = {0, 5, 0, 5}});
    Fill("abc");
    // A spacing counts for each row, the last included: 3 * (50 + 10) + 10 of padding = 190. Five
    // rows make 310, which no longer fits into 300, and so the movement changes from clamped to
    // elastic.
    EXPECT_EQ(content.Rect().Height(), 190);
    EXPECT_EQ(list.GetMovement(), Engine::ScrollView::Movement::Clamped);
    Fill("de");
    EXPECT_EQ(list.GetMovement(), Engine::ScrollView::Movement::Elastic);
    auto& row = *list.GetElements()[0];
    row.OnViewBeginsDrag(row);
    EXPECT_EQ(content.Rect().Height(), 310) << "a dragged row must not count twice";
}

TEST_F(DraggableListTest, AGridGrowsWithItsChildren) {
    auto& object = NewObject("grid");
    auto& grid = object.Add<Engine::Grid>(Engine::GridStyle{.cell = {100, 30}, .spacing = {0, 5}});
    for (int i = 0; i < 7; ++i)
        object.AddChild("cell");
    // A width of 300 holds three cells, so seven need three lines: 3 * 30 + 2 * 5 = 100. A width
    // of 50 holds not even one, but a single column is used all the same: 7 * 30 + 6 * 5 = 240.
    for (auto [width, height] : {std::pair{300.0f, 100.0f}, {50.0f, 240.0f}}) {
        object.Rect().SetSize({width, 10});
        FitHeightToContent(grid);
        Frame();
        EXPECT_EQ(object.Rect().Size(), (Vector2{width, height}));
        EXPECT_FALSE(grid.IsEnabled());
    }
}

} // namespace
