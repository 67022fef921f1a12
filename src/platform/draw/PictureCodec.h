#pragma once

#include "engine/draw/PictureCodec.h"

#include <QImage>

namespace Platform {

class PictureCodec : public Engine::IPictureCodec {
public:
    std::optional<Engine::Picture> Decode(std::string_view file) override;
    std::optional<Engine::Vector2> SizeOf(std::string_view file) override;
    std::string EncodePng(const Engine::Picture& picture) override;

    // Only PNG and JPEG, by their content: other kinds can make their reader open more files. Null when it is broken.
    static QImage Read(std::string_view file);
};

} // namespace Platform
