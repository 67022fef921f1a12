#include "Messages.h"

#include "ProtocolUtils.h"

namespace Voxa {

bool CanBeSubscribedTo(HubProperty property) {
    return property == HubProperty::NAME || property == HubProperty::BUTTON || property == HubProperty::RSSI ||
           property == HubProperty::BATTERY_VOLTAGE;
}

bool CanBeSet(HubProperty property) {
    return property == HubProperty::NAME || property == HubProperty::HARDWARE_NETWORK_ID ||
           property == HubProperty::SPEAKER_VOLUME;
}

bool CanBeSubscribedTo(HubAlert alert) {
    return alert >= HubAlert::LOW_VOLTAGE && alert <= HubAlert::HIGH_POWER_USE;
}

bool IsSupportedByHub(HubAlert alert, const DeviceType& deviceType) {
    if (alert == HubAlert::HIGH_CURRENT || alert == HubAlert::HIGH_POWER_USE)
        return deviceType != DeviceType::Hub66;
    return CanBeSubscribedTo(alert);
}

int ByteSize(ModeInformationValueFormatType type) {
    switch (type) {
    case ModeInformationValueFormatType::TYPE_8BIT:
        return 1;
    case ModeInformationValueFormatType::TYPE_16BIT:
        return 2;
    case ModeInformationValueFormatType::TYPE_32BIT:
    case ModeInformationValueFormatType::TYPE_FLOAT:
        return 4;
    }
    return 0;
}

std::vector<std::uint32_t> ParseAllowedCombinationMasks(const MessagePortInformationAllowedCombinations& message) {
    std::vector<std::uint32_t> masks;
    for (ByteReader reader(message.allowedCombinations); reader.Remaining();)
        masks.push_back(reader.Read<std::uint16_t>());
    return masks;
}

std::vector<std::vector<int>> ParseAllowedCombinations(const MessagePortInformationAllowedCombinations& message) {
    std::vector<std::vector<int>> combinations;
    for (auto mask : ParseAllowedCombinationMasks(message))
        combinations.push_back(ProtocolUtils::IntegerListFromBitSet(mask));
    return combinations;
}

VoxaMessage ParseMessage(std::span<const std::uint8_t> packet) {
    ByteReader reader(packet);
    reader.Read<std::uint8_t>(); // the length, which is not needed
    auto hubID = reader.Read<std::uint8_t>();
    auto type = reader.Read<VoxaMessageType>();
    auto message = ReadMessage<VoxaMessage>(type, reader);
    std::visit([&](auto& own) { own.hubID = hubID; }, message);
    return message;
}

Bytes UnparseMessage(const VoxaMessage& message) {
    return std::visit(
        [](const auto& own) {
            Bytes packet{0, own.hubID, static_cast<std::uint8_t>(own.msgType)};
            WriteFields(packet, own);
            packet.data()[0] = static_cast<std::uint8_t>(packet.size());
            return packet;
        },
        message);
}

std::string ToText(const VoxaMessage& message) {
    if (std::holds_alternative<MessageFirmwareBootMode>(message))
        return std::string(MessageFirmwareBootMode::ClassName);
    return std::visit([](const auto& own) { return DescribeMessage(own); }, message);
}

} // namespace Voxa
