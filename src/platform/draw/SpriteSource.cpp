/*
 * Turns a sprite into premultiplied RGBA pixels. Pixels in memory take precedence over the asset
 * at the sprite's path, which is either rendered as SVG or decoded as a picture file.
 */
#include "SpriteSource.h"

#include "PictureCodec.h"
#include "engine/services/Storage.h"

#include <QPainter>
#include <QSvgRenderer>

namespace Platform {

using namespace Engine;

namespace {
constexpr auto format = QImage::Format_RGBA8888_Premultiplied;
}

SpriteImage DrawSprite(const Sprite& sprite, QSize wanted) {
    if (auto& picture = sprite.picture) {
        // `QImage` wraps the memory without knowing its length, so a buffer that is too short has
        // to be rejected first.
        if (picture->pixels.size() < static_cast<std::size_t>(picture->width) * picture->height)
            return {};
        QImage image(reinterpret_cast<const uchar*>(picture->pixels.data()), picture->width, picture->height,
                     4 * picture->width, QImage::Format_RGBA8888);
        // The conversion also copies the pixels, so the result does not depend on the sprite's
        // memory.
        return {image.convertToFormat(format), true, true};
    }

    auto file = ReadAsset(sprite.path);
    if (!file)
        return {};
    if (sprite.path.ends_with(".svg")) {
        QSvgRenderer svg(QByteArray::fromRawData(file->data(), static_cast<qsizetype>(file->size())));
        if (!svg.isValid())
            return {};
        QImage image(wanted, format);
        image.fill(Qt::transparent);
        QPainter painter(&image);
        svg.setAspectRatioMode(Qt::IgnoreAspectRatio);
        svg.render(&painter, QRectF(QPointF(), wanted));
        return {image, false};
    }

    QImage image = PictureCodec::Read(*file);
    // Only pictures at least twice as large in both directions are shrunk. If 100 x 100 is wanted,
    // 200 x 200 is scaled down, but 300 x 150 stays whole.
    bool whole = image.width() < 2 * wanted.width() || image.height() < 2 * wanted.height();
    if (!whole)
        image = image.scaled(wanted, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    return {image.convertToFormat(format), whole};
}

} // namespace Platform
