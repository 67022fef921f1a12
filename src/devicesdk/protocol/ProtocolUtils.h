#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace Voxa::ProtocolUtils {

// Returns the indices of the bits that are set, lowest first.
std::vector<int> IntegerListFromBitSet(std::uint32_t bitSet);

// Converts pairs of hexadecimal digits to bytes, with `prepad` zeros before and `postpad` zeros after them.
std::vector<std::uint8_t> HexstringToByteArray(std::string_view hex, std::size_t prepad = 0, std::size_t postpad = 0);
int GetHexVal(char character);

} // namespace Voxa::ProtocolUtils
