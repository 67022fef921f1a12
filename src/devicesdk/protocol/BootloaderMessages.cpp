#include "BootloaderMessages.h"

namespace Voxa::Bootloader {

namespace {

template <class Message>
Message Parse(std::span<const std::uint8_t> packet) {
    ByteReader reader(packet);
    auto type = reader.Read<BootloaderMessageType>();
    return ReadMessage<Message>(type, reader);
}

template <class Message>
Bytes Write(const Message& message) {
    return std::visit(
        [](const auto& own) {
            auto packet = Bytes::Of(own.msgType);
            WriteFields(packet, own);
            return packet;
        },
        message);
}

} // namespace

DownstreamMessage ParseDownstream(std::span<const std::uint8_t> packet) {
    return Parse<DownstreamMessage>(packet);
}

UpstreamMessage ParseUpstream(std::span<const std::uint8_t> packet) {
    return Parse<UpstreamMessage>(packet);
}

Bytes Unparse(const DownstreamMessage& message) {
    auto packet = Write(message);
    if (std::holds_alternative<ProgramFlashData>(message))
        packet.data()[1] = static_cast<std::uint8_t>(packet.size() - 1);
    return packet;
}

Bytes Unparse(const UpstreamMessage& message) {
    return Write(message);
}

void PadImage(std::vector<std::uint8_t>& image) {
    if (image.size() % 2)
        image.push_back(0xFF);
}

std::uint8_t ChecksumOf(std::span<const std::uint8_t> image, std::uint8_t before) {
    for (auto byte : image)
        before ^= byte;
    return before;
}

} // namespace Voxa::Bootloader
