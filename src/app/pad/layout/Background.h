#pragma once

#include "app/grid/DiscreteGrid.h"
#include "engine/scene/Object.h"

#include <string>

namespace Kinetra {

// Fills the free cells, and a wide area around the grid, with random tiles. The same grid always gets the same tiles.
// The tiles are the pictures in the folder "pad/backgrounds/<background>". Pictures whose names begin with "ground-"
// fill the lowest quarter. "mark.svg" fills cells where no other tile fits. Returns false if there is no such folder.
bool AddBackgroundTiles(Engine::Object& content, const std::string& background, const CellMatrix& taken);

} // namespace Kinetra
