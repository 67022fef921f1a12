#pragma once

#include "DrawList.h"

#include <limits>
#include <memory>
#include <string>
#include <vector>

namespace Engine {

struct TextStyle {
    std::string font{}; // a family of the system; empty: the app's own
    float size = 24;
    bool bold = false, italic = false;
    // Only then are <b>, <size>, <color>, <br> and <link> obeyed. Texts from users, hubs or shared projects never are.
    bool rich = false;
    bool wrap = true;
    bool edited = false; // it tells where a cursor can stand
    float lineSpacing = 1;
    Vector2 align = Place::TopLeft; // of the text in its rectangle, and of its lines

    friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

// What a glyph has as its colour when no tag gives it another.
inline constexpr Color32 TextColor{0, 0, 0, 0};

struct ShapedText {
    struct Link {
        std::string target;
        std::vector<Area> areas;
    };
    Vector2 size; // that the text takes up; its lines are aligned within it
    std::vector<Glyph>
        glyphs; // as seen from the upper left corner, y up; tags give some a colour, others have `TextColor`
    std::vector<Link> links;
    // Where the cursor stands before each byte of the text and after the last one (lower end, as the glyphs). Only an
    // edited text has more than the first.
    std::vector<Vector2> cursorPlaces;
    float lineHeight = 0;
};

// Turns texts into placed glyphs, at once. The device's knows all scripts; tests use one with fixed widths.
class ITextShaper {
public:
    virtual ~ITextShaper() = default;

    // Lines break at `width` when the style wraps; without a limit it is infinite.
    virtual std::shared_ptr<const ShapedText> Shape(const std::string& text, const TextStyle& style, float width) = 0;

    static ITextShaper& Current();
    static void SetCurrent(ITextShaper* shaper);
};

// The same from the current shaper, which is asked once only for a text that comes again soon.
std::shared_ptr<const ShapedText> ShapeText(const std::string& text, const TextStyle& style,
                                            float width = std::numeric_limits<float>::infinity());

} // namespace Engine
