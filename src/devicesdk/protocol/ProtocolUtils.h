#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace Voxa::ProtocolUtils {

// The numbers of the bits that are set, lowest first.
std::vector<int> IntegerListFromBitSet(std::uint32_t bitSet);

// Pairs of hexadecimal digits as bytes, with that many zeros before and after them.
std::vector<std::uint8_t> HexstringToByteArray(std::string_view hex, std::size_t prepad = 0, std::size_t postpad = 0);
int GetHexVal(char character);

} // namespace Voxa::ProtocolUtils
