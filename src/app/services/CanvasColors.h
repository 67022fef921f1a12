#pragma once

#include "engine/core/Vectors.h"

// Colors of the programming canvas that don't depend on a theme. Nothing uses them at present.
namespace Kinetra::CanvasColors {

inline constexpr Engine::Color32 FreeplayBackground{210, 210, 210}, CompositeBlockBackground{192, 185, 169},
    UnsupportedDragDropzone{222, 0, 125};

} // namespace Kinetra::CanvasColors
