#pragma once

#include "engine/core/Vectors.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Engine {

// Pixels in memory, from the bottom row to the top row. Red, green, blue and alpha have 8 bits each. The colors are not
// multiplied by alpha.
struct Picture {
    int width = 0, height = 0;
    std::vector<Color32> pixels;
};

struct Margins {
    float left = 0, bottom = 0, right = 0, top = 0;

    friend bool operator==(const Margins&, const Margins&) = default;
    float Horizontal() const { return left + right; }
    float Vertical() const { return bottom + top; }
};

// A picture for graphics: a packaged file, or pixels in memory.
struct Sprite {
    std::string name;
    Vector2 size;     // in canvas units
    Margins border;   // the edges that a sliced image does not stretch, in canvas units
    std::string path; // of the packaged file; empty if `picture` contains the pixels
    std::shared_ptr<const Picture> picture;
    unsigned version = 0;     // increase this number after changing the pixels, so that they are drawn again
    bool pointFilter = false; // enlarged pixels keep hard edges; set this before the sprite is shown
};
using SpritePtr = std::shared_ptr<const Sprite>;

} // namespace Engine
