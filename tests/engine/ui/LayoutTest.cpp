/*
 * Checks where layout groups put their children and how sizes travel between nested groups. The
 * tests build small trees of boxes with known wishes and of texts whose height depends on the
 * width they are given. Frame or SettleLayout arranges them, and the resulting areas are compared,
 * measured from the parent's upper left corner. Some components change the tree or their wishes
 * from inside Resized, while the layout is running, to check that such changes are followed in the
 * same frame.
 */
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/Stage.h"

#include "engine/ui/Layout.h"
#include "engine/ui/Text.h"

using namespace Engine;

namespace {

class LayoutTest : public Stage {
protected:
    FixedWidthShaper shaper;
    Object& root = NewObject("root");

    // The size is also set as the wish, so a box starts out as large as a group that grants its
    // wish would make it.
    static Object& AddBox(Object& parent, Vector2 size) {
        auto& box = parent.AddChild("box");
        box.Rect().SetSize(size);
        box.Add<LayoutElement>(LayoutSizes{.preferredWidth = size.x, .preferredHeight = size.y});
        return box;
    }
    static Object& AddLabel(Object& parent, const char* words) {
        auto& label = parent.AddChild("label");
        label.Add<Text>(words, TextStyle{.size = 10});
        return label;
    }
    // Returns the object's area, measured from the upper left corner of its parent, with y pointing down.
    static Area PlaceOf(const Object& object) {
        auto& rectangle = object.Rect();
        Area own = rectangle.LocalArea(), outer = object.Parent()->Rect().LocalArea();
        // The own area is relative to the pivot, so adding the local position gives the corner in
        // the parent's units. There y points up, which the next line turns over.
        Vector2 corner = rectangle.LocalPosition().Flat() + Vector2{own.x, own.Max().y};
        return {corner.x - outer.x, outer.Max().y - corner.y, own.width, own.height};
    }
    std::vector<Area> Places() const {
        std::vector<Area> places;
        for (auto& child : root.Children())
            if (child->IsActiveSelf())
                places.push_back(PlaceOf(*child));
        return places;
    }
    using Areas = std::vector<Area>;
};

TEST_F(LayoutTest, ARowSharesItsRoomAsTheChildrenAsk) {
    struct Case {
        const char* name;
        float width;
        LineStyle style;
        std::vector<LayoutSizes> children;
        Areas places;
    };
    // First row: 20 + 5 + 30 = 55 is used, so the children start at 45. Second: the padding leaves
    // 80, 40 are wanted, and the flexible child takes the other 40 on top of its 20. Third: 80 are
    // wanted and 60 are there; the 20 left beyond the minimums go to the child that wants more
    // than its minimum. Fourth: the overlap adds 10, so each child gets (90 + 10) / 2 = 50.
    for (auto& [name, width, style, children, places] : {
             Case{"preferred sizes, aligned",
                  100,
                  {.spacing = 5, .align = Place::BottomRight},
                  {{.preferredWidth = 20, .preferredHeight = 10}, {.preferredWidth = 30, .preferredHeight = 40}},
                  {{45, 30, 20, 10}, {70, 0, 30, 40}}},
             Case{"flexible takes the rest",
                  100,
                  {.padding = {10, 0, 10, 0}},
                  {{.preferredWidth = 20}, {.preferredWidth = 20, .flexibleWidth = 1, .flexibleHeight = 1}},
                  {{10, 0, 20, 0}, {30, 0, 60, 40}}},
             Case{"too little room: down towards the minimum",
                  60,
                  {},
                  {{.minimumWidth = 20, .preferredWidth = 60}, {.minimumWidth = 20, .preferredWidth = 20}},
                  {{0, 0, 40, 0}, {40, 0, 20, 0}}},
             Case{"expanded and overlapping",
                  90,
                  {.spacing = -10, .expandWidth = true, .expandHeight = true},
                  {{}, {}},
                  {{0, 0, 50, 40}, {40, 0, 50, 40}}},
         }) {
        SCOPED_TRACE(name);
        auto& row = NewObject();
        row.Rect().SetSize({width, 40});
        row.Add<Row>(style);
        for (auto& sizes : children)
            row.AddChild("child").Add<LayoutElement>(sizes);
        Frame();
        for (std::size_t i = 0; i < places.size(); ++i)
            EXPECT_EQ(PlaceOf(row.Child(i)), places[i]) << i;
    }
}

TEST_F(LayoutTest, InactiveAndIgnoredChildrenTakeNoRoom) {
    root.Rect().SetSize({100, 100});
    root.Add<Column>();
    auto& first = AddBox(root, {10, 10});
    auto& second = AddBox(root, {10, 20});
    auto& third = AddBox(root, {10, 30});
    Frame();
    EXPECT_EQ(PlaceOf(third).y, 30);
    second.SetActive(false);
    Frame();
    EXPECT_EQ(PlaceOf(third).y, 10);
    first.Find<LayoutElement>()->SetIgnoresLayout(true);
    third.SetAsFirstSibling();
    SettleLayout(root);
    EXPECT_EQ(PlaceOf(third).y, 0);
    second.SetActive(true);
    third.Destroy();
    Frame();
    // `first` still stands before `second` but is ignored, and `third` is gone, so `second` starts
    // at the top.
    EXPECT_EQ(PlaceOf(second).y, 0);
}

TEST_F(LayoutTest, ATextThatIsSwitchedOffTakesNoRoom) {
    root.Rect().SetSize({100, 100});
    root.Add<Column>();
    auto& words = *AddLabel(root, "words").Find<Text>();
    auto& below = AddBox(root, {10, 10});
    for (bool shown : {true, false, true}) {
        words.SetEnabled(shown);
        Frame();
        EXPECT_EQ(PlaceOf(below).y, shown ? 10 : 0);
    }
}

TEST_F(LayoutTest, ChildrenKeepTheirOwnSizesWhenTheGroupDoesNotControlThem) {
    root.Rect().SetSize({100, 40});
    root.Add<Row>(LineStyle{.align = Place::Center, .controlWidth = false, .controlHeight = false});
    auto& child = root.AddChild("child");
    // The anchors are stretched over the parent, yet the row must place the child by its actual
    // size: (100 - 20) / 2 = 40, and after the resize (100 - 60) / 2 = 20.
    child.Rect().Stretch(0, 0, 0, 0);
    child.Rect().SetSize({20, 20});
    Frame();
    EXPECT_EQ(PlaceOf(child), (Area{40, 10, 20, 20}));
    child.Rect().SetSize({60, 20});
    Frame();
    EXPECT_EQ(PlaceOf(child), (Area{20, 10, 60, 20}));
}

TEST_F(LayoutTest, AFittedTextHasItsSizeInTheNextStatement) {
    auto& label = AddLabel(root, "abcd");
    label.Add<SizeFitter>();
    EXPECT_EQ(label.Rect().Size(), (Vector2{20, 10}));
    label.Find<Text>()->SetText("abcdef");
    EXPECT_EQ(label.Rect().Size(), (Vector2{30, 10}));

    auto& paragraph = AddLabel(root, "one two three");
    paragraph.Add<SizeFitter>(FittedAxes{.height = true});
    paragraph.Rect().SetSize({30, 0});
    // The width stays at the 30 units set above, room for six characters. "one two" has seven, so
    // each word takes a line.
    EXPECT_EQ(paragraph.Rect().Height(), 30);
}

// One pass must be enough, although the sizes depend on each other. The width of the column determines how the text
// wraps, the text determines the height of the row, and the row determines the height of the column.
TEST_F(LayoutTest, NestedGroupsSettleInOnePass) {
    root.Rect().SetSize({60, 0});
    root.Add<Column>(LineStyle{.expandWidth = true});
    root.Add<SizeFitter>(FittedAxes{.height = true});
    auto& row = root.AddChild("row");
    row.Add<Row>();
    // The minimum keeps the box at 20 when the row runs short. The text would like 65 but gets 60
    // - 20 = 40, room for eight characters. It breaks into "one two" and "three", 20 high, and
    // with the lower box the column is 30 high. The longer text needs four lines: 40 + 10 = 50.
    AddBox(row, {20, 5}).Find<LayoutElement>()->SetMinimumWidth(20);
    auto& words = AddLabel(row, "one two three");
    words.Add<LayoutElement>(LayoutSizes{.minimumWidth = 10, .flexibleWidth = 1});
    auto& below = AddBox(root, {10, 10});
    SettleLayout(root);
    EXPECT_FLOAT_EQ(words.Rect().Width(), 40);
    EXPECT_EQ(PlaceOf(below), (Area{0, 20, 60, 10}));
    EXPECT_EQ(root.Rect().Height(), 30);

    words.Find<Text>()->SetText("one two three four five six");
    Frame();
    EXPECT_EQ(root.Rect().Height(), 50);
}

TEST_F(LayoutTest, AGroupBelowAnObjectWithoutOneFollowsInTheSameFrame) {
    root.Rect().SetSize({100, 100});
    root.Add<Row>(LineStyle{.expandWidth = true});
    auto& plain = root.AddChild("plain");
    auto& inner = plain.AddChild("inner");
    // `plain` has no group to pass a new width on, so `inner` follows it through its anchors. Its
    // row has to be arranged after that, or the leaf would keep 100 when a second child halves the
    // room.
    inner.Rect().Stretch();
    inner.Add<Row>(LineStyle{.expandWidth = true});
    auto& leaf = inner.AddChild("leaf");
    Frame();
    EXPECT_EQ(leaf.Rect().Width(), 100);
    root.AddChild("second");
    Frame();
    EXPECT_EQ(leaf.Rect().Width(), 50);
}

TEST_F(LayoutTest, AGridFillsItsRows) {
    root.Rect().SetSize({290, 0});
    auto& grid = root.Add<Grid>(GridStyle{.cell = {90, 20}, .spacing = {10, 5}, .padding = {5, 0, 0, 5}});
    root.Add<SizeFitter>(FittedAxes{.height = true});
    for (int i = 0; i < 4; ++i)
        root.AddChild("cell");
    Frame();
    // Three columns would need 3 * 90 + 2 * 10 = 290, but the padding leaves 285, so there are
    // two. The height is 5 + 20 + 5 + 20 = 50.
    EXPECT_EQ(Places(), (Areas{{5, 5, 90, 20}, {105, 5, 90, 20}, {5, 30, 90, 20}, {105, 30, 90, 20}}));
    EXPECT_EQ(root.Rect().Height(), 50);
    grid.SetStyle({.cell = {10, 10}, .columns = 3});
    Frame();
    EXPECT_EQ(PlaceOf(root.Child(3)), (Area{0, 10, 10, 10}));
    grid.SetEnabled(false);
    EXPECT_EQ(root.Rect().Height(), 20);
}

TEST_F(LayoutTest, AFlowBreaksItsLinesLikeWords) {
    root.Rect().SetSize({100, 0});
    root.Add<Flow>(FlowStyle{.spacing = {10, 2}});
    root.Add<SizeFitter>(FittedAxes{.height = true});
    for (Vector2 size : {Vector2{50, 10}, {40, 20}, {30, 10}, {200, 10}})
        AddBox(root, size);
    Frame();
    // 50 + 10 + 40 = 100 just fits. The next line starts at 20 + 2 = 22, below the tallest child
    // of the first, and the child of 200 gets a line alone and keeps its width.
    EXPECT_EQ(Places(), (Areas{{0, 0, 50, 10}, {60, 0, 40, 20}, {0, 22, 30, 10}, {0, 34, 200, 10}}));
    EXPECT_EQ(root.Rect().Height(), 44);
    root.Find<Flow>()->AddLinebreak(1);
    root.Find<Flow>()->AddLinebreak(3);
    Frame();
    // The break before child 3 falls where the line ends anyway and adds no empty line: 12 + 20 +
    // 2 = 34.
    EXPECT_EQ(Places(), (Areas{{0, 0, 50, 10}, {0, 12, 40, 20}, {50, 12, 30, 10}, {0, 34, 200, 10}}));
}

struct Unmeasurable : Graphic {
    bool fails = true;
    float PreferredWidth() const override { return fails ? throw std::runtime_error("no size") : 10.0f; }
    void Build(Mesh&) override {}
};

TEST_F(LayoutTest, AFailedLayoutIsReportedAndLaterTriedAgain) {
    root.Rect().SetSize({100, 100});
    root.Add<Column>();
    auto& row = root.AddChild("row");
    row.Add<Row>();
    auto& graphic = row.AddChild("graphic").Add<Unmeasurable>();
    Frame();
    EXPECT_EQ(std::exchange(errors, {}), std::vector<std::string>{"std::runtime_error: no size"});
    graphic.fails = false;
    // Setting the field tells the layout nothing, so the changed wish has to be announced before
    // the layout tries again.
    WishChanged(graphic);
    Frame();
    EXPECT_EQ(graphic.Rect().Width(), 10);
}

struct GrowingList : Component {
    void Resized() override {
        // Resized can run while a layout is at work, so this settles a layout within a layout. The
        // count of 3 ends the chain in which an added child makes the object taller and Resized is
        // called again.
        SettleLayout(GetObject());
        if (GetObject().ChildCount() < 3)
            GetObject().AddChild("late").Add<LayoutElement>(LayoutSizes{.preferredHeight = 10});
    }
};

TEST_F(LayoutTest, WhatACallbackAddsMeanwhileIsPlacedToo) {
    root.Rect().SetSize({100, 100});
    auto& fitted = root.AddChild("fitted");
    fitted.Add<Column>();
    fitted.Add<SizeFitter>();
    fitted.Add<GrowingList>();
    AddBox(fitted, {10, 10});
    Frame();
    EXPECT_EQ(fitted.ChildCount(), 3u);
    EXPECT_EQ(fitted.Rect().Height(), 30);
}

struct Growing : Component {
    void Resized() override {
        if (Rect().Width() < 5)
            GetObject().Find<LayoutElement>()->SetPreferredWidth(Rect().Width() + 1);
    }
};

TEST_F(LayoutTest, WhatACallbackChangesDeepInsideIsFollowedInTheSameFrame) {
    root.Rect().SetSize({100, 100});
    root.Add<Row>();
    auto& row = root.AddChild("row");
    row.Add<Row>();
    auto& growing = AddBox(row, {1, 1});
    // Called by hand to start the chain: the box is already 1 wide, so its wish becomes 2. From
    // there each new width asks for one unit more until 5, and the outer row must move the
    // neighbour along.
    growing.Add<Growing>().Resized();
    auto& neighbour = AddBox(root, {1, 1});
    Frame();
    EXPECT_EQ(growing.Rect().Width(), 5);
    EXPECT_EQ(PlaceOf(neighbour).x, 5);
}

// Moves its neighbour to another parent while the layout arranges them.
struct Thief : Component {
    Ref<Object> neighbour, home;
    void Resized() override {
        if (neighbour)
            neighbour->SetParent(*home, Object::Keep::Local);
    }
};

TEST_F(LayoutTest, AGroupThatLeavesDuringALayoutIsArrangedWhereItGoes) {
    root.Rect().SetSize({100, 100});
    root.Add<Row>(LineStyle{.expandWidth = true, .expandHeight = true});
    auto& home = NewObject("home");
    auto& thief = AddBox(root, {10, 10}).Add<Thief>();
    auto& group = root.AddChild("group");
    group.Rect().SetSize({60, 60});
    group.Add<Row>(LineStyle{.expandWidth = true, .expandHeight = true});
    auto& leaf = group.AddChild("leaf");
    // `home` is set first, because Resized dereferences it as soon as `neighbour` is set.
    thief.home = home;
    thief.neighbour = group;
    Frame();
    EXPECT_EQ(group.Parent(), &home);
    // `home` has no group, so `group` keeps its 60 by 60, and its own row gives all of it to the
    // one leaf.
    EXPECT_EQ(leaf.Rect().Size(), (Vector2{60, 60}));
    group.Rect().SetSize({80, 80});
    Frame();
    EXPECT_EQ(leaf.Rect().Size(), (Vector2{80, 80}));
}

TEST_F(LayoutTest, AMovedChildPushesOnlyWhatItPasses) {
    auto& column = root.Add<Column>(LineStyle{.spacing = 3, .padding = {1, 2, 3, 4}});
    root.Rect().SetSize({100, 500});
    for (float height : {10.0f, 20.0f, 30.0f, 40.0f, 50.0f})
        AddBox(root, {20, height});
    root.Child(2).SetActive(false);
    SettleLayout(root);
    // Each pair starts from the order the previous one left, and the last names a place beyond the
    // last child.
    for (auto [from, to] : {std::pair<std::size_t, std::size_t>{0, 3}, {3, 1}, {4, 0}, {1, 99}}) {
        SCOPED_TRACE(testing::Message() << from << " to " << to);
        // MoveChild shifts the children by itself, and the full layout made afterwards is what it
        // must agree with. For 0 to 3, the heights 10, 20, 40 and 50 start at 4, 17, 40 and 83.
        // After the move 20, 40 and 10 start at 4, 27 and 70, and the 50 stays at 83. The inactive
        // child counts for the index but takes no room.
        column.MoveChild(root.Child(from), to);
        auto moved = Places();
        column.MarkStale();
        SettleLayout(root);
        EXPECT_EQ(moved, Places());
    }
}

} // namespace
