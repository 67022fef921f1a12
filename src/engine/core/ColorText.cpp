/*
 * Converts colors to and from hexadecimal text, two digits per channel in the order r, g, b, a.
 */
#include "ColorText.h"

#include <charconv>

namespace Engine {

std::optional<Color32> ParseColor(std::string_view text) {
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9))
        return std::nullopt;
    Color32 color;
    std::uint8_t* channels[] = {&color.r, &color.g, &color.b, &color.a};
    // In "#FF8000", `i` = 3 reads "80" into `channels[1]`, so g becomes 128. With six digits, a
    // keeps the value of a default `Color32`.
    for (std::size_t i = 1; i < text.size(); i += 2) {
        auto end = text.data() + i + 2;
        // Parsing stops at the first character that is no hexadecimal digit, so "1G" ends too
        // early and is refused.
        if (std::from_chars(text.data() + i, end, *channels[i / 2], 16).ptr != end)
            return std::nullopt;
    }
    return color;
}

std::string ColorText(Color32 color) {
    constexpr char digits[] = "0123456789ABCDEF";
    std::string text = "#";
    for (auto channel : {color.r, color.g, color.b, color.a}) {
        text += digits[channel >> 4];
        text += digits[channel & 15];
    }
    return text;
}

} // namespace Engine
