#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <string_view>

// Named rounding functions, and conversions between numbers and text. Nothing here depends on the locale.
namespace Engine {

// Converts a number to an integer type and clamps it to the type's range. NaN becomes 0.
template <class Integer = int>
constexpr Integer Saturate(double value) {
    if (!(value == value))
        return 0;
    if (value <= static_cast<double>(std::numeric_limits<Integer>::min()))
        return std::numeric_limits<Integer>::min();
    if (value >= static_cast<double>(std::numeric_limits<Integer>::max()))
        return std::numeric_limits<Integer>::max();
    return static_cast<Integer>(value);
}

template <class Integer = int>
constexpr Integer Truncate(double value) {
    return Saturate<Integer>(value);
}

template <class Integer = int>
Integer RoundHalfToEven(double value) {
    return Saturate<Integer>(std::nearbyint(value));
}

template <class Integer = int>
Integer RoundHalfAwayFromZero(double value) {
    return Saturate<Integer>(std::round(value));
}

template <class Integer = int>
Integer Floor(double value) {
    return Saturate<Integer>(std::floor(value));
}

template <class Integer = int>
Integer Ceiling(double value) {
    return Saturate<Integer>(std::ceil(value));
}

// Returns the fewest digits that read back as the same value: 0.1, never 0.10000000149011612. Only very large and very
// small values have an exponent: 1E-05.
std::string ShortestText(float value);
std::string ShortestText(double value);

// Converts a float to the double that looks the same as a text: 0.1f becomes 0.1. A cast would return
// 0.10000000149011612.
double Widen(float value);

// Converts a text to a number. Returns null unless the whole text is a number.
std::optional<std::int64_t> ParseInteger(std::string_view text);
std::optional<double> ParseNumber(std::string_view text);

} // namespace Engine
