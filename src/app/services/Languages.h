#pragma once

#include "engine/draw/Sprite.h"

#include <string>
#include <string_view>

// What depends on a language besides the texts.
namespace Kinetra {

// The flag for the name of a culture; one without a flag is reported.
Engine::SpritePtr FlagOf(std::string_view culture);

// A web address with a language and region in its path, such as "/en-us/", for another language. Fails with a
// `std::invalid_argument` when it has none.
std::string LocalizedAddress(const std::string& address, std::string_view culture);

} // namespace Kinetra
