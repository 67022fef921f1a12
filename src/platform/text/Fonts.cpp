#include "Fonts.h"

#include <QGlyphRun>
#include <QGuiApplication>
#include <QPainter>
#include <QPainterPath>

namespace Platform {

using Engine::Area;

namespace {
// Room for the soft edge, in ems.
constexpr qreal margin = 0.06;
} // namespace

QFont Fonts::Named(const std::string& family, bool bold, bool italic) {
    QFont font = family.empty() ? QGuiApplication::font() : QFont(QString::fromStdString(family));
    font.setPixelSize(ShapingSize);
    font.setBold(bold);
    font.setItalic(italic);
    font.setHintingPreference(QFont::PreferNoHinting);
    return font;
}

std::uint32_t Fonts::NumberOf(const QRawFont& font) {
    auto known = numbers.constFind(font);
    if (known != numbers.constEnd())
        return *known;
    fonts.push_back(font);
    return numbers[font] = static_cast<std::uint32_t>(fonts.size() - 1);
}

Fonts::Outline Fonts::OutlineOf(std::uint32_t number, std::uint32_t glyph) const {
    auto& font = fonts[number];
    QRectF bounds = font.pathForGlyph(glyph).boundingRect();
    bool colored = bounds.isEmpty();
    if (colored)
        bounds = font.boundingRect(glyph);
    if (bounds.isEmpty())
        return {};
    qreal em = font.pixelSize();
    return {{static_cast<float>(bounds.left() / em - margin), static_cast<float>(-bounds.bottom() / em - margin),
             static_cast<float>(bounds.width() / em + 2 * margin),
             static_cast<float>(bounds.height() / em + 2 * margin)},
            colored};
}

QImage Fonts::Draw(std::uint32_t number, std::uint32_t glyph, QSize size) const {
    auto& font = fonts[number];
    auto [area, colored] = OutlineOf(number, glyph);
    QImage image(size, QImage::Format_RGBA8888_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    qreal em = font.pixelSize();
    painter.scale(size.width() / (area.width * em), size.height() / (area.height * em));
    painter.translate(-area.x * em, (area.y + area.height) * em);
    if (!colored) {
        painter.fillPath(font.pathForGlyph(glyph), Qt::white);
        return image;
    }
    QGlyphRun run;
    run.setRawFont(font);
    run.setGlyphIndexes({glyph});
    run.setPositions({QPointF(0, 0)});
    painter.drawGlyphRun({0, 0}, run);
    return image;
}

} // namespace Platform
