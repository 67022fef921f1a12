#pragma once

#include "Sprite.h"

#include <string_view>

// Packaged content, found by its path in the package. The package's `catalogue.txt` lists the borders of sprites (one
// number for all sides, or left,bottom,right,top) and the labels that `AssetsWithLabel` looks for:
//
//     border=20 ui/panel.svg
//     label=Soundbank sounds/farm animals.json
namespace Engine {

// Returns a packaged sprite, which all callers share for as long as one of them holds it. If it is missing or broken,
// logs a warning and returns null.
SpritePtr LoadSprite(const std::string& path);

// Returns the paths of all files with this label, in the order of the catalogue.
std::vector<std::string> AssetsWithLabel(std::string_view label);
// Returns the sorted paths of the files directly in this folder.
std::vector<std::string> AssetsInFolder(std::string_view folder);

// Makes a sprite from pixels that were made in code or read from a user's file.
std::shared_ptr<Sprite> MakeSprite(Picture picture);

} // namespace Engine
