/*
 * Builds and takes apart the text lines that the app and the plugin exchange. The writer appends
 * one part per call. The reader splits the whole line when it is constructed and converts a part
 * when asked; `String`, `Bytes` and `UUID` store their results one after another in the caller's
 * buffer, at `free`. Call `AssertParameterCount` before reading parts, and decode each part once,
 * because the buffer has no room for repeats.
 */
#include "Message.h"

#include "engine/core/Numbers.h"
#include "foundation/logging/Log.h"
#include "foundation/util/Base64.h"

namespace Ble {

namespace {
Logger::ILog& log = Logger::LogManager::GetLogger("Ble.NativeMessageInterpreter.MessageToOrvix");
// Marks a missing value. It is not a base64 character, so encoded data cannot be mistaken for it.
constexpr std::string_view absent = "%";
} // namespace

MessageWriter& MessageWriter::ID(std::string_view id) {
    line += '|';
    line += id;
    return *this;
}

MessageWriter& MessageWriter::String(const std::optional<std::string_view>& text) {
    if (!text)
        return ID(absent);
    return Bytes(ByteView(reinterpret_cast<const std::uint8_t*>(text->data()), text->size()));
}

// Empty data gives an empty part and missing data gives "%", so a reader can tell them apart.
MessageWriter& MessageWriter::Bytes(const std::optional<ByteView>& data) {
    if (!data)
        return ID(absent);
    line += '|';
    Common::AppendBase64(line, *data);
    return *this;
}

MessageReader::MessageReader(std::string_view line, std::string& buffer) {
    // A buffer as long as the line has room for all decoded texts, because decoding never makes a text longer.
    if (buffer.size() < line.size())
        buffer.resize(line.size());
    free = buffer.data();

    std::size_t begin = 0, end;
    // `Log|aGk=|SU5GTw==` gives three parts. Parts beyond `MaxParts` are counted but not stored,
    // so the count check can still reject the line.
    do {
        end = line.find('|', begin);
        if (count < MaxParts)
            parts[count] = line.substr(begin, end - begin);
        ++count;
        begin = end + 1;
    } while (end != std::string_view::npos);
}

void MessageReader::AssertParameterCount(std::size_t expectedCount) const {
    // `count` includes the name, hence the 1.
    if (count != expectedCount + 1)
        throw MessageError("Message has the wrong number of arguments: " + std::string(MessageType()) + "/" +
                           std::to_string(count));
}

std::optional<ByteView> MessageReader::Bytes(std::size_t part) {
    auto text = String(part);
    if (!text)
        return std::nullopt;
    return ByteView(reinterpret_cast<const std::uint8_t*>(text->data()), text->size());
}

std::optional<std::string_view> MessageReader::String(std::size_t part) {
    if (parts[part] == absent)
        return std::nullopt;
    auto size = Common::DecodeBase64(parts[part], free);
    if (!size)
        throw MessageError("Not valid base64: " + std::string(parts[part]));
    std::string_view decoded(free, *size);
    free += *size;
    return decoded;
}

bool MessageReader::Bool(std::size_t part) const {
    if (parts[part] != "T" && parts[part] != "F")
        throw MessageError("Neither T nor F: " + std::string(parts[part]));
    return parts[part] == "T";
}

int MessageReader::Int(std::size_t part) const {
    auto number = Engine::ParseInteger(parts[part]);
    // The cast finds numbers that do not fit: 3000000000 would change its value in a 32-bit int.
    if (!number || *number != static_cast<int>(*number))
        throw MessageError("Not a valid number: " + std::string(parts[part]));
    return static_cast<int>(*number);
}

std::string_view MessageReader::UUID(std::size_t part) {
    char* lower = free;
    for (char c : parts[part])
        *free++ = c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c;
    return {lower, parts[part].size()};
}

std::optional<Guid> MessageReader::OptionalGuid(std::size_t part) const {
    std::string_view text = parts[part];
    if (text.empty() || text == absent)
        return std::nullopt;
    auto guid = Guid::Parse(text);
    // A malformed GUID is logged and treated as missing, and does not fail the whole message.
    if (!guid)
        log.Warn("Not a valid GUID: '", text, "'");
    return guid;
}

} // namespace Ble
