#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace Common {

void AppendBase64(std::string& text, std::span<const std::uint8_t> bytes);

// Writes the bytes to `out`, which has room for three of them per four characters, and answers how many there are. Only
// the standard alphabet with its padding counts; anything else is none.
std::optional<std::size_t> DecodeBase64(std::string_view text, char* out);

} // namespace Common
