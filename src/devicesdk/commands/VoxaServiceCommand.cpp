#include "VoxaServiceCommand.h"

#include "GenericCommands.h"
#include "devicesdk/protocol/ProtocolUtils.h"

namespace Voxa {

MessagePortOutputCommand VoxaServiceCommand::AsMessage(int portID) const {
    // A 1 as the last digit requests feedback. All commands request it, even if `RequestFeedback` is false, because
    // only feedback shows when the port has room for another command.
    constexpr std::uint8_t afterTheOthers = 0x01, atOnce = 0x11;
    auto [subCommand, payload] = MakeCommandPayload();
    return {.portID = static_cast<std::uint8_t>(portID),
            .startupAndCompletion = ExecuteImmediately ? atOnce : afterTheOthers,
            .subCommand = subCommand,
            .payload = std::move(payload)};
}

CommandPayload WriteDataDirectCommand::MakeCommandPayload() const {
    return {PortOutputCommandSubCommandTypeEnum::DIRECT_WRITE, ProtocolUtils::HexstringToByteArray(HexDataString)};
}

CommandPayload WriteDataDirectForModeCommand::MakeCommandPayload() const {
    auto payload = WriteMode(static_cast<std::uint8_t>(Mode));
    payload.parameterPayload.Append(ProtocolUtils::HexstringToByteArray(HexDataString));
    return payload;
}

} // namespace Voxa
