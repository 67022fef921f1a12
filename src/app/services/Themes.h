#pragma once

#include "engine/core/Vectors.h"

#include <string_view>

namespace Kinetra {

// The background colors of an activity's screens. Buttons look the same in all themes.
struct ThemeData {
    Engine::Color ProgrammingCanvasBackground{0.5f, 0.5f, 0.5f, 1},
        CompositeBlockEditingBackground{0.5f, 0.5f, 0.5f, 1};
};

// Returns the theme with this name: "default", or the `ContextId` of a product. If there is none, logs an error and
// returns a grey theme.
ThemeData GetThemeData(std::string_view identifier);

} // namespace Kinetra
