#include "Numbers.h"

#include <charconv>

namespace Engine {

namespace {

template <class Number>
std::string Shortest(Number value) {
    char text[32];
    return std::string(text, std::to_chars(text, text + sizeof text, value).ptr);
}

template <class Number>
std::optional<Number> Parse(std::string_view text) {
    if (text.starts_with('+') && !text.starts_with("+-"))
        text.remove_prefix(1);
    Number value{};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size())
        return std::nullopt;
    return value;
}

} // namespace

std::string ShortestText(float value) {
    return Shortest(value);
}

std::string ShortestText(double value) {
    return Shortest(value);
}

double Widen(float value) {
    if (!std::isfinite(value))
        return value;
    char text[32];
    char* end = std::to_chars(text, text + sizeof text, value).ptr;
    double wide = 0;
    std::from_chars(text, end, wide);
    return wide;
}

std::optional<std::int64_t> ParseInteger(std::string_view text) {
    return Parse<std::int64_t>(text);
}

std::optional<double> ParseNumber(std::string_view text) {
    return Parse<double>(text);
}

} // namespace Engine
