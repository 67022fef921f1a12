#include "MessageCodec.h"

#include "blebridge/Types.h"

namespace Voxa {

std::string ToText(HexDump dump) {
    return Ble::ToText(dump.content);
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
