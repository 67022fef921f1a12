#pragma once

#include <nlohmann/json_fwd.hpp>

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Common {

// A globally unique identifier: 32 hexadecimal digits, grouped as 8-4-4-4-12. Upper and lower case are equivalent.
class Guid {
public:
    constexpr Guid() = default; // all zeros: no identifier
    static Guid New();

    static constexpr std::optional<Guid> Parse(std::string_view text) {
        if (text.size() != 36)
            return std::nullopt;
        Guid guid;
        std::size_t digits = 0;
        for (std::size_t at = 0; at < text.size(); ++at) {
            bool hyphen = at == 8 || at == 13 || at == 18 || at == 23;
            int digit = Digit(text[at]);
            if (hyphen ? text[at] != '-' : digit < 0)
                return std::nullopt;
            if (hyphen)
                continue;
            auto& byte = guid.bytes[digits++ / 2];
            byte = static_cast<std::uint8_t>(byte << 4 | digit);
        }
        return guid;
    }

    friend constexpr auto operator<=>(const Guid&, const Guid&) = default;

    // Returns the identifier in lower case.
    friend std::string ToText(const Guid& guid);
    friend void to_json(nlohmann::ordered_json& json, const Guid& guid);
    friend void from_json(const nlohmann::ordered_json& json, Guid& guid);

private:
    static constexpr int Digit(char c) {
        if (c >= '0' && c <= '9')
            return c - '0';
        if (c >= 'a' && c <= 'f')
            return c - 'a' + 10;
        if (c >= 'A' && c <= 'F')
            return c - 'A' + 10;
        return -1;
    }

    std::array<std::uint8_t, 16> bytes{};
};

std::string NewGuid();

} // namespace Common
