#pragma once

#include "DrawList.h"

#include <limits>
#include <memory>
#include <string>
#include <vector>

namespace Engine {

struct TextStyle {
    std::string font{}; // a font family of the system; empty for the app's own font
    float size = 24;
    bool bold = false, italic = false;
    // Whether <b>, <size>, <color>, <br> and <link> are tags. Never set this for texts from users, hubs or shared
    // projects, because they could contain tags, too, such as links.
    bool rich = false;
    bool wrap = true;
    bool edited = false; // for text fields: also calculates where the cursor can be
    float lineSpacing = 1;
    Vector2 align = Place::TopLeft; // aligns the text in its rectangle, and the lines in the text

    friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

// Marks glyphs whose color is not set by a tag. They get the color of the whole text.
inline constexpr Color32 TextColor{0, 0, 0, 0};

struct ShapedText {
    struct Link {
        std::string target;
        std::vector<Area> areas;
    };
    Vector2 size;              // of the whole text; its lines are aligned within it
    std::vector<Glyph> glyphs; // relative to the upper left corner, y up
    std::vector<Link> links;
    // Where the lower end of the text cursor can be: before each byte of the text, and after the last byte. The
    // positions are relative to the upper left corner. Without `TextStyle::edited`, the list may only contain the first
    // position.
    std::vector<Vector2> cursorPlaces;
    float lineHeight = 0;
};

// Turns texts into positioned glyphs. The device's text shaper also supports complex scripts, such as Arabic. Tests can
// use a simple text shaper instead, which makes all characters equally wide.
class ITextShaper {
public:
    virtual ~ITextShaper() = default;

    // Calculates the position of each glyph. If `style.wrap` is set, lines are broken so that they fit into `width`,
    // which may be infinite.
    virtual std::shared_ptr<const ShapedText> Shape(const std::string& text, const TextStyle& style, float width) = 0;

    static ITextShaper& Current();
    static void SetCurrent(ITextShaper* shaper);
};

// Shapes a text with the current text shaper, and caches recent results.
std::shared_ptr<const ShapedText> ShapeText(const std::string& text, const TextStyle& style,
                                            float width = std::numeric_limits<float>::infinity());

} // namespace Engine
