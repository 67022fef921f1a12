#include "MessageCodec.h"

namespace Voxa {

std::string ToText(HexDump dump) {
    static constexpr std::string_view digits = "0123456789ABCDEF";
    std::string text;
    text.reserve(3 * dump.content.size());
    for (auto byte : dump.content) {
        if (!text.empty())
            text += '-';
        text += digits[byte >> 4];
        text += digits[byte & 0x0F];
    }
    return text;
}

namespace Detail {

std::string_view FieldName(std::string_view names, std::size_t index) {
    for (; index > 0; --index)
        names.remove_prefix(names.find(',') + 1);
    names = names.substr(0, names.find(','));
    return names.substr(names.find_first_not_of(' '));
}

std::string AsciiText(std::span<const std::uint8_t> content) {
    std::string text;
    for (auto byte : content) {
        if (!byte)
            break;
        text += byte < 0x80 ? static_cast<char>(byte) : '?';
    }
    return text;
}

void FailWith(const Unknown& unknown) {
    throw InvalidMessage("Invalid value of " + std::string(unknown.field) + ": " + unknown.text(unknown.value));
}

void FailWithExtraBytes(std::size_t count) {
    throw InvalidMessage("Extra bytes after message: " + std::to_string(count));
}

} // namespace Detail

} // namespace Voxa
