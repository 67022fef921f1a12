/*
 * Loads flags by culture and swaps the culture in the path of web addresses.
 */
#include "Languages.h"

#include "engine/draw/Assets.h"

#include <regex>
#include <stdexcept>

namespace Kinetra {

Engine::SpritePtr FlagOf(std::string_view culture) {
    return Engine::LoadSprite("flags/" + std::string(culture) + ".svg");
}

std::string LocalizedAddress(const std::string& address, std::string_view culture) {
    static const std::regex segment("/[a-z]{2}-[a-zA-Z]{2,3}/");
    std::smatch match;
    if (!std::regex_search(address, match, segment))
        throw std::invalid_argument("Expected uri with embedded 'language-region' specifier name. Received: " +
                                    address);
    std::string old = match.str(), replacement = "/" + std::string(culture) + "/", result = address;
    // Also replaces later occurrences of the first match. The search goes on behind the
    // replacement, because replacing "/en-us/" with itself would otherwise never end.
    for (auto at = result.find(old); at != result.npos; at = result.find(old, at + replacement.size()))
        result.replace(at, old.size(), replacement);
    return result;
}

} // namespace Kinetra
