/*
 * Converts numbers to text and back. Parsing succeeds only if the reader stops exactly at the end
 * of the text. Floats are written by way of `Widen`, so that they get the few digits that identify
 * a float and not those of the nearest double.
 */
#include "Numbers.h"

#include <algorithm>
#include <charconv>
#include <locale>
#include <sstream>

namespace Engine {

namespace {

template <class Number>
std::from_chars_result Read(const char* text, const char* end, Number& value) {
#ifndef __cpp_lib_to_chars
    // Reads floating-point numbers with a stream, because `std::from_chars` cannot read them on tablets and phones.
    if constexpr (std::is_floating_point_v<Number>) {
        std::istringstream stream(std::string(text, end));
        stream.imbue(std::locale::classic());
        if (!(stream >> std::noskipws >> value))
            return {text, std::errc::invalid_argument};
        // At the end of the text `tellg` would return -1, so `end` is returned directly.
        return {stream.eof() ? end : text + stream.tellg(), {}};
    } else
#endif
        return std::from_chars(text, end, value);
}

template <class Number>
std::optional<Number> Parse(std::string_view text) {
    // `std::from_chars` accepts no plus sign: "+5" becomes "5", but "+-5" keeps its plus and is
    // rejected.
    if (text.starts_with('+') && !text.starts_with("+-"))
        text.remove_prefix(1);
    Number value{};
    auto [end, error] = Read(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size())
        return std::nullopt;
    return value;
}

} // namespace

std::string ShortestText(float value) {
    return ShortestText(Widen(value));
}

std::string ShortestText(double value) {
    double size = std::abs(value);
    bool plain = size == 0 || (size >= 1e-4 && size < 1e15);
    // The longest result has 24 characters: a sign, 17 digits, a point and an exponent such as
    // e-308.
    char text[32];
    char* end =
        std::to_chars(text, text + sizeof text, value, plain ? std::chars_format::fixed : std::chars_format::scientific)
            .ptr;
    std::replace(text, end, 'e', 'E');
    return std::string(text, end);
}

double Widen(float value) {
    if (!std::isfinite(value))
        return value;
    char text[32];
    // The shortest text of 0.1f is 0.1, which is then read as a double.
    char* end = std::to_chars(text, text + sizeof text, value).ptr;
    double wide = 0;
    Read(text, end, wide);
    return wide;
}

std::optional<std::int64_t> ParseInteger(std::string_view text) {
    return Parse<std::int64_t>(text);
}

std::optional<double> ParseNumber(std::string_view text) {
    return Parse<double>(text);
}

} // namespace Engine
