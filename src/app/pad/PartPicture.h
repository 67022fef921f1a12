#pragma once

#include "engine/draw/Renderer.h"
#include "engine/ui/Canvas.h"

namespace Kinetra {

// What lies in an area of the world on a canvas, hidden or not, as it looks now. None where nothing can draw.
Engine::SpritePtr PictureOf(Engine::Canvas& canvas, const Engine::Area& world, int width, int height,
                            std::uint32_t layers);
// An object with all below it, in pixels of the screen, and nothing of what is around.
Engine::SpritePtr PictureOf(Engine::Object& part, float scale = 1);

} // namespace Kinetra
