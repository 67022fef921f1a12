/*
 * Checks what a canvas puts into its draw list, which of its graphics can be hit, and in which
 * order canvases are drawn. The fixture makes one top canvas, and the tests hang graphics, groups,
 * clips and further canvases below or beside it. After a change they ask for the list, the targets
 * or the order again without running a frame in between. A nested canvas adds its graphics to the
 * one around it until it gets a sorting order of its own; then it has a separate list.
 */
#include "tests/engine/Stage.h"

#include "engine/services/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Template.h"

using namespace Engine;

namespace {

class CanvasTest : public Stage {
protected:
    Canvas& canvas = NewObject("canvas").Add<Canvas>();
    Object& root = canvas.GetObject();

    Image& AddImage(Object& parent, Vector2 size = {100, 100}) {
        auto& object = parent.AddChild("image");
        object.Rect().SetSize(size);
        return object.Add<Image>();
    }
    static std::vector<float> Alphas(Canvas& shown) {
        std::vector<float> alphas;
        for (auto& item : shown.GetDrawList().items)
            alphas.push_back(item.color.a);
        return alphas;
    }
    using Floats = std::vector<float>;
};

TEST_F(CanvasTest, OnlyAChangedCanvasIsMadeAnew) {
    auto& other = NewObject().Add<Canvas>();
    auto& apart = root.AddChild("apart").Add<Canvas>();
    apart.SetSortingOrder(3);
    auto& image = AddImage(root);
    auto& inner = AddImage(apart.GetObject());
    auto versions = [&] {
        return std::vector{canvas.GetDrawList().version, other.GetDrawList().version, apart.GetDrawList().version};
    };
    auto before = versions();
    auto mesh = image.GetMesh();
    // Names the canvases whose version differs from the last call: c for `canvas`, o for `other`,
    // a for `apart`. It then stores the new versions, so an answer covers just the changes since
    // the previous one.
    auto changed = [&] {
        auto now = versions();
        std::string names;
        for (std::size_t i = 0; i < now.size(); ++i)
            if (now[i] != before[i])
                names += "coa"[i];
        before = now;
        return names;
    };
    EXPECT_EQ(changed(), "");
    inner.SetColor({1, 0, 0, 1});
    EXPECT_EQ(changed(), "a");
    image.Rect().SetAnchoredPosition({1, 1});
    EXPECT_EQ(changed(), "c");
    AddImage(root);
    EXPECT_EQ(changed(), "c");
    EXPECT_EQ(image.GetMesh(), mesh);

    EXPECT_EQ(canvas.GetDrawList().items.size(), 2u);
    // Without an order of its own, `apart` hands its graphic to `canvas`: 2 + 1 = 3 items. The
    // color change after it must then count for `canvas`, not for `apart`.
    apart.SetSortingOrder(std::nullopt);
    EXPECT_EQ(canvas.GetDrawList().items.size(), 3u);
    inner.SetColor({0, 0, 0, 1});
    EXPECT_EQ(changed(), "c");
}

TEST_F(CanvasTest, ACanvasInsideAnotherCanBeSwitchedOffAndOnAgain) {
    auto& sub = root.AddChild("sub").Add<Canvas>();
    auto& image = AddImage(sub.GetObject());
    EXPECT_EQ(canvas.GetDrawList().items.size(), 1u);
    sub.SetEnabled(false);
    EXPECT_EQ(canvas.GetDrawList().items.size(), 0u);
    EXPECT_TRUE(canvas.Targets().empty());
    // Switching the inner canvas off hides the image without stopping it, so a change made
    // meanwhile has to show once the canvas is back.
    EXPECT_TRUE(image.IsRunning());
    image.SetAlpha(0.5f);
    EXPECT_EQ(canvas.GetDrawList().items.size(), 0u);
    sub.SetEnabled(true);
    EXPECT_EQ(Alphas(canvas), Floats{0.5f});
    // A canvas with a sorting order of its own is drawn separately, but is still hidden with the canvas around it.
    sub.SetSortingOrder(3);
    EXPECT_EQ(Canvas::InDrawingOrder(), (std::vector{&canvas, &sub}));
    canvas.SetEnabled(false);
    EXPECT_TRUE(Canvas::InDrawingOrder().empty());
    canvas.SetEnabled(true);
    sub.SetSortingOrder(std::nullopt);
    root.SetActive(false);
    image.SetAlpha(0.25f);
    root.SetActive(true);
    EXPECT_EQ(Alphas(canvas), Floats{0.25f});
}

struct Broken : Graphic {
    void Build(Mesh&) override { throw std::runtime_error("no shape"); }
};

TEST_F(CanvasTest, ABrokenGraphicLeavesTheOthersOnTheScreen) {
    AddImage(root);
    root.AddChild("broken").Add<Broken>();
    AddImage(root);
    EXPECT_EQ(canvas.GetDrawList().items.size(), 3u);
    EXPECT_EQ(std::exchange(errors, {}), std::vector<std::string>{"std::runtime_error: no shape"});
}

TEST_F(CanvasTest, WhatACanvasShowsFollowsItsPlaceAmongTheOthers) {
    auto& holder = root.AddChild("holder");
    auto& part = holder.AddChild("part").Add<Canvas>();
    AddImage(part.GetObject());
    EXPECT_EQ(canvas.GetDrawList().items.size(), 1u);
    EXPECT_EQ(Canvas::InDrawingOrder(), std::vector{&canvas});
    // The new parent has no canvas above it, so `part` becomes a canvas at the top and takes its
    // image out of `canvas`.
    holder.SetParent(NewObject(), Object::Keep::World);
    EXPECT_EQ(Canvas::InDrawingOrder(), (std::vector{&canvas, &part}));
    EXPECT_EQ(part.GetDrawList().items.size(), 1u);
    EXPECT_EQ(canvas.GetDrawList().items.size(), 0u);

    holder.SetParent(root, Object::Keep::World);
    part.SetSortingOrder(1);
    EXPECT_EQ(canvas.GetDrawList().items.size(), 0u);
    // This destroys the component, not its object. The image stays and falls back to the canvas
    // above.
    part.Destroy();
    EXPECT_EQ(Canvas::InDrawingOrder(), std::vector{&canvas});
    EXPECT_EQ(canvas.GetDrawList().items.size(), 1u);
}

TEST_F(CanvasTest, GroupsFadeAllThatIsBelowThemAlsoInCanvasesDrawnApart) {
    auto& outer = root.AddChild("outer");
    auto& outerGroup = outer.Add<Group>();
    auto& inner = outer.AddChild("inner");
    auto& innerGroup = inner.Add<Group>();
    auto& apart = inner.AddChild("apart").Add<Canvas>();
    apart.SetSortingOrder(1);
    AddImage(outer);
    AddImage(inner);
    AddImage(apart.GetObject());
    outerGroup.SetAlpha(0.5f);
    innerGroup.SetAlpha(0.5f);
    // The image of `inner` comes first because `inner` was added before the image of `outer`. It
    // has both groups above it, 0.5 * 0.5 = 0.25; the other image has one.
    EXPECT_EQ(Alphas(canvas), (Floats{0.25f, 0.5f}));
    EXPECT_EQ(Alphas(apart), Floats{0.25f});
    outerGroup.SetBlocksPointer(false);
    EXPECT_TRUE(apart.Targets().empty());
    innerGroup.SetIgnoresParents(true);
    EXPECT_EQ(Alphas(apart), Floats{0.5f});
    EXPECT_EQ(apart.Targets().size(), 1u);
    // A graphic faded to 0 leaves the list. The image in `inner` stays, as its group ignores the
    // parents, until that group is switched off below and the 0 reaches `apart` too.
    outerGroup.SetAlpha(0);
    EXPECT_EQ(Alphas(canvas), Floats{0.5f});
    EXPECT_EQ(canvas.Targets().size(), 1u);
    innerGroup.SetEnabled(false);
    EXPECT_EQ(Alphas(apart), Floats{});
}

TEST_F(CanvasTest, ClipsHoldTogetherAndTurnWithTheirRectangles) {
    auto& outer = root.AddChild("outer");
    outer.Rect().SetSize({200, 20});
    outer.Rect().SetLocalEulerAngles({0, 0, 90});
    outer.Add<ClipRectangle>();
    auto& inner = outer.AddChild("inner");
    inner.Rect().SetSize({20, 200});
    inner.Add<ClipRectangle>();
    AddImage(inner, {500, 500});
    int clip = canvas.GetDrawList().items.at(0).clip;
    Vector2 center = Screen::Current().size / 2;
    // The quarter turn makes `outer` 20 wide and 200 high on the screen, and `inner`, which turns
    // with it, 200 wide and 20 high. They share just the 20 by 20 square around the center, so 9
    // is inside and 50 is outside.
    EXPECT_TRUE(canvas.IsInsideClip(clip, center + Vector2{9, 9}));
    EXPECT_FALSE(canvas.IsInsideClip(clip, center + Vector2{0, 50})); // inside `outer` only
    EXPECT_FALSE(canvas.IsInsideClip(clip, center + Vector2{50, 0})); // inside `inner` only
    inner.Find<ClipRectangle>()->SetEnabled(false);
    EXPECT_TRUE(canvas.IsInsideClip(canvas.GetDrawList().items.at(0).clip, center + Vector2{0, 50}));
}

TEST_F(CanvasTest, CanvasesLieByTheirOrderThenByTheirPlaceInTheTree) {
    auto& second = NewObject().Add<Canvas>();
    auto& low = root.AddChild("low").Add<Canvas>();
    auto& part = root.AddChild("part").Add<Canvas>();
    low.SetSortingOrder(-1);
    EXPECT_EQ(Canvas::InDrawingOrder(), (std::vector{&low, &canvas, &second}));
    second.GetObject().SetAsFirstSibling();
    part.SetSortingOrder(0);
    EXPECT_EQ(Canvas::InDrawingOrder(), (std::vector{&low, &second, &canvas, &part}));
    part.GetObject().Destroy();
    second.SetEnabled(false);
    EXPECT_EQ(Canvas::InDrawingOrder(), (std::vector{&low, &canvas}));
}

TEST_F(CanvasTest, ACanvasFillsTheScreenInItsOwnUnits) {
    auto& screen = Screen::Current();
    Vector2 before = screen.size;
    screen.size = {3000, 1000};
    canvas.SetReferenceSize({1000, 500}, 0);
    EXPECT_FLOAT_EQ(canvas.ScaleFactor(), 3);
    // Here the height decides: 1000 / 500 gives a scale of 2 and a width of 3000 / 2 = 1500. On
    // the 300 by 1000 screen that would leave a width of 150, below the least width of 600, so the
    // scale drops to 300 / 600 = 0.5 and the height becomes 1000 / 0.5 = 2000.
    Node node{"second", Canvas({.order = -1, .reference = {1000, 500}, .leastWidth = 600})};
    auto& second = *world.Scene().AddChild(node.Take()).Find<Canvas>();
    EXPECT_EQ(second.Rect().Size(), (Vector2{1500, 500}));
    EXPECT_EQ(second.Rect().WorldArea(), (Area{0, 0, 3000, 1000}));
    EXPECT_EQ(Canvas::InDrawingOrder(), (std::vector{&second, &canvas}));
    screen.size = {300, 1000};
    screen.Changed();
    EXPECT_EQ(second.Rect().Size(), (Vector2{600, 2000}));
    screen.size = before;
    screen.Changed();
}

} // namespace
