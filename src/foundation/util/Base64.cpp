#include "Base64.h"

#include <array>

namespace Common {

namespace {

constexpr std::string_view alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr std::uint8_t invalid = 0xFF;

constexpr std::array<std::uint8_t, 256> values = [] {
    std::array<std::uint8_t, 256> result;
    result.fill(invalid);
    for (std::size_t i = 0; i < alphabet.size(); ++i)
        result[static_cast<unsigned char>(alphabet[i])] = static_cast<std::uint8_t>(i);
    return result;
}();

} // namespace

void AppendBase64(std::string& text, std::span<const std::uint8_t> bytes) {
    for (std::size_t at = 0; at < bytes.size(); at += 3) {
        std::size_t count = std::min<std::size_t>(3, bytes.size() - at);
        std::uint32_t group = 0;
        for (std::size_t i = 0; i < 3; ++i)
            group = group << 8 | (i < count ? bytes[at + i] : 0u);
        for (std::size_t i = 0; i < 4; ++i)
            text += i <= count ? alphabet[group >> (18 - 6 * i) & 63] : '=';
    }
}

std::optional<std::size_t> DecodeBase64(std::string_view text, char* out) {
    if (text.size() % 4 != 0)
        return std::nullopt;
    std::size_t padding = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
    char* end = out;
    for (std::size_t at = 0; at < text.size(); at += 4) {
        std::size_t characters = at + 4 == text.size() ? 4 - padding : 4;
        std::uint32_t group = 0;
        for (std::size_t i = 0; i < 4; ++i) {
            std::uint8_t value = i < characters ? values[static_cast<unsigned char>(text[at + i])] : 0;
            if (value == invalid)
                return std::nullopt;
            group = group << 6 | value;
        }
        for (std::size_t i = 0; i + 1 < characters; ++i)
            *end++ = static_cast<char>(group >> (16 - 8 * i));
    }
    return static_cast<std::size_t>(end - out);
}

} // namespace Common
