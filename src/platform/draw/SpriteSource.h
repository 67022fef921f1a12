#pragma once

#include "engine/draw/Sprite.h"

#include <QImage>

namespace Platform {

struct SpriteImage {
    QImage image;         // premultiplied; null when the file is missing or broken
    bool whole = true;    // a larger image would show no more detail
    bool upwards = false; // the first row is the lowest
};

// Returns the sprite's picture for display at the wanted size, in pixels. Vector pictures get exactly this size, others
// may stay smaller or larger. Any thread may call this.
SpriteImage DrawSprite(const Engine::Sprite& sprite, QSize wanted);

} // namespace Platform
