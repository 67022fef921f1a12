#pragma once

#include "Sprite.h"

#include <optional>
#include <string_view>

namespace Engine {

// Turns picture files into pixels and back. The device implements it.
class IPictureCodec {
public:
    virtual ~IPictureCodec() = default;

    // Returns the pixels of a PNG or JPEG file, or null if it is broken.
    virtual std::optional<Picture> Decode(std::string_view file) = 0;
    // Returns the size of the picture without decoding it. This also works for SVG files.
    virtual std::optional<Vector2> SizeOf(std::string_view file) = 0;
    virtual std::string EncodePng(const Picture& picture) = 0;

    static IPictureCodec& Current();
    static void SetCurrent(IPictureCodec* codec);
};

} // namespace Engine
