#pragma once

#include "ColorGlyphs.h"
#include "engine/core/Vectors.h"

#include <QFont>
#include <QHash>
#include <QImage>
#include <QPainterPath>
#include <QRawFont>

#include <unordered_map>
#include <vector>

namespace Platform {

// The system's fonts. Each has a number, which `Engine::Glyph` refers to.
class Fonts {
public:
    // All texts are shaped at this size, in pixels, and then scaled. So their lines break at the same places at any
    // size.
    static constexpr int ShapingSize = 128;

    static QFont Named(const std::string& family, bool bold, bool italic);

    std::uint32_t NumberOf(const QRawFont& font);

    // The shape of a glyph. `area` is its bounding box in ems, relative to the glyph's origin, and is empty for a
    // space.
    struct Outline {
        Engine::Area area;
        QPainterPath path;    // in pixels at the size of the font; y points down
        bool colored = false; // the glyph is a colored picture or a space, so `path` is empty
    };
    const Outline& OutlineOf(std::uint32_t font, std::uint32_t glyph);

    // Draws the glyph's area at the given size, in pixels. The glyph is white unless it has its own colors.
    QImage Draw(std::uint32_t font, std::uint32_t glyph, QSize size);

private:
    struct Font {
        QRawFont font;
        ColorGlyphs colored;
        // Outlines are cached, because reading an outline takes longer than drawing it.
        std::unordered_map<std::uint32_t, Outline> outlines;
    };
    std::vector<Font> fonts;
    QHash<QRawFont, std::uint32_t> numbers;
};

} // namespace Platform
