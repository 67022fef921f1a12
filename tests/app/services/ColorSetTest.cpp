/*
 * Tests how a pair of colours is written to JSON, read back, compared and parsed, with alpha
 * filled in where it is left out.
 */
#include "app/services/ColorSet.h"

#include <gtest/gtest.h>

using namespace Kinetra;

TEST(ColorSet, IsStoredAsTextsAndComparedByColour) {
    ColorSet colors;
    colors.SetPrimary({1, 0, 0, 1});
    // 0.5 * 255 is 127.5 and must be stored as 80 in hexadecimal, 128, so halves round up.
    colors.SetSecondary({0, 0.5f, 1, 0});
    EXPECT_EQ(Common::SerializeToJson(colors, {.compact = true}), R"({"primary":"#FF0000FF","secondary":"#0080FF00"})");

    auto stored = Common::DeserializeJson<ColorSet>(R"({"primary": "#ff0000", "secondary": "#0080FF00"})");
    EXPECT_EQ(stored, colors);
    stored.secondaryString = "#0080FF01";
    EXPECT_FALSE(stored == colors);
}

TEST(ColorSet, WhatIsNoColourIsTransparentBlack) {
    for (auto text : {"", "red", "#12345", "#GG0000FF", "FF0000FF", "#FF0000FF0"})
        EXPECT_EQ((ColorSet{text, ""}.Primary()), (Engine::Color{0, 0, 0, 0})) << text;
}
