#pragma once

#include "Bytes.h"
#include "VoxaRevision.h"
#include "engine/core/EnumText.h"
#include "engine/core/Numbers.h"

#include <string>
#include <string_view>
#include <variant>

// Parses, writes and prints messages. Each message is a plain struct that lists its fields in the order of the packet:
//
//     struct PaintWall {
//         std::uint8_t wall = 0;
//         Bytes colors;
//         VOXA_MESSAGE(PaintWall, MessageType::PAINT, wall, colors)
//     };
//
// Several messages can have the same type. A `static constexpr` field, called a selector, then tells them apart by its
// value. All messages that one function can parse form a `std::variant`, such as `VoxaMessage`.
#define VOXA_MESSAGE(Name, Type, ...)                                                                                  \
    static constexpr std::string_view ClassName = #Name;                                                               \
    static constexpr auto msgType = Type;                                                                              \
    static constexpr std::string_view FieldNames = #__VA_ARGS__;                                                       \
    auto WithFields(auto&& use) {                                                                                      \
        return use(__VA_ARGS__);                                                                                       \
    }                                                                                                                  \
    auto WithFields(auto&& use) const {                                                                                \
        return use(__VA_ARGS__);                                                                                       \
    }                                                                                                                  \
    bool operator==(const Name&) const = default;

namespace Voxa {

template <class... Handlers>
struct Overloaded : Handlers... {
    using Handlers::operator()...;
};
template <class... Handlers>
Overloaded(Handlers...) -> Overloaded<Handlers...>;

// Calls the handler for the message's type. Messages without a handler are ignored.
template <class... Messages, class... Handlers>
void Visit(const std::variant<Messages...>& message, Handlers&&... handlers) {
    Overloaded<std::remove_cvref_t<Handlers>...> all{std::forward<Handlers>(handlers)...};
    std::visit(
        [&]<class M>(const M& own) {
            if constexpr (std::invocable<decltype(all)&, const M&>)
                all(own);
        },
        message);
}

template <class... Messages>
std::string_view ClassName(const std::variant<Messages...>& message) {
    return std::visit([](const auto& own) { return own.ClassName; }, message);
}

namespace Detail {

// The value that makes a packet invalid, because no message has this type or selector. The exception names it.
struct Unknown {
    std::string_view field = "msgType";
    std::string (*text)(std::uint8_t) = nullptr;
    std::uint8_t value = 0;
};

std::string_view FieldName(std::string_view names, std::size_t index);
std::string AsciiText(std::span<const std::uint8_t> content);
[[noreturn]] void FailWith(const Unknown& unknown);
[[noreturn]] void FailWithExtraBytes(std::size_t count);

template <class T>
std::string ValueText(const T& value) {
    using Engine::ToText;
    if constexpr (std::same_as<T, std::string>)
        return '"' + value + '"';
    else if constexpr (std::same_as<T, bool>)
        return value ? "true" : "false";
    else if constexpr (std::integral<T>)
        return std::to_string(value);
    else if constexpr (std::floating_point<T>)
        return Engine::ShortestText(value);
    else
        return std::string(ToText(value));
}

template <class T>
void ReadField(ByteReader& reader, T& field) {
    if constexpr (std::same_as<T, Bytes>)
        field = reader.TakeRest();
    else if constexpr (std::same_as<T, std::string>)
        field = AsciiText(reader.TakeRest());
    else if constexpr (std::same_as<T, VoxaRevision>)
        field = VoxaRevision::Parse(reader.TakeUpTo(4));
    else
        field = reader.Read<T>();
}

template <class T>
void WriteField(Bytes& packet, const T& field) {
    if constexpr (std::same_as<T, Bytes>)
        packet.Append(std::span(field));
    else if constexpr (std::same_as<T, std::string>)
        for (char c : field)
            packet.Append(static_cast<unsigned char>(c) < 0x80 ? c : '?');
    else if constexpr (std::same_as<T, VoxaRevision>)
        packet.Append(std::span<const std::uint8_t>(field.Unparse()));
    else
        packet.Append(field);
}

// Reads the fields of a message. Returns false if a selector does not have the value that `M` requires, because the
// packet contains a different message. `unknown` then describes the value in the packet.
template <class M>
bool ReadFields(ByteReader reader, M& message, Unknown& unknown) {
    std::size_t index = 0;
    auto read = [&]<class T>(T& field) {
        if constexpr (std::is_const_v<T>) {
            static_assert(sizeof(T) == 1);
            auto value = reader.Read<std::remove_const_t<T>>();
            if (value != field) {
                unknown = {FieldName(M::FieldNames, index),
                           [](std::uint8_t byte) { return ValueText(static_cast<T>(byte)); },
                           static_cast<std::uint8_t>(value)};
                return false;
            }
        } else {
            ReadField(reader, field);
        }
        ++index;
        return true;
    };
    if (!message.WithFields([&](auto&... fields) { return (read(fields) && ...); }))
        return false;
    if (reader.Remaining())
        FailWithExtraBytes(reader.Remaining());
    return true;
}

} // namespace Detail

// Parses a message of the given type. The reader must be at the first field of the message. Throws an exception if
// bytes remain after the last field.
template <class Message, class Type>
Message ReadMessage(Type type, ByteReader reader) {
    Message message;
    Detail::Unknown unknown{.text = [](std::uint8_t byte) { return Detail::ValueText(static_cast<Type>(byte)); },
                            .value = static_cast<std::uint8_t>(type)};
    auto tryOne = [&]<class M>(std::type_identity<M>) {
        return M::msgType == type && Detail::ReadFields(reader, message.template emplace<M>(), unknown);
    };
    auto tryAll = [&]<class... Messages>(std::type_identity<std::variant<Messages...>>) {
        return (tryOne(std::type_identity<Messages>()) || ...);
    };
    if (!tryAll(std::type_identity<Message>()))
        Detail::FailWith(unknown);
    return message;
}

template <class M>
void WriteFields(Bytes& packet, const M& message) {
    message.WithFields([&](const auto&... fields) { (Detail::WriteField(packet, fields), ...); });
}

// Returns a text such as "MessageHubAction action=REBOOT".
template <class M>
std::string DescribeMessage(const M& message) {
    std::string text(M::ClassName);
    std::size_t index = 0;
    auto describe = [&](const auto& field) {
        text.append(" ").append(Detail::FieldName(M::FieldNames, index++)).append("=").append(Detail::ValueText(field));
    };
    message.WithFields([&](const auto&... fields) { (describe(fields), ...); });
    return text;
}

} // namespace Voxa
