#pragma once

#include "blebridge/Types.h"

#include <stdexcept>

// Each line of the plugin's protocol is a name, followed by its parameters with a "|" before each. There is no
// escaping: IDs never contain a "|", and other texts that could contain one are encoded in base64.
namespace Ble {

class MessageWriter {
public:
    explicit MessageWriter(std::string_view messageName) : line(messageName) {}

    MessageWriter& ID(std::string_view id);
    MessageWriter& String(const std::optional<std::string_view>& text);
    MessageWriter& Bytes(const std::optional<ByteView>& data);
    MessageWriter& Bool(bool value) { return ID(value ? "T" : "F"); }
    MessageWriter& Int(int value) { return ID(std::to_string(value)); }

    const std::string& Line() const { return line; }

private:
    std::string line;
};

class MessageError : public std::runtime_error {
    using runtime_error::runtime_error;
};

// Reads the parts of a line. Part 0 is the name. Most functions throw a `MessageError` if the part is invalid. Decoded
// texts and bytes are views into the buffer, which must outlive them.
class MessageReader {
public:
    MessageReader(std::string_view line, std::string& buffer);

    std::string_view MessageType() const { return parts[0]; }
    void AssertParameterCount(std::size_t expectedCount) const;

    std::string_view Token(std::size_t part) const { return parts[part]; }
    std::optional<ByteView> Bytes(std::size_t part);
    std::optional<std::string_view> String(std::size_t part);
    bool Bool(std::size_t part) const;
    int Int(std::size_t part) const;
    std::string_view UUID(std::size_t part); // in lower case
    std::optional<Guid> OptionalGuid(std::size_t part) const;

    // Reads a value of an enumeration. The part contains either the name of the value or its number.
    template <class Value>
    Value Enumeration(std::size_t part) const {
        std::string_view text = parts[part];
        for (int number = 0;; ++number) {
            auto value = static_cast<Value>(number);
            std::string_view name = ToText(value);
            if (name.empty())
                throw MessageError("Unknown value: " + std::string(text));
            if (name == text || std::to_string(number) == text)
                return value;
        }
    }

private:
    static constexpr std::size_t MaxParts = 8;

    std::array<std::string_view, MaxParts> parts;
    std::size_t count = 0;
    char* free;
};

} // namespace Ble
