/*
 * Checks how functions that describe a tree of nodes become objects with a component, the view, on
 * top. `>>` stores parts of the tree in the view's references, and `Created` can use them as soon
 * as it runs. The friends dialog builds one template into another and keeps a second one, from
 * which it makes rows while it is open. The last test leaves views aside and compares placements
 * with the areas they should yield.
 */
#include "TouchStage.h"
#include "tests/engine/FixedWidthShaper.h"

#include "engine/ui/Template.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/ScrollView.h"

using namespace Engine;

namespace {

constexpr Color navy{0.1f, 0.1f, 0.3f}, paper{0.95f, 0.95f, 0.9f};
const TextStyle heading{.size = 40, .bold = true, .align = Place::Top};

struct LabelledButton : Component {
    Ref<Button> button;
    Ref<Text> label;
};

Node LabelledButtonTemplate(LabelledButton& view) {
    return {
        "Button",
        Sized(200, 60),
        Image({.color = navy}),
        Button() >> view.button,
        Node{"Label", Stretched({10, 5, 10, 5}), Text("OK", {.size = 30}, paper) >> view.label},
    };
}

struct FriendRow : Component {
    Ref<Image> portrait;
    Ref<Text> name, state;
    // Two nodes are sent here with `>>`. Each one is appended, so the order of the nodes is the
    // order of the stars.
    std::vector<Ref<Image>> stars;
    std::string heardAtCreation;

    // Reads the references at once, so it fails if a view is created before it is wired. With the
    // template below it records "Nobody" and 2 stars.
    void Created() override { heardAtCreation = name->GetText() + std::to_string(stars.size()); }
};

Node FriendRowTemplate(FriendRow& row) {
    return {
        "Friend",
        Row({.spacing = 10, .padding = {10, 10, 10, 10}, .align = Place::Left}),
        Node{"Portrait", LayoutElement({.minimumWidth = 60, .minimumHeight = 60}),
             Image({.keepsAspect = true}) >> row.portrait},
        Node{
            "Texts",
            Column(),
            LayoutElement({.flexibleWidth = 1}),
            Node{"Name", Text("Nobody", {.size = 30}) >> row.name},
            Node{"State", Text("away", {.size = 20}) >> row.state},
        },
        Node{"First star", Image() >> row.stars},
        Node{"Second star", Hidden, Image() >> row.stars},
    };
}

struct FriendsDialog : Component {
    Ref<Text> title;
    Ref<ScrollView> list;
    Ref<Object> rows;
    Ref<LabelledButton> close;
    Template<FriendRow> rowTemplate = FriendRowTemplate;

    void Created() override {
        close->label->SetText("Close");
        close->button->Clicked.Add(this, [this] { GetObject().Destroy(); });
    }
    void Add(const std::string& name) { Instantiate(rowTemplate, *rows).name->SetText(name); }
};

// Insets are given as left, bottom, right, top. The list loses 10 + 10 of the width 400 and 90 +
// 70 of the height 600, which leaves 380 by 440. The 70 at the top makes room for the title (10 +
// 50), the 90 at the bottom for the button (15 + 60).
Node FriendsDialogTemplate(FriendsDialog& dialog) {
    return {
        "Friends",
        Sized(400, 600),
        Image({.color = paper}),
        Node{"Title", Docked(Place::Top, 50, {10, 0, 10, 10}), Text("Friends", heading) >> dialog.title},
        Node{
            "List",
            Stretched({10, 90, 10, 70}),
            Image({.color = paper}),
            ClipRectangle(),
            ScrollView({.horizontal = false}) >> dialog.list,
            Node{
                "Rows",
                Docked(Place::Top, 0),
                Column({.expandWidth = true}),
                SizeFitter({.height = true}),
            } >> dialog.rows,
        },
        Build(LabelledButtonTemplate, Anchored(Place::Bottom, 200, 60, 0, 15)) >> dialog.close,
    };
}

class TemplateTest : public TouchStage {
protected:
    FixedWidthShaper shaper;
    Object& root = canvas.GetObject();
};

TEST_F(TemplateTest, AViewIsWiredWhenItIsCreatedAndCreatedWhenItIsThere) {
    auto& row = Instantiate(FriendRowTemplate, root);
    EXPECT_EQ(row.heardAtCreation, "Nobody2");
    EXPECT_EQ(row.stars[1]->GetObject().Name(), "Second star");
    EXPECT_EQ(row.GetObject().Parent(), &root);
    EXPECT_EQ(row.GetObject().ChildCount(), 4u);
    EXPECT_FALSE(row.stars[1]->IsRunning());
}

TEST_F(TemplateTest, ADialogWithAListWorksAsItIsWritten) {
    auto& dialog = Instantiate(FriendsDialogTemplate, root);
    for (auto name : {"Ann", "Bo", "Cy", "Di", "Ed", "Flo"})
        dialog.Add(name);
    Frame();
    // Each row is as high as its portrait, 60, plus a padding of 10 above and below. "Rows" starts
    // with the height 0 and is fitted to the sum.
    EXPECT_EQ(dialog.rows->Rect().Height(), 6 * 80);
    EXPECT_EQ(dialog.list->Rect().Size(), (Vector2{380, 440}));
    EXPECT_EQ(dialog.list->Content(), dialog.rows.Get());
    EXPECT_EQ(dialog.close->label->GetText(), "Close");

    Ref<FriendsDialog> open = dialog;
    // The position is that of the pivot, here the middle of the button's lower edge. The point 10
    // above it lies inside the button, which is 60 high.
    Tap(dialog.close->Rect().WorldPosition().Flat() + Vector2{0, 10});
    EXPECT_FALSE(open);
}

TEST_F(TemplateTest, AClonedViewRefersToItsOwnParts) {
    auto& original = Instantiate(FriendsDialogTemplate, root);
    original.Add("Ann");
    auto& copy = *original.GetObject().CopyTo(root).Find<FriendsDialog>();
    copy.title->SetText("Copy");
    copy.Add("Bo");
    EXPECT_EQ(original.title->GetText(), "Friends");
    EXPECT_EQ(original.rows->ChildCount(), 1u);
    // The copy took the row "Ann" with it and then got "Bo". Had its references still led to the
    // original, the original would have two rows.
    EXPECT_EQ(copy.rows->ChildCount(), 2u);
    EXPECT_TRUE(copy.list->Content()->IsBelow(copy.GetObject()));
}

TEST_F(TemplateTest, PlacementsSayWhereAnObjectLies) {
    struct Case {
        const char* name;
        Placement placement;
        Area area;
    };
    auto& frame = root.AddChild("frame");
    // The local position of a child counts from the pivot of its parent. With the pivot in the
    // lower left corner, the corner computed below can be compared with `area` directly.
    frame.Rect().SetPivot(Place::BottomLeft);
    frame.Rect().SetSize({100, 50});
    // Offsets lead inwards from the chosen side. For "corner", x is 100 - 3 - 20 = 77 and y is 50
    // - 4 - 10 = 36. With its own pivot at the bottom, the same object is centred on 97 and stands
    // on 46, so it sticks out at the top.
    for (auto& [name, placement, area] : {
             Case{"sized", Sized(20, 10), {40, 20, 20, 10}},
             Case{"corner", Anchored(Place::TopRight, 20, 10, 3, 4), {77, 36, 20, 10}},
             Case{"own pivot", Anchored(Place::TopRight, 20, 10, 3, 4, Place::Bottom), {87, 46, 20, 10}},
             Case{"side", Anchored(Place::Left, 20, 10, 3, 4), {3, 24, 20, 10}},
             Case{"top", Docked(Place::Top, 10, {1, 2, 3, 4}), {1, 36, 96, 10}},
             Case{"left", Docked(Place::Left, 10, {1, 2, 3, 4}), {1, 2, 10, 44}},
             Case{"stretched", Stretched({1, 2, 3, 4}), {1, 2, 96, 44}},
         }) {
        SCOPED_TRACE(name);
        auto child = Node{"child", placement}.Take();
        auto& rectangle = frame.AddChild(std::move(child)).Rect();
        Vector2 corner = rectangle.LocalPosition().Flat() + rectangle.LocalArea().Min();
        EXPECT_EQ((Area{corner.x, corner.y, rectangle.Width(), rectangle.Height()}), area);
    }
}

} // namespace
