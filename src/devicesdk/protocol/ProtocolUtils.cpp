#include "ProtocolUtils.h"

#include <stdexcept>
#include <string>

namespace Voxa::ProtocolUtils {

std::vector<int> IntegerListFromBitSet(std::uint32_t bitSet) {
    std::vector<int> numbers;
    for (int bit = 0; bit < 32; ++bit)
        if (bitSet >> bit & 1)
            numbers.push_back(bit);
    return numbers;
}

int GetHexVal(char character) {
    if (character >= '0' && character <= '9')
        return character - '0';
    if (character >= 'a' && character <= 'f')
        return character - 'a' + 10;
    if (character >= 'A' && character <= 'F')
        return character - 'A' + 10;
    throw std::invalid_argument("Bad hex character: '" + std::string(1, character) + "'");
}

std::vector<std::uint8_t> HexstringToByteArray(std::string_view hex, std::size_t prepad, std::size_t postpad) {
    if (hex.size() % 2)
        throw std::invalid_argument("The hexstring must have an even number of digits");
    std::vector<std::uint8_t> bytes(prepad + hex.size() / 2 + postpad);
    for (std::size_t i = 0; i < hex.size(); i += 2)
        bytes[prepad + i / 2] = static_cast<std::uint8_t>(GetHexVal(hex[i]) << 4 | GetHexVal(hex[i + 1]));
    return bytes;
}

} // namespace Voxa::ProtocolUtils
