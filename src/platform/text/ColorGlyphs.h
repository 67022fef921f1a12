#pragma once

#include <QImage>
#include <QRawFont>

namespace Platform {

// Reads the glyph pictures of color fonts, such as emoji fonts. Qt lays these glyphs out, but does not draw them on
// every system.
class ColorGlyphs {
public:
    explicit ColorGlyphs(const QRawFont& font);

    bool HasPictures() const { return !pictures.isEmpty(); }

    struct Glyph {
        QImage image;
        QRectF area; // in ems, relative to the origin of the glyph; y points up
    };
    // The image is null if the font has no picture for the glyph.
    Glyph Find(quint32 glyph) const;

private:
    QByteArray places, pictures;
};

} // namespace Platform
