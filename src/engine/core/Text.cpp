/*
 * Measures, cuts, converts and repairs UTF-8 text. The UTF-16 functions and `ValidUtf8` walk
 * through the text with `Next`, which decodes one character and tells them how many bytes to
 * advance. Invalid input does not stop them: each bad byte counts as one character of one unit, so
 * lengths, prefixes and converted texts agree with each other.
 */
#include "Text.h"

#include <algorithm>

namespace Engine {

namespace {

struct Character {
    std::size_t bytes;
    std::size_t units;
    char32_t code = U'\uFFFD';
};

// Returns the character at this position. A byte that is not part of a valid character counts as a character, U+FFFD.
Character Next(std::string_view text, std::size_t at) {
    auto lead = static_cast<unsigned char>(text[at]);
    std::size_t bytes = lead < 0xC0 ? 1 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
    if (bytes == 1)
        return {1, 1, lead < 0x80 ? lead : U'\uFFFD'};
    // Removes the length bits of the first byte. For C3 A9, 0xC3 & 0x1F is 3, and 3 << 6 | 0x29
    // gives 0xE9.
    unsigned code = lead & (0xFFu >> (bytes + 1));
    for (std::size_t i = 1; i < bytes; ++i) {
        if (at + i >= text.size() || (static_cast<unsigned char>(text[at + i]) & 0xC0) != 0x80)
            return {1, 1};
        code = code << 6 | (static_cast<unsigned char>(text[at + i]) & 0x3Fu);
    }
    // The smallest code for each length, so that overlong forms are rejected: C0 80 would give 0,
    // which is below 0x80.
    constexpr unsigned smallest[] = {0, 0, 0x80, 0x800, 0x10000};
    bool surrogate = code >= 0xD800 && code < 0xE000;
    if (lead >= 0xF8 || code < smallest[bytes] || code > 0x10FFFF || surrogate)
        return {1, 1};
    return {bytes, bytes == 4 ? 2u : 1u, code};
}

template <class Change>
std::string Map(std::string_view text, Change change) {
    std::string result(text);
    std::transform(result.begin(), result.end(), result.begin(), change);
    return result;
}

} // namespace

std::size_t Utf16Length(std::string_view text) {
    std::size_t length = 0;
    for (std::size_t at = 0; at < text.size();) {
        auto [bytes, units, code] = Next(text, at);
        at += bytes;
        length += units;
    }
    return length;
}

std::string_view Utf16Prefix(std::string_view text, std::size_t limit) {
    // A character never has more UTF-16 units than bytes, so a text this short needs no counting.
    if (text.size() <= limit)
        return text;
    std::size_t at = 0;
    for (std::size_t length = 0; at < text.size();) {
        auto [bytes, units, code] = Next(text, at);
        // A character of two units is kept or dropped as a whole: with a limit of 1, a text that
        // begins with U+1F600 gives an empty prefix.
        if (length + units > limit)
            break;
        at += bytes;
        length += units;
    }
    return text.substr(0, at);
}

std::u16string ToUtf16(std::string_view text) {
    std::u16string result;
    for (std::size_t at = 0; at < text.size();) {
        auto [bytes, units, code] = Next(text, at);
        at += bytes;
        // The subtraction of 0x10000 is built into 0xD7C0. U+1F600 gives 0xD7C0 + 0x7D = 0xD83D,
        // then 0xDC00 + 0x200 = 0xDE00.
        if (units == 2)
            result += static_cast<char16_t>(0xD7C0 + (code >> 10));
        result += static_cast<char16_t>(units == 2 ? 0xDC00 + (code & 0x3FF) : code);
    }
    return result;
}

std::string ValidUtf8(std::string_view text) {
    std::string result;
    for (std::size_t at = 0; at < text.size();) {
        std::size_t bytes = Next(text, at).bytes;
        // A valid character of one byte is below 0x80, so a higher byte with length 1 is invalid.
        bool stray = bytes == 1 && static_cast<unsigned char>(text[at]) >= 0x80;
        result += stray ? "\uFFFD" : text.substr(at, bytes);
        at += bytes;
    }
    return result;
}

std::string_view Trim(std::string_view text) {
    // The last two are the no-break space and the wide space of Chinese and Japanese keyboards.
    constexpr std::string_view spaces[]{" ", "\t", "\r", "\n", "\v", "\f", "\u00A0", "\u3000"};
    // Cuts one space from one end per call. The loop below repeats until nothing matches, which is
    // also the case once the text is empty.
    auto cut = [&text](std::string_view space) {
        if (text.starts_with(space))
            text.remove_prefix(space.size());
        else if (text.ends_with(space))
            text.remove_suffix(space.size());
        else
            return false;
        return true;
    };
    while (std::ranges::any_of(spaces, cut)) {
    }
    return text;
}

std::string ToLowerAscii(std::string_view text) {
    // Bytes from 0x80 up stay unchanged, so characters of several bytes remain intact.
    return Map(text, [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; });
}

std::string ToUpperAscii(std::string_view text) {
    return Map(text, [](char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 32) : c; });
}

} // namespace Engine
