#include "Guid.h"

#include "Json.h"

#include <random>

namespace Common {

Guid Guid::New() {
    static thread_local std::mt19937_64 random(std::random_device{}());
    Guid guid;
    for (auto& byte : guid.bytes)
        byte = static_cast<std::uint8_t>(random() >> 56);
    // These bits mark a random GUID (version 4).
    guid.bytes[6] = (guid.bytes[6] & 0x0F) | 0x40;
    guid.bytes[8] = (guid.bytes[8] & 0x3F) | 0x80;
    return guid;
}

std::string ToText(const Guid& guid) {
    constexpr std::string_view digits = "0123456789abcdef";
    std::string text;
    text.reserve(36);
    for (std::size_t i = 0; i < guid.bytes.size(); ++i) {
        if (i == 4 || i == 6 || i == 8 || i == 10)
            text += '-';
        text += digits[guid.bytes[i] >> 4];
        text += digits[guid.bytes[i] & 15];
    }
    return text;
}

void to_json(nlohmann::ordered_json& json, const Guid& guid) {
    json = ToText(guid);
}

void from_json(const nlohmann::ordered_json& json, Guid& guid) {
    auto read = json.is_string() ? Guid::Parse(json.get_ref<const std::string&>()) : std::nullopt;
    if (!read)
        throw JsonException("not a GUID: " + json.dump());
    guid = *read;
}

std::string NewGuid() {
    return ToText(Guid::New());
}

} // namespace Common
