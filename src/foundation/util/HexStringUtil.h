#pragma once

#include <cstdint>
#include <span>
#include <string>

namespace Common::HexStringUtil {

// Returns the bytes as hexadecimal text: two digits in lower case for each byte, without separators.
inline std::string ByteArrayToString(std::span<const std::uint8_t> bytes) {
    constexpr char digits[] = "0123456789abcdef";
    std::string text;
    for (auto byte : bytes) {
        text += digits[byte >> 4];
        text += digits[byte & 15];
    }
    return text;
}

} // namespace Common::HexStringUtil
