/*
 * Converts between encoded picture files and raw pixels, and finds out the size of picture files.
 * PNG and JPEG files are recognised by their first bytes and go through a `QImageReader`; when
 * only the size is wanted, anything else is tried as SVG. Decoding and encoding both mirror the
 * rows, because `QImage` starts at the top and `Picture` at the bottom.
 */
#include "PictureCodec.h"

#include <QBuffer>
#include <QImageReader>
#include <QXmlStreamReader>

namespace Platform {

using namespace Engine;

namespace {

// The result only points into `file`, so the characters must outlive it.
QByteArray Bytes(std::string_view file) {
    return QByteArray::fromRawData(file.data(), static_cast<qsizetype>(file.size()));
}

const char* FormatOf(std::string_view file) {
    return file.starts_with("\x89PNG") ? "png" : file.starts_with("\xFF\xD8") ? "jpg" : nullptr;
}

// Calls back with a `QImageReader` for the file, which must be a PNG or JPEG file.
template <class Use>
auto With(std::string_view file, Use use) {
    QByteArray bytes = Bytes(file);
    QBuffer buffer(&bytes);
    buffer.open(QIODevice::ReadOnly);
    QImageReader reader(&buffer, FormatOf(file));
    // Makes `read` apply the orientation stored in the file, but `size` still reports the size
    // before that.
    reader.setAutoTransform(true);
    return use(reader);
}

// Returns the size that the root element specifies, or else the size of its viewBox.
std::optional<Vector2> SizeOfSvg(std::string_view file) {
    QXmlStreamReader xml(Bytes(file));
    if (!xml.readNextStartElement() || xml.name() != QLatin1String("svg"))
        return std::nullopt;
    // Percentages and units other than px give 0, which leads to the viewBox: a width of 100% with
    // the viewBox "0 0 24 16" results in 24 x 16.
    auto length = [&](const char* name) {
        QString text = xml.attributes().value(QLatin1String(name)).toString();
        return text.endsWith('%') ? 0 : text.remove("px").toFloat();
    };
    Vector2 size{length("width"), length("height")};
    auto box = xml.attributes().value("viewBox").toString().replace(',', ' ').split(' ', Qt::SkipEmptyParts);
    if (box.size() == 4 && (size.x <= 0 || size.y <= 0))
        size = {box[2].toFloat(), box[3].toFloat()};
    return size.x > 0 && size.y > 0 ? std::optional(size) : std::nullopt;
}

} // namespace

QImage PictureCodec::Read(std::string_view file) {
    return FormatOf(file) ? With(file, [](QImageReader& reader) { return reader.read(); }) : QImage();
}

std::optional<Picture> PictureCodec::Decode(std::string_view file) {
    QImage image = Read(file).convertToFormat(QImage::Format_RGBA8888).mirrored();
    if (image.isNull())
        return std::nullopt;
    Picture picture{image.width(), image.height(), {}};
    picture.pixels.resize(static_cast<std::size_t>(picture.width) * picture.height);
    // Rows of four-byte pixels have no padding in a `QImage`, so a single copy covers the whole
    // picture.
    std::copy_n(image.constBits(), image.sizeInBytes(), reinterpret_cast<uchar*>(picture.pixels.data()));
    return picture;
}

std::optional<Vector2> PictureCodec::SizeOf(std::string_view file) {
    if (!FormatOf(file))
        return SizeOfSvg(file);
    QSize size = With(file, [](QImageReader& reader) {
        // This bit is set in all quarter turns, including 270 degrees and the mirrored ones. A
        // file that stores 400 x 300 pixels with such a turn is reported as 300 x 400.
        return reader.transformation() & QImageIOHandler::TransformationRotate90 ? reader.size().transposed()
                                                                                 : reader.size();
    });
    return size.isEmpty() ? std::nullopt : std::optional(Vector2{float(size.width()), float(size.height())});
}

std::string PictureCodec::EncodePng(const Picture& picture) {
    bool isOpaque = std::ranges::all_of(picture.pixels, [](Color32 pixel) { return pixel.a == 255; });
    // Opaque pictures are written without an alpha channel.
    QImage image(reinterpret_cast<const uchar*>(picture.pixels.data()), picture.width, picture.height,
                 4 * picture.width, isOpaque ? QImage::Format_RGBX8888 : QImage::Format_RGBA8888);
    QByteArray bytes;
    QBuffer buffer(&bytes);
    buffer.open(QIODevice::WriteOnly);
    if (!image.mirrored().save(&buffer, "PNG"))
        throw std::runtime_error("The picture cannot be written.");
    return bytes.toStdString();
}

} // namespace Platform
