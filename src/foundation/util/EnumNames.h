#pragma once

#include "engine/core/Text.h"

#include <array>
#include <optional>
#include <string_view>

// The names of an enumeration that counts from 0, declared once beside it, with "" for a number that has none:
//
//     enum class LayoutType { FreeForm, Snapping };
//     constexpr auto NamesOf(LayoutType) { return Common::StoredByName("FreeForm", "Snapping"); }
//
// Files are read by name or by number, whichever they hold; the declaration says which of them is written.
namespace Common {

template <std::size_t Count>
struct EnumNames {
    std::array<std::string_view, Count> names;
    bool storedByName;
};

template <class... Names>
constexpr EnumNames<sizeof...(Names)> StoredByName(Names... names) {
    return {{names...}, true};
}

template <class... Names>
constexpr EnumNames<sizeof...(Names)> StoredByNumber(Names... names) {
    return {{names...}, false};
}

template <class Enum>
concept NamedEnum = std::is_enum_v<Enum> && requires(Enum value) {
    NamesOf(value);
};

// Empty for a value without a name.
template <NamedEnum Enum>
constexpr std::string_view NameOf(Enum value) {
    constexpr auto table = NamesOf(Enum());
    auto index = static_cast<std::size_t>(value);
    return index < table.names.size() ? table.names[index] : std::string_view();
}

// Whatever the case of the letters.
template <NamedEnum Enum>
std::optional<Enum> ParseEnum(std::string_view name) {
    constexpr auto table = NamesOf(Enum());
    for (std::size_t i = 0; i < table.names.size(); ++i)
        if (!name.empty() && Engine::ToLowerAscii(table.names[i]) == Engine::ToLowerAscii(name))
            return static_cast<Enum>(i);
    return std::nullopt;
}

} // namespace Common
