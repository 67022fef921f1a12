#pragma once

#include "engine/core/Vectors.h"

#include <optional>
#include <string>
#include <string_view>

namespace Engine {

// "#RRGGBB" or "#RRGGBBAA"; nothing else is a colour.
std::optional<Color32> ParseColor(std::string_view text);

// "#RRGGBBAA", in upper case.
std::string ColorText(Color32 color);

} // namespace Engine
