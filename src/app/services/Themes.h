#pragma once

#include "engine/core/Vectors.h"

#include <string_view>

namespace Kinetra {

// The mats of an activity's screens; their buttons look alike everywhere.
struct ThemeData {
    Engine::Color ProgrammingCanvasBackground{0.5f, 0.5f, 0.5f, 1},
        CompositeBlockEditingBackground{0.5f, 0.5f, 0.5f, 1};
};

// The theme with that name: "default", or a product's context. An unknown one is reported, and plain.
ThemeData GetThemeData(std::string_view identifier);

} // namespace Kinetra
