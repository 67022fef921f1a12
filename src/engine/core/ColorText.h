#pragma once

#include "engine/core/Vectors.h"

#include <optional>
#include <string>
#include <string_view>

namespace Engine {

// Accepts "#RRGGBB" and "#RRGGBBAA". Returns null for anything else.
std::optional<Color32> ParseColor(std::string_view text);

// Returns "#RRGGBBAA", in upper case.
std::string ColorText(Color32 color);

} // namespace Engine
