#pragma once

#include "engine/core/Vectors.h"

#include <string_view>

namespace Kinetra {

// The colours of an activity's screens.
struct ThemeData {
    Engine::Color Primary{1, 1, 1, 1}, Icon{0, 0, 0, 1}, Text{0, 0, 0, 1}, Background{0.5f, 0.5f, 0.5f, 1},
        ProgrammingCanvasBackground{0.5f, 0.5f, 0.5f, 1}, CompositeBlockEditingBackground{0.5f, 0.5f, 0.5f, 1};
};

// By the name of a colour scheme: "default", or a product's context. One that is unknown is reported, and plain.
ThemeData GetThemeData(std::string_view identifier);

} // namespace Kinetra
