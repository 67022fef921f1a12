#pragma once

#include "app/grid/DiscreteGrid.h"
#include "engine/scene/Object.h"

#include <string>

namespace Kinetra {

// Tiles in all cells that are free now, and far around the grid; a grid of the same size gets the same ones.
// They are the pictures in the background's folder, "mark" where no other fits; those whose names begin with "ground-"
// fill the lowest quarter. Whether there is such a folder.
bool AddBackgroundTiles(Engine::Object& content, const std::string& background, const CellMatrix& taken);

} // namespace Kinetra
