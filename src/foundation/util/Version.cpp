#include "Version.h"

#include "engine/core/Text.h"

#include <array>
#include <charconv>

namespace Common {

std::optional<Version> Version::Parse(std::string_view text) {
    text = Engine::Trim(text);
    std::array<int, 4> parts{0, 0, -1, -1};
    const char* at = text.data();
    const char* end = at + text.size();
    for (std::size_t count = 0; count < parts.size(); ++count) {
        auto [next, error] = std::from_chars(at, end, parts[count]);
        if (error != std::errc() || parts[count] < 0)
            return std::nullopt;
        if (next == end)
            return count == 0 ? std::nullopt : std::optional(Version{parts[0], parts[1], parts[2], parts[3]});
        if (*next != '.')
            return std::nullopt;
        at = next + 1;
    }
    return std::nullopt;
}

std::string ToText(const Version& version) {
    auto text = std::to_string(version.major) + "." + std::to_string(version.minor);
    if (version.build >= 0)
        text += "." + std::to_string(version.build);
    if (version.build >= 0 && version.revision >= 0)
        text += "." + std::to_string(version.revision);
    return text;
}

} // namespace Common
