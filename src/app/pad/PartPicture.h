#pragma once

#include "engine/draw/Renderer.h"
#include "engine/ui/Canvas.h"

namespace Kinetra {

// Renders an area of a canvas as it looks now, even if something covers it on the screen. Returns null if rendering
// fails.
Engine::SpritePtr PictureOf(Engine::Canvas& canvas, const Engine::Area& world, int width, int height,
                            std::uint32_t layers);
// Renders an object and its children without anything around them. At a scale of 1, the picture is as large as the
// object on the screen.
Engine::SpritePtr PictureOf(Engine::Object& part, float scale = 1);

} // namespace Kinetra
