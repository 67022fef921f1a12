#include "Fonts.h"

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
    QFont font;
    if (family.empty())
        font.setFamilies({"Lato", QGuiApplication::font().family(), "Noto Color Emoji"});
    else
        font.setFamily(QString::fromStdString(family));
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
    fonts.push_back({font, ColorGlyphs(font)});
    return numbers[font] = static_cast<std::uint32_t>(fonts.size() - 1);
}

Fonts::Outline Fonts::OutlineOf(std::uint32_t number, std::uint32_t glyph) const {
    auto& font = fonts[number].font;
    QRectF bounds = font.pathForGlyph(glyph).boundingRect();
    if (bounds.isEmpty()) {
        auto area = fonts[number].colored.Find(glyph).area;
        return {{static_cast<float>(area.x()), static_cast<float>(area.y()), static_cast<float>(area.width()),
                 static_cast<float>(area.height())},
                true};
    }
    qreal em = font.pixelSize();
    return {{static_cast<float>(bounds.left() / em - margin), static_cast<float>(-bounds.bottom() / em - margin),
             static_cast<float>(bounds.width() / em + 2 * margin),
             static_cast<float>(bounds.height() / em + 2 * margin)}};
}

QImage Fonts::Draw(std::uint32_t number, std::uint32_t glyph, QSize size) const {
    auto& font = fonts[number].font;
    auto [area, colored] = OutlineOf(number, glyph);
    if (colored)
        return fonts[number]
            .colored.Find(glyph)
            .image.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
            .convertToFormat(QImage::Format_RGBA8888_Premultiplied);
    QImage image(size, QImage::Format_RGBA8888_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    qreal em = font.pixelSize();
    painter.scale(size.width() / (area.width * em), size.height() / (area.height * em));
    painter.translate(-area.x * em, (area.y + area.height) * em);
    painter.fillPath(font.pathForGlyph(glyph), Qt::white);
    return image;
}

} // namespace Platform
