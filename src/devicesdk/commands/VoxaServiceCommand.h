#pragma once

#include "devicesdk/protocol/IOType.h"
#include "devicesdk/protocol/Messages.h"

#include <algorithm>

namespace Voxa {

struct CommandPayload {
    PortOutputCommandSubCommandTypeEnum subCommand{};
    Bytes parameterPayload;
};

// Something that an attached IO can be told to do. Whoever has a command finds the service for it by
// `SupportedIOTypes`. Values out of range are brought into it when the payload is made.
class VoxaServiceCommand {
public:
    bool ExecuteImmediately = true; // instead of after the command that runs
    bool RequestFeedback = true;    // completes when the hub is done, else as soon as it is sent

    virtual ~VoxaServiceCommand() = default;
    virtual CommandPayload MakeCommandPayload() const = 0;
    virtual IOTypes::List SupportedIOTypes() const = 0;
    // Whether a newer one for the same port makes it pointless while it still waits to be sent.
    virtual bool MayBeReplaced() const { return false; }

    MessagePortOutputCommand AsMessage(int portID) const;

protected:
    template <IOType... Types>
    static constexpr IOType Only[]{Types...};

    static std::uint8_t Limit(int value, int min, int max) {
        return static_cast<std::uint8_t>(std::clamp(value, min, max)); // negative ones as signed bytes
    }
    static std::uint8_t EncodePower(int power) { return Limit(power, 0, 100); }
    static std::uint8_t EncodeSignedPower(int power) { return Limit(power, -100, 100); }
    static std::uint8_t EncodeSignedSpeed(int speed) { return Limit(speed, -100, 100); }
    static std::uint16_t EncodeDuration(int milliseconds, int max) {
        return static_cast<std::uint16_t>(std::clamp(milliseconds, 0, max));
    }

    // Sets the value of a mode.
    template <class... Values>
    static CommandPayload WriteMode(std::uint8_t mode, Values... values) {
        return {PortOutputCommandSubCommandTypeEnum::DIRECT_MODE_WRITE, Bytes::Of(mode, values...)};
    }
};

} // namespace Voxa
