#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace Common {

void AppendBase64(std::string& text, std::span<const std::uint8_t> bytes);

// Writes the decoded bytes to `out`, which needs room for three bytes per four characters. Returns the number of bytes,
// or an empty value if the text is not valid Base64 in the standard alphabet with padding.
std::optional<std::size_t> DecodeBase64(std::string_view text, char* out);

} // namespace Common
