#include "ColorGlyphs.h"

#include <QtEndian>

namespace Platform {

namespace {

// Reads a big-endian number from a font table. Returns 0 beyond the table's end.
template <class T>
T At(const QByteArray& table, qsizetype offset) {
    return offset >= 0 && offset + qsizetype(sizeof(T)) <= table.size() ? qFromBigEndian<T>(table.constData() + offset)
                                                                        : T();
}

constexpr int firstSize = 8, rangeRecord = 8;

} // namespace

ColorGlyphs::ColorGlyphs(const QRawFont& font) : places(font.fontTable("CBLC")), pictures(font.fontTable("CBDT")) {}

ColorGlyphs::Glyph ColorGlyphs::Find(quint32 glyph) const {
    // Only supports the tables of common emoji fonts: one bitmap size, 32-bit offsets (index format 1), and PNG images
    // with small or big metrics (image formats 17 and 18).
    qsizetype ranges = At<quint32>(places, firstSize);
    auto rangeCount = At<quint32>(places, firstSize + 8);
    // Uses the height of a line, from ascender to descender, as the size of an em, because Qt does the same for these
    // glyphs.
    int pixelsPerEm = At<qint8>(places, firstSize + 16) - At<qint8>(places, firstSize + 17);
    for (quint32 i = 0; i < rangeCount && pixelsPerEm > 0; ++i) {
        qsizetype range = ranges + qsizetype(i) * rangeRecord;
        if (range >= places.size())
            break;
        auto first = At<quint16>(places, range), last = At<quint16>(places, range + 2);
        if (glyph < first || glyph > last)
            continue;
        qsizetype table = ranges + At<quint32>(places, range + 4);
        auto kind = At<quint16>(places, table + 2);
        if (At<quint16>(places, table) != 1 || (kind != 17 && kind != 18))
            break;
        qsizetype picture =
            qsizetype(At<quint32>(places, table + 4)) + At<quint32>(places, table + 8 + 4 * qsizetype(glyph - first));
        qreal height = At<quint8>(pictures, picture), width = At<quint8>(pictures, picture + 1);
        qreal left = At<qint8>(pictures, picture + 2), top = At<qint8>(pictures, picture + 3);
        qsizetype data = picture + (kind == 17 ? 5 : 8);
        auto image = QImage::fromData(pictures.mid(data + 4, At<quint32>(pictures, data)), "PNG");
        return {image,
                QRectF(left / pixelsPerEm, (top - height) / pixelsPerEm, width / pixelsPerEm, height / pixelsPerEm)};
    }
    return {};
}

} // namespace Platform
