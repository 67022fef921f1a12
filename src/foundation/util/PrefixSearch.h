#pragma once

#include <algorithm>
#include <span>
#include <string>
#include <string_view>

namespace Common {

// Returns the texts of a sorted list that begin with the prefix. A text that equals the prefix is only included if
// `includeExact` is true.
inline std::span<const std::string> PrefixRange(std::string_view prefix, std::span<const std::string> sorted,
                                                bool includeExact) {
    auto begin = includeExact ? std::ranges::lower_bound(sorted, prefix) : std::ranges::upper_bound(sorted, prefix);
    auto end = std::partition_point(begin, sorted.end(), [&](auto& text) { return text.starts_with(prefix); });
    return {begin, end};
}

} // namespace Common
