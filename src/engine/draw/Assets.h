#pragma once

#include "Sprite.h"

#include <string_view>

// Packaged content by its path below the package. The package's `catalogue.txt` says what a path cannot tell:
//
//     border=20 ui/panel.svg                  (or left,bottom,right,top)
//     label=Soundbank sounds/farm animals.json
namespace Engine {

// The sprite with its size; shared while somebody holds it. A missing or broken one is reported, and none.
SpritePtr LoadSprite(const std::string& path);

// Paths, in the order of the catalogue.
std::vector<std::string> AssetsWithLabel(std::string_view label);
// Paths, sorted; of the files directly in the folder.
std::vector<std::string> AssetsInFolder(std::string_view folder);

// A sprite of pixels made in code or read from a file of the user's.
std::shared_ptr<Sprite> MakeSprite(Picture picture);

} // namespace Engine
