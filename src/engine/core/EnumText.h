#pragma once

#include <array>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

// The members of an enumeration by their declared names, as logs and other programs see them. A namespace gets it for
// all its enumerations with `using Engine::ToText;`.
namespace Engine {

namespace Detail {

// The compiler spells a value that is no member as a number in a cast.
template <auto Value>
constexpr std::string_view MemberName() {
    std::string_view text = __PRETTY_FUNCTION__;
    text = text.substr(text.find("Value = ") + 8);
    text = text.substr(0, text.find_first_of(";]"));
    if (text.front() == '(')
        return {};
    return text.substr(text.rfind(':') + 1);
}

inline constexpr int FirstNamed = -1, NamedCount = 257;

template <class E, int... Index>
constexpr auto MemberNames(std::integer_sequence<int, Index...>) {
    return std::array<std::string_view, sizeof...(Index)>{
        MemberName<static_cast<E>(static_cast<std::underlying_type_t<E>>(FirstNamed + Index))>()...};
}

} // namespace Detail

// A value that is no member, or outside -1 to 255, reads as its number.
template <class E>
requires std::is_enum_v<E> std::string ToText(E value) {
    static constexpr auto names = Detail::MemberNames<E>(std::make_integer_sequence<int, Detail::NamedCount>());
    auto number = static_cast<long long>(value);
    auto index = number - Detail::FirstNamed;
    if (index >= 0 && index < Detail::NamedCount && !names[static_cast<std::size_t>(index)].empty())
        return std::string(names[static_cast<std::size_t>(index)]);
    return std::to_string(number);
}

} // namespace Engine
