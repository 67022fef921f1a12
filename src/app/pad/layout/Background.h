#pragma once

#include "app/grid/DiscreteGrid.h"
#include "engine/scene/Object.h"

#include <string>

namespace Kinetra {

// Fills the free cells, and a wide area around the grid, with random tiles. The same grid always gets the same ones.
// The tiles are the pictures in the folder "pad/backgrounds/<background>". Those whose names begin with "ground-" fill
// the lowest quarter, and "mark" fills cells where no other one fits. Returns false if there is no such folder.
bool AddBackgroundTiles(Engine::Object& content, const std::string& background, const CellMatrix& taken);

} // namespace Kinetra
