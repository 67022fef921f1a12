#pragma once

#include <compare>
#include <optional>
#include <string>
#include <string_view>

namespace Common {

// A version with two to four parts, separated by dots. A missing part is lower than any number: 1.5.0 < 1.5.0.0.
struct Version {
    int major = 0, minor = 0, build = -1, revision = -1;

    friend auto operator<=>(const Version&, const Version&) = default;
    static std::optional<Version> Parse(std::string_view text);
};

std::string ToText(const Version& version);

} // namespace Common
