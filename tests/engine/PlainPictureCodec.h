#pragma once

#include "engine/core/Vectors.h"
#include "engine/draw/PictureCodec.h"

#include <cstdio>

// Reads and writes pictures in a simple format: the size as text, then the pixels as they lie in memory (for example
// "2x1 " and eight bytes). A file without pixels is a white picture.
class PlainPictureCodec : public Engine::IPictureCodec {
public:
    PlainPictureCodec() { SetCurrent(this); }
    ~PlainPictureCodec() override { SetCurrent(nullptr); }

    std::optional<Engine::Picture> Decode(std::string_view file) override {
        auto size = SizeOf(file);
        if (!size)
            return std::nullopt;
        Engine::Picture picture{static_cast<int>(size->x), static_cast<int>(size->y), {}};
        picture.pixels.resize(static_cast<std::size_t>(picture.width * picture.height));
        auto pixels = file.substr(std::min(file.size(), file.find(' ') + 1));
        if (file.find(' ') != file.npos && pixels.size() == picture.pixels.size() * sizeof(Engine::Color32))
            std::copy(pixels.begin(), pixels.end(), reinterpret_cast<char*>(picture.pixels.data()));
        return picture;
    }
    std::optional<Engine::Vector2> SizeOf(std::string_view file) override {
        int width = 0, height = 0;
        if (std::sscanf(std::string(file.substr(0, 20)).c_str(), "%dx%d", &width, &height) != 2)
            return std::nullopt;
        return Engine::Vector2{static_cast<float>(width), static_cast<float>(height)};
    }
    std::string EncodePng(const Engine::Picture& picture) override {
        return std::to_string(picture.width) + "x" + std::to_string(picture.height) + " " +
               std::string(reinterpret_cast<const char*>(picture.pixels.data()),
                           picture.pixels.size() * sizeof(Engine::Color32));
    }
};
