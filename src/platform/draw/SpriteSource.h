#pragma once

#include "engine/draw/Sprite.h"

#include <QImage>

namespace Platform {

struct SpriteImage {
    QImage image;         // premultiplied; null when the file is missing or broken
    bool whole = true;    // a larger one would show no more
    bool upwards = false; // the first row is the lowest
};

// The sprite's picture for being shown in that many pixels. Vector pictures are drawn in exactly this size. Any thread
// may call this.
SpriteImage DrawSprite(const Engine::Sprite& sprite, QSize wanted);

} // namespace Platform
