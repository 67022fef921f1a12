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

// The system's fonts by the numbers that glyphs carry.
class Fonts {
public:
    // Texts are shaped in this size, in pixels, and scaled from there: so a text has the same breaks at any size.
    static constexpr int ShapingSize = 128;

    static QFont Named(const std::string& family, bool bold, bool italic);

    std::uint32_t NumberOf(const QRawFont& font);

    // The glyph's picture lies in this area, in ems as seen from its origin; it is empty for a space.
    struct Outline {
        Engine::Area area;
        QPainterPath path;    // in the font's pixels, y down
        bool colored = false; // it brings its own colours
    };
    const Outline& OutlineOf(std::uint32_t font, std::uint32_t glyph);

    // The outline's area, that many pixels large; white unless it is coloured.
    QImage Draw(std::uint32_t font, std::uint32_t glyph, QSize size);

private:
    struct Font {
        QRawFont font;
        ColorGlyphs colored;
        std::unordered_map<std::uint32_t, Outline> outlines; // reading one takes longer than drawing it
    };
    std::vector<Font> fonts;
    QHash<QRawFont, std::uint32_t> numbers;
};

} // namespace Platform
