#pragma once

#include "engine/draw/PictureCodec.h"

#include <QImage>

namespace Platform {

class PictureCodec : public Engine::IPictureCodec {
public:
    std::optional<Engine::Picture> Decode(std::string_view file) override;
    std::optional<Engine::Vector2> SizeOf(std::string_view file) override;
    std::string EncodePng(const Engine::Picture& picture) override;

    // Decodes a PNG or JPEG file, recognised by its content. Other formats are refused, because their decoders may open
    // further files. Returns a null image for those and for broken files.
    static QImage Read(std::string_view file);
};

} // namespace Platform
