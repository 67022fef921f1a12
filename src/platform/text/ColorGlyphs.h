#pragma once

#include <QImage>
#include <QRawFont>

namespace Platform {

// The pictures of a font that brings its own colours, as emoji fonts do; Qt lays them out but does not draw them
// everywhere.
class ColorGlyphs {
public:
    explicit ColorGlyphs(const QRawFont& font);

    struct Glyph {
        QImage image;
        QRectF area; // in ems as seen from the origin, y up
    };
    // Without an image when there is none.
    Glyph Find(quint32 glyph) const;

private:
    QByteArray places, pictures;
};

} // namespace Platform
