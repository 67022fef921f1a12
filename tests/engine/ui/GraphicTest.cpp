/*
 * Checks the geometry and colors that images and texts produce, largely by reading their meshes.
 * Show makes a fresh object of a given size; with the pivot in the middle, 100 by 50 units reach
 * from (-50, -25) to (50, 25), which is where the expected positions come from. The texts are
 * measured with a shaper that makes a character half as wide as the font size, so widths and line
 * breaks can be counted by hand. Color is found either in the mesh or in the tint, and the color
 * tests look at both.
 */
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/Stage.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

using namespace Engine;

namespace {

SpritePtr NewSprite(Vector2 size, Margins border = {}) {
    auto sprite = std::make_shared<Sprite>();
    sprite->size = size;
    sprite->border = border;
    return sprite;
}

class GraphicTest : public Stage {
protected:
    FixedWidthShaper shaper;

    template <class T, class... Args>
    T& Show(Vector2 size, Args&&... args) {
        auto& object = NewObject();
        object.Rect().SetSize(size);
        return object.Add<T>(std::forward<Args>(args)...);
    }
};

// Returns the bounding box of the mesh's positions or texture coordinates.
Area Bounds(const Mesh& mesh, Vector2 Vertex::*what) {
    Vector2 low = mesh.vertices.at(0).*what, high = low;
    for (auto& vertex : mesh.vertices) {
        low = {std::min(low.x, (vertex.*what).x), std::min(low.y, (vertex.*what).y)};
        high = {std::max(high.x, (vertex.*what).x), std::max(high.y, (vertex.*what).y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

// Adds up the triangles, each as half the cross product of two of its sides. The absolute value
// makes the winding irrelevant. Triangles that overlap count twice, so a mesh that covers a place
// doubly gives too large a total.
float Covered(const Mesh& mesh) {
    float area = 0;
    for (std::size_t i = 0; i < mesh.indices.size(); i += 3) {
        Vector2 a = mesh.vertices[mesh.indices[i]].position;
        Vector2 b = mesh.vertices[mesh.indices[i + 1]].position - a,
                c = mesh.vertices[mesh.indices[i + 2]].position - a;
        area += std::abs(b.x * c.y - b.y * c.x) / 2;
    }
    return area;
}

TEST_F(GraphicTest, ASlicedImageKeepsItsBordersAndSharesThemWhenItIsTooSmall) {
    auto& image = Show<Image>({100, 50}, ImageLook{.sprite = NewSprite({30, 30}, {10, 5, 10, 5})});
    // Vertex 5 is the inner corner at the lower left: 10 and 5 in from (-50, -25). Its texture
    // coordinate is 10 / 30, and a border scale of 2 moves the corner but not that coordinate.
    auto& corner = image.GetMesh()->vertices.at(5);
    EXPECT_EQ(corner.position, (Vector2{-40, -20}));
    EXPECT_FLOAT_EQ(corner.uv.x, 1.0f / 3);
    EXPECT_EQ(Covered(*image.GetMesh()), 5000);
    image.SetBorderScale(2);
    EXPECT_EQ(image.GetMesh()->vertices.at(5).position, (Vector2{-30, -15}));
    EXPECT_FLOAT_EQ(image.GetMesh()->vertices.at(5).uv.x, 1.0f / 3);
    EXPECT_EQ(image.PreferredWidth(), 40);
    image.SetBorderScale(1);
    image.Rect().SetSize({10, 50});
    // Two borders of 10 do not fit into a width of 10, so each gets 5 and they meet at x = 0. The
    // height has room, so the lower border keeps its 5.
    EXPECT_EQ(image.GetMesh()->vertices.at(5).position, (Vector2{0, -20}));
    EXPECT_EQ(Covered(*image.GetMesh()), 500);
}

TEST_F(GraphicTest, ATiledImageRepeatsItsSpriteAndCutsTheLast) {
    auto& image = Show<Image>({25, 10}, ImageLook{.sprite = NewSprite({10, 10}), .mode = Image::Mode::Tiled});
    // Three tiles make 12 vertices. The last tile has 5 of its 10 units, hence the texture
    // coordinate 0.5.
    EXPECT_EQ(image.GetMesh()->vertices.size(), 12u);
    EXPECT_EQ(image.GetMesh()->vertices.back().uv, (Vector2{0.5f, 0}));
    image.Rect().SetSize({100000, 100000});
    EXPECT_FLOAT_EQ(Covered(*image.GetMesh()), 1e10f);
}

TEST_F(GraphicTest, AFilledImageGrowsFromItsOrigin) {
    struct Case {
        Fill fill;
        float covered;
        Area bounds;
    };
    using Shape = Fill::Shape;
    // The full image covers 100 * 40 = 4000. A quarter turn clockwise from the top covers 1000 of
    // it, the upper right quarter with the bounds {0, 0, 50, 20}; counterclockwise it is the upper
    // left one. Half of a quarter shape leaves a triangle along the diagonal, so its bounds are
    // those of the full image.
    for (auto& [fill, covered, bounds] : {
             Case{{.shape = Shape::Straight, .from = Place::Left, .amount = 0.25f}, 0.25f, {-50, -20, 25, 40}},
             Case{{.shape = Shape::Straight, .from = Place::Top, .amount = 0.25f}, 0.25f, {-50, 10, 100, 10}},
             Case{{.from = Place::Top, .amount = 0.25f}, 0.25f, {0, 0, 50, 20}},
             Case{{.from = Place::Top, .clockwise = false, .amount = 0.25f}, 0.25f, {-50, 0, 50, 20}},
             Case{{.from = Place::Bottom, .amount = 0.75f}, 0.75f, {-50, -20, 100, 40}},
             Case{{.from = Place::Left, .amount = 1}, 1, {-50, -20, 100, 40}},
             Case{{.shape = Shape::Half, .from = Place::Bottom, .amount = 0.5f}, 0.5f, {-50, -20, 50, 40}},
             Case{{.shape = Shape::Half, .from = Place::Right, .clockwise = false, .amount = 0.5f},
                  0.5f,
                  {-50, 0, 100, 20}},
             Case{{.shape = Shape::Quarter, .from = Place::BottomLeft, .amount = 0.5f}, 0.5f, {-50, -20, 100, 40}},
             Case{{.shape = Shape::Quarter, .from = Place::TopRight, .amount = 1}, 1, {-50, -20, 100, 40}},
         }) {
        SCOPED_TRACE(testing::Message() << static_cast<int>(fill.shape) << " from " << fill.from.x << " " << fill.from.y
                                        << " " << fill.clockwise << " " << fill.amount);
        auto& image = Show<Image>({100, 40}, ImageLook{.fill = fill});
        EXPECT_NEAR(Covered(*image.GetMesh()), 4000 * covered, 0.1f);
        Area seen = Bounds(*image.GetMesh(), &Vertex::position);
        EXPECT_NEAR(seen.x, bounds.x, 1e-3);
        EXPECT_NEAR(seen.y, bounds.y, 1e-3);
        EXPECT_NEAR(seen.width, bounds.width, 1e-3);
        EXPECT_NEAR(seen.height, bounds.height, 1e-3);
    }
}

TEST_F(GraphicTest, AnImageKeepsItsAspectOrTakesItsNativeSize) {
    auto& image = Show<Image>({100, 100}, ImageLook{.sprite = NewSprite({40, 20}), .keepsAspect = true});
    image.Rect().SetPivot(Place::Bottom);
    // The sprite grows by 2.5 to 100 by 50. The spare height goes to the side away from the pivot,
    // so the picture stands on the bottom instead of floating in the middle.
    EXPECT_EQ(Bounds(*image.GetMesh(), &Vertex::position), (Area{-50, 0, 100, 50}));
    image.SetNativeSize();
    EXPECT_EQ(image.Rect().Size(), (Vector2{40, 20}));
}

TEST_F(GraphicTest, AMeshIsBuiltAnewOnlyForAnotherLookOrSize) {
    auto& image = Show<Image>({100, 100});
    auto mesh = image.GetMesh();
    image.SetColor({1, 0, 0, 1});
    image.Rect().SetAnchoredPosition({5, 5});
    image.GetObject().SetActive(false);
    EXPECT_EQ(image.GetMesh(), mesh);
    // Positions in the mesh are relative to the pivot, so a new pivot needs a new mesh, even if it
    // was set while the object was inactive.
    image.Rect().SetPivot({0, 0});
    image.GetObject().SetActive(true);
    EXPECT_EQ(Bounds(*image.GetMesh(), &Vertex::position), (Area{0, 0, 100, 100}));
}

TEST_F(GraphicTest, CornerColorsTintTheGraphicUnderThem) {
    auto& image = Show<Image>({100, 100});
    image.SetColor({0.5f, 1, 1, 1});
    auto& corners = image.GetObject().Add<CornerColors>();
    corners.SetTopLeft({1, 0, 0, 1});
    // Vertex 1 is the upper left corner. While corner colors are on, the color lies in the
    // vertices and the tint stays neutral; otherwise the color would be applied twice.
    EXPECT_EQ(image.GetMesh()->vertices[1].color, (Color32{255, 0, 0, 255}));
    EXPECT_EQ(image.Tint(), Color());
    corners.SetBlendMode(CornerColors::Blend::Multiply);
    EXPECT_EQ(image.GetMesh()->vertices[1].color, (Color32{128, 0, 0, 255}));
    // This is halfway between the red on the left and a right corner of all zeros. The y of 2
    // counts as 1.
    EXPECT_EQ(corners.GetColor({0.5f, 2}), (Color{0.5f, 0, 0, 0.5f}));
    corners.SetEnabled(false);
    EXPECT_EQ(image.GetMesh()->vertices[1].color, Color32());
    EXPECT_EQ(image.Tint(), (Color{0.5f, 1, 1, 1}));
}

TEST_F(GraphicTest, ATextIsMeasuredInTheNextStatement) {
    auto& text = Show<Text>({100, 100}, "", TextStyle{.size = 20});
    text.SetText("four words on lines");
    // These are 19 characters of 10 units. At a width of 100 they break into "four words" and "on
    // lines", two lines of 20; at 60 each word gets its own line, 4 * 20 = 80.
    EXPECT_EQ(text.PreferredWidth(), 190);
    EXPECT_EQ(text.PreferredHeight(), 40);
    text.Rect().SetSize({60, 100});
    EXPECT_EQ(text.PreferredHeight(), 80);
    text.SetFontSize(10);
    EXPECT_EQ(text.PreferredWidth(), 95);
    EXPECT_EQ(text.PreferredHeight(), 20);
    text.Rect().SetSize({95, 100});
    EXPECT_EQ(text.PreferredHeight(), 10);

    int shaped = shaper.shapedTexts;
    text.SetText("another");
    text.SetText("four words on lines");
    EXPECT_EQ(text.PreferredWidth(), 95);
    EXPECT_EQ(shaper.shapedTexts, shaped);
}

TEST_F(GraphicTest, ATextLiesInItsRectangleAsItsStyleSays) {
    struct Case {
        Vector2 align, first;
    };
    for (auto [align, first] :
         {Case{Place::TopLeft, {-50, 40}}, Case{Place::Center, {-10, -5}}, Case{Place::BottomRight, {30, -50}}}) {
        auto& text = Show<Text>({100, 100}, "abcd", TextStyle{.size = 10, .align = align});
        // The words are 20 by 10 units, and a glyph's position is its lower left corner. At the
        // bottom right that gives 50 - 20 = 30 and -50.
        EXPECT_EQ(text.GetMesh()->glyphs.at(0).position, first);
    }
}

TEST_F(GraphicTest, TagsAreObeyedInRichTextsOnly) {
    std::string words = "a<b>b</b><size=20>c</size><color=#FF000080>d</color><br><i>&lt;";
    auto& plain = Show<Text>({1000, 100}, words, TextStyle{.size = 10});
    EXPECT_EQ(plain.PreferredWidth(), 5 * static_cast<float>(words.size()));
    auto rich = ParseRichText(words, {.size = 10, .rich = true});
    EXPECT_EQ(rich.plain, "abcd\n<i>&lt;");
    ASSERT_GE(rich.runs.size(), 4u);
    EXPECT_TRUE(rich.runs[1].bold);
    EXPECT_EQ(rich.runs[2], (RichText::Run{2, false, 20, TextColor, ""}));
    EXPECT_EQ(rich.runs[3], (RichText::Run{3, false, 10, {255, 0, 0, 128}, ""}));
    // Closing tags without an opening one vanish, while tags whose value cannot be read stay in
    // the text.
    EXPECT_EQ(ParseRichText("</b></size>a<size=x>< <color=#12345g>", {.rich = true}).plain,
              "a<size=x>< <color=#12345g>");
}

TEST_F(GraphicTest, ATagsColorTakesThePlaceOfTheTextsAndFadesWithIt) {
    auto& text = Show<Text>({100, 100}, "a<color=#FFFFFF>b</color>", TextStyle{.rich = true}, Color{1, 0, 0, 1});
    EXPECT_EQ(text.GetMesh()->glyphs[0].color, (Color32{255, 0, 0, 255}));
    // The tag's white replaces the red instead of being multiplied with it. The alpha of the text
    // still applies to it: 0.2 * 255 = 51.
    EXPECT_EQ(text.GetMesh()->glyphs[1].color, (Color32{255, 255, 255, 255}));
    EXPECT_EQ(text.Tint(), Color());
    text.SetAlpha(0.2f);
    EXPECT_EQ(text.GetMesh()->glyphs[1].color, (Color32{255, 255, 255, 51}));
    text.SetText("plain");
    EXPECT_EQ(text.GetMesh()->glyphs[0].color, Color32());
    EXPECT_EQ(text.Tint(), (Color{1, 0, 0, 0.2f}));
}

TEST_F(GraphicTest, FindsTheLinkUnderAPointOfTheScreen) {
    auto& canvas = NewObject("canvas");
    canvas.Add<Canvas>().SetScaleFactor(2);
    auto& object = canvas.AddChild("text");
    object.Rect().SetAnchors(Place::BottomLeft, Place::BottomLeft);
    object.Rect().SetPivot(Place::BottomLeft);
    object.Rect().SetSize({100, 20});
    auto& text = object.Add<Text>("see <link=\"https://a.b\">this</link>", TextStyle{.size = 20, .rich = true});
    // The canvas scale of 2 turns the text's units into those of the screen. At 10 units a
    // character the link runs from 40 to 80: 45 hits it, 35 is the space before it, and a height
    // of 25 is above the text.
    EXPECT_EQ(text.LinkAt({2 * 45, 2 * 10}), "https://a.b");
    EXPECT_EQ(text.LinkAt({2 * 35, 2 * 10}), "");
    EXPECT_EQ(text.LinkAt({2 * 45, 2 * 25}), "");
}

} // namespace
