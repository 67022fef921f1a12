#pragma once

#include "engine/draw/Sprite.h"

#include <string>
#include <string_view>

// Flags and web addresses for the user's language.
namespace Kinetra {

// Returns the flag for a culture such as "en-US". If there is none, logs this and returns null.
Engine::SpritePtr FlagOf(std::string_view culture);

// Replaces the language and region in the path of a web address, such as "/en-us/". Throws a `std::invalid_argument` if
// the address contains none.
std::string LocalizedAddress(const std::string& address, std::string_view culture);

} // namespace Kinetra
