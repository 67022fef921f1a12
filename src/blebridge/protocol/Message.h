#pragma once

#include "blebridge/Types.h"

#include <stdexcept>

// One line of the plugin's protocol: a name, then each parameter after a "|". There is no escaping: ids never contain
// one, and everything else that could is in base64.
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

// Reads a line part by part; part 0 is the name. A part that is not what it should be is a `MessageError`. What is
// decoded lies in the buffer.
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

    // By name, or by number.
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
