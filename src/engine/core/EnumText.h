#pragma once

#include "Text.h"

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

// Converts the members of enumerations to their declared names and back. These names appear in logs and in JSON. With
// `using Engine::ToText;` in a namespace, `ToText` can be called for its enumerations without `Engine::`.
namespace Engine {

namespace Detail {

inline constexpr int FirstNamed = -1, NamedCount = 257;
using MemberNames = std::array<std::string_view, NamedCount>;

// Extracts the names from a list as compilers print it: "Values = {Color::Red, (Color)1, ...}".
MemberNames SplitMembers(std::string_view printed);

template <class E, E... Values>
const char* PrintMembers() {
    return __PRETTY_FUNCTION__;
}

template <class E, int... Index>
MemberNames ReadMembers(std::integer_sequence<int, Index...>) {
    return SplitMembers(
        PrintMembers<E, static_cast<E>(static_cast<std::underlying_type_t<E>>(FirstNamed + Index))...>());
}

template <class E>
const MemberNames& MembersOf() {
    static const MemberNames names = ReadMembers<E>(std::make_integer_sequence<int, NamedCount>());
    return names;
}

} // namespace Detail

// Returns the declared name of a member. The name is empty if no member has this value, or if the value is not between
// -1 and 255.
template <class E>
requires std::is_enum_v<E> std::string_view EnumName(E value) {
    auto index = static_cast<long long>(value) - Detail::FirstNamed;
    return index >= 0 && index < Detail::NamedCount ? Detail::MembersOf<E>()[static_cast<std::size_t>(index)]
                                                    : std::string_view();
}

// Returns the declared name, or the number if the value has no name.
template <class E>
requires std::is_enum_v<E> std::string ToText(E value) {
    auto name = EnumName(value);
    return name.empty() ? std::to_string(static_cast<long long>(value)) : std::string(name);
}

// Returns the member with this name, ignoring case.
template <class E>
requires std::is_enum_v<E> std::optional<E> ParseEnum(std::string_view text) {
    auto wanted = ToLowerAscii(text);
    auto& names = Detail::MembersOf<E>();
    for (std::size_t i = 0; i < names.size(); ++i)
        if (!names[i].empty() && ToLowerAscii(names[i]) == wanted)
            return static_cast<E>(static_cast<std::underlying_type_t<E>>(Detail::FirstNamed + static_cast<int>(i)));
    return std::nullopt;
}

} // namespace Engine
