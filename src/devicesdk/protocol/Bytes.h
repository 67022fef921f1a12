#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <vector>

namespace Voxa {

// Thrown for an invalid packet, for example if it is too short, too long, or of an unknown type.
class InvalidMessage : public std::invalid_argument {
public:
    using std::invalid_argument::invalid_argument;
};

namespace Detail {

template <std::size_t Size>
using Unsigned = std::conditional_t<
    Size == 1, std::uint8_t,
    std::conditional_t<Size == 2, std::uint16_t, std::conditional_t<Size == 4, std::uint32_t, std::uint64_t>>>;

} // namespace Detail

// A value that takes a fixed number of bytes in a packet: an integer, a float, a boolean or an enumeration.
template <class T>
concept WireValue = std::is_arithmetic_v<T> || std::is_enum_v<T>;

// The bytes of a packet or a part of it. Up to the size of a usual radio packet, no memory is allocated.
class Bytes {
public:
    Bytes() = default;
    Bytes(std::initializer_list<std::uint8_t> content) { Append(std::span(content.begin(), content.size())); }
    Bytes(std::span<const std::uint8_t> content) { Append(content); }
    Bytes(const std::vector<std::uint8_t>& content) { Append(content); }

    // Returns the values one after the other, little-endian, each as wide as its type.
    template <WireValue... Values>
    static Bytes Of(Values... values) {
        Bytes bytes;
        (bytes.Append(values), ...);
        return bytes;
    }

    const std::uint8_t* data() const { return many.empty() ? few.data() : many.data(); }
    std::uint8_t* data() { return many.empty() ? few.data() : many.data(); }
    std::size_t size() const { return many.empty() ? fewCount : many.size(); }
    bool empty() const { return size() == 0; }
    std::uint8_t* begin() { return data(); }
    std::uint8_t* end() { return data() + size(); }
    const std::uint8_t* begin() const { return data(); }
    const std::uint8_t* end() const { return data() + size(); }
    std::uint8_t operator[](std::size_t index) const { return data()[index]; }

    void Append(std::span<const std::uint8_t> content) {
        if (many.empty() && fewCount + content.size() <= few.size()) {
            std::copy(content.begin(), content.end(), few.begin() + fewCount);
            fewCount = static_cast<std::uint8_t>(fewCount + content.size());
            return;
        }
        if (many.empty())
            many.assign(few.begin(), few.begin() + fewCount);
        many.insert(many.end(), content.begin(), content.end());
    }

    template <WireValue T>
    void Append(T value) {
        auto bits = std::bit_cast<Detail::Unsigned<sizeof(T)>>(value);
        std::array<std::uint8_t, sizeof(T)> content;
        for (std::size_t i = 0; i < sizeof(T); ++i)
            content[i] = static_cast<std::uint8_t>(bits >> (8 * i));
        Append(std::span<const std::uint8_t>(content));
    }

    friend bool operator==(const Bytes& a, const Bytes& b) {
        return std::equal(a.begin(), a.end(), b.begin(), b.end());
    }

private:
    std::array<std::uint8_t, 23> few{};
    std::uint8_t fewCount = 0;
    std::vector<std::uint8_t> many; // contains all bytes once they no longer fit into `few`
};

// Reads a packet from beginning to end. The packet must outlive the reader.
class ByteReader {
public:
    explicit ByteReader(std::span<const std::uint8_t> data) : rest(data) {}

    std::size_t Remaining() const { return rest.size(); }

    template <WireValue T>
    T Read() {
        if (rest.size() < sizeof(T))
            throw InvalidMessage("Unable to read beyond the end of the message.");
        Detail::Unsigned<sizeof(T)> bits = 0;
        for (std::size_t i = 0; i < sizeof(T); ++i)
            bits = static_cast<decltype(bits)>(bits | static_cast<decltype(bits)>(rest[i]) << (8 * i));
        rest = rest.subspan(sizeof(T));
        if constexpr (std::same_as<T, bool>)
            return bits != 0;
        else
            return std::bit_cast<T>(bits);
    }

    // Reads the next `count` bytes, or all that are left if there are fewer.
    std::span<const std::uint8_t> TakeUpTo(std::size_t count) {
        auto taken = rest.first(std::min(count, rest.size()));
        rest = rest.subspan(taken.size());
        return taken;
    }
    std::span<const std::uint8_t> TakeRest() { return TakeUpTo(rest.size()); }

private:
    std::span<const std::uint8_t> rest;
};

// Prints bytes in log messages, as upper-case hexadecimal pairs with hyphens. The text is only created if the log level
// is enabled.
struct HexDump {
    std::span<const std::uint8_t> content;
};

std::string ToText(HexDump dump);
inline std::string ToText(const Bytes& bytes) {
    return ToText(HexDump{bytes});
}

} // namespace Voxa
