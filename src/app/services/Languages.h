#pragma once

#include "engine/draw/Sprite.h"

#include <string>
#include <string_view>

namespace Kinetra {

// Returns the flag for a culture such as "en-US". If the flag is missing, logs this and returns null.
Engine::SpritePtr FlagOf(std::string_view culture);

// Inserts `culture` into a web address, in place of the language and region in its path, such as "/en-us/". Throws a
// `std::invalid_argument` if the path contains no language and region.
std::string LocalizedAddress(const std::string& address, std::string_view culture);

} // namespace Kinetra
