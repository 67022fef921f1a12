#pragma once

#include "engine/draw/Sprite.h"

#include <QImage>

namespace Platform {

struct SpriteImage {
    QImage image;         // premultiplied; null when the file is missing or broken
    bool whole = true;    // false if a larger image of the sprite would show more detail
    bool upwards = false; // the rows of pixels are stored from bottom to top
};

// Returns the sprite's picture for display at the wanted size, in pixels. Vector pictures get exactly this size, others
// may stay smaller or larger. Any thread may call this.
SpriteImage DrawSprite(const Engine::Sprite& sprite, QSize wanted);

} // namespace Platform
