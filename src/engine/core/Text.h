#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// Text is UTF-8 throughout. Lengths that other programs see count UTF-16 units.
namespace Engine {

std::size_t Utf16Length(std::string_view text);

// The longest beginning of at most that many UTF-16 units that cuts no character.
std::string_view Utf16Prefix(std::string_view text, std::size_t units);

std::u16string ToUtf16(std::string_view text);

// Each byte that belongs to no character becomes a replacement character.
std::string ValidUtf8(std::string_view text);

std::string_view Trim(std::string_view text);
std::string ToLowerAscii(std::string_view text);
std::string ToUpperAscii(std::string_view text);

} // namespace Engine
