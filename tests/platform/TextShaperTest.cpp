/*
 * Checks how texts are broken into lines, where the cursor can stand, how rich text tags take
 * effect and what happens to malformed UTF-8. The tests lay out a text through the fixture's
 * Shape, without a width limit unless they pass one, and inspect the result.
 */
#include "Screen.h"

#include "engine/draw/TextShaper.h"

using namespace Engine;

namespace {

class TextShaperTest : public ScreenTest {
protected:
    static constexpr float endless = std::numeric_limits<float>::infinity();
    static auto Shape(const std::string& text, TextStyle style = {}, float width = endless) {
        return ITextShaper::Current().Shape(text, style, width);
    }
};

TEST_F(TextShaperTest, ATextHasTheSameBreaksAtAnySize) {
    std::string text = "Snap the blocks together and press the green button";
    for (float size : {7.0f, 13.0f, 48.0f}) {
        SCOPED_TRACE(size);
        // The width grows with the font, 105 for size 7 and 720 for size 48, so the text must
        // always break into the same two lines.
        auto shaped = Shape(text, {.size = size}, size * 15);
        EXPECT_LE(shaped->size.x, size * 15);
        EXPECT_NEAR(shaped->size.x / size, Shape(text, {.size = 24}, 24 * 15)->size.x / 24, 0.01);
        EXPECT_NEAR(shaped->size.y, 2 * shaped->lineHeight, 0.01f * size);
    }
}

TEST_F(TextShaperTest, TheCursorStandsBetweenCharactersWhateverTheirLength) {
    std::string text = "aä€😀b\nc";
    auto shaped = Shape(text, {.edited = true});
    auto& places = shaped->cursorPlaces;
    // There is one place for each byte and one for the end: 1 + 2 + 3 + 4 + 1 + 1 + 1 = 13 bytes
    // give 14 places. A character starts at the index of its first byte, so € is at 3 and the
    // smiley at 6.
    ASSERT_EQ(places.size(), text.size() + 1);
    EXPECT_EQ(places[0].x, 0);
    EXPECT_LT(places[0].x, places[1].x);
    EXPECT_LT(places[1].x, places[3].x) << "after ä";
    EXPECT_LT(places[3].x, places[6].x) << "after €";
    EXPECT_LT(places[6].x, places[10].x) << "after the smiley";
    EXPECT_EQ(places[12].x, 0) << "on the second line";
    EXPECT_NEAR(places[12].y, 2 * places[0].y, 0.01);
    EXPECT_GT(places[13].x, 0);
    EXPECT_EQ(Shape("")->cursorPlaces.size(), 1u);
}

TEST_F(TextShaperTest, RichTextsHaveSizesColoursAndLinks) {
    TextStyle style{.size = 20, .rich = true};
    auto shaped = Shape("a<size=200%>a</size><color=#FF0000><link=there>a</link></color>", style);
    ASSERT_EQ(shaped->glyphs.size(), 3u);
    EXPECT_NEAR(shaped->glyphs[1].size, 40, 0.2);
    EXPECT_EQ(shaped->glyphs[2].color, (Color32{255, 0, 0, 255}));
    ASSERT_EQ(shaped->links.size(), 1u);
    EXPECT_EQ(shaped->links[0].target, "there");
    // The small offset moves from the glyph's corner into the area, away from its border.
    EXPECT_TRUE(shaped->links[0].areas.at(0).Contains(shaped->glyphs[2].position + Vector2{1, 1}));
}

TEST_F(TextShaperTest, BrokenTextsAreStillTexts) {
    // Bytes that form no character still count: "a\xC3" has 2 bytes and needs 3 places.
    for (std::string text : {"\xFF\xFE", "a\xC3", "\xE2\x82", "\xF0\x9F"})
        EXPECT_EQ(Shape(text, {.edited = true})->cursorPlaces.size(), text.size() + 1);
}

} // namespace
