/*
 * Numbers the fonts that text uses, and caches and draws their glyphs. `NumberOf` has to come
 * first, because its result is the index that `OutlineOf` and `Draw` use without a range check.
 * `Draw` gets the glyph's area from `OutlineOf`, then either scales a color picture or fills the
 * outline in white.
 */
#include "Fonts.h"

#include <QGuiApplication>
#include <QPainter>

namespace Platform {

using Engine::Area;

namespace {
// Space around each glyph for its antialiased edge, in ems.
constexpr qreal margin = 0.06;
} // namespace

QFont Fonts::Named(const std::string& family, bool bold, bool italic) {
    QFont font;
    if (family.empty()) {
        font.setFamilies({"Manrope", QGuiApplication::font().family(), "Noto Color Emoji"});
        font.setWeight(bold ? QFont::ExtraBold : QFont::Medium);
    } else {
        font.setFamily(QString::fromStdString(family));
        font.setBold(bold);
    }
    font.setPixelSize(ShapingSize);
    font.setItalic(italic);
    // Hinting would fit the glyphs to the pixel grid at `ShapingSize`, which is wrong once they
    // are scaled.
    font.setHintingPreference(QFont::PreferNoHinting);
    return font;
}

std::uint32_t Fonts::NumberOf(const QRawFont& font) {
    // Equal fonts share a number. Fonts are only ever appended, so a number stays valid.
    auto known = numbers.constFind(font);
    if (known != numbers.constEnd())
        return *known;
    fonts.push_back({font, ColorGlyphs(font), {}});
    return numbers[font] = static_cast<std::uint32_t>(fonts.size() - 1);
}

const Fonts::Outline& Fonts::OutlineOf(std::uint32_t number, std::uint32_t glyph) {
    auto& [font, colors, outlines] = fonts[number];
    auto [place, isNew] = outlines.try_emplace(glyph);
    auto& outline = place->second;
    if (!isNew)
        return outline;
    // Emoji fonts have pictures instead of outlines. Asking Qt for an outline would make later emoji too narrow.
    if (!colors.HasPictures())
        outline.path = font.pathForGlyph(glyph);
    outline.path.setFillRule(Qt::WindingFill); // otherwise, letters have holes where their strokes overlap
    QRectF bounds = outline.path.boundingRect();
    qreal em = font.pixelSize();
    // Glyphs of picture fonts and spaces both have an empty path here. Their area comes from the
    // color tables, and is empty if these have no entry.
    outline.colored = bounds.isEmpty();
    if (outline.colored) {
        bounds = colors.Find(glyph).area;
    } else {
        // Flips the y axis and converts to ems. If an em is 128 pixels, a glyph from y = -96 to 0
        // gets y = 0 and height 0.75; the margin makes this -0.06 and 0.87.
        bounds = QRectF(bounds.left() / em, -bounds.bottom() / em, bounds.width() / em, bounds.height() / em);
        bounds.adjust(-margin, -margin, margin, margin);
    }
    outline.area = {static_cast<float>(bounds.x()), static_cast<float>(bounds.y()), static_cast<float>(bounds.width()),
                    static_cast<float>(bounds.height())};
    return outline;
}

QImage Fonts::Draw(std::uint32_t number, std::uint32_t glyph, QSize size) {
    auto& [area, path, colored] = OutlineOf(number, glyph);
    if (colored)
        return fonts[number]
            .colored.Find(glyph)
            .image.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
            .convertToFormat(QImage::Format_RGBA8888_Premultiplied);
    QImage image(size, QImage::Format_RGBA8888_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    qreal em = fonts[number].font.pixelSize();
    // The painter applies the translation to the path first: it moves the upper left corner of the
    // area to the origin. The scale then stretches the area to the image.
    painter.scale(size.width() / (area.width * em), size.height() / (area.height * em));
    painter.translate(-area.x * em, (area.y + area.height) * em);
    painter.fillPath(path, Qt::white);
    return image;
}

} // namespace Platform
