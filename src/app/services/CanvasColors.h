#pragma once

#include "engine/core/Vectors.h"

// The colours of the programming canvas where a theme says nothing.
namespace Kinetra::CanvasColors {

inline constexpr Engine::Color32 FreeplayBackground{210, 210, 210}, CompositeBlockBackground{192, 185, 169},
    UnsupportedDragDropzone{222, 0, 125};

} // namespace Kinetra::CanvasColors
