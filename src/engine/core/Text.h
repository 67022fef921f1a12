#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// All text is UTF-8. Some lengths are counted in UTF-16 units, for example the limits of names, and what input methods
// report.
namespace Engine {

std::size_t Utf16Length(std::string_view text);

// Returns the longest prefix with at most this many UTF-16 units, without cutting a character.
std::string_view Utf16Prefix(std::string_view text, std::size_t units);

std::u16string ToUtf16(std::string_view text);

// Replaces each byte that is not part of a valid character with U+FFFD.
std::string ValidUtf8(std::string_view text);

std::string_view Trim(std::string_view text);
std::string ToLowerAscii(std::string_view text);
std::string ToUpperAscii(std::string_view text);

} // namespace Engine
