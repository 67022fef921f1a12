#pragma once

#include "devicesdk/protocol/IOType.h"
#include "devicesdk/protocol/Messages.h"

#include <algorithm>

namespace Voxa {

struct CommandPayload {
    PortOutputCommandSubCommandTypeEnum subCommand{};
    Bytes parameterPayload;
};

// A command for a motor, sensor, light or anything else on a port. `SupportedIOTypes` tells which types of services can
// carry it out. Most commands limit their values to the valid range in `MakeCommandPayload`.
class VoxaServiceCommand {
public:
    bool ExecuteImmediately = true; // false: wait until the running command has ended
    bool RequestFeedback = true;    // false: the command counts as completed as soon as it is sent

    virtual ~VoxaServiceCommand() = default;
    virtual CommandPayload MakeCommandPayload() const = 0;
    virtual IOTypes::List SupportedIOTypes() const = 0;
    // Whether a newer command for the same port can replace this one while it is still waiting to be sent.
    virtual bool MayBeReplaced() const { return false; }

    MessagePortOutputCommand AsMessage(int portID) const;

protected:
    template <IOType... Types>
    static constexpr IOType Only[]{Types...};

    static std::uint8_t Limit(int value, int min, int max) {
        return static_cast<std::uint8_t>(std::clamp(value, min, max)); // -1 is sent as 0xFF
    }
    static std::uint8_t EncodePower(int power) { return Limit(power, 0, 100); }
    static std::uint8_t EncodeSignedPower(int power) { return Limit(power, -100, 100); }
    static std::uint8_t EncodeSignedSpeed(int speed) { return Limit(speed, -100, 100); }
    static std::uint16_t EncodeDuration(int milliseconds, int max) {
        return static_cast<std::uint16_t>(std::clamp(milliseconds, 0, max));
    }

    template <class... Values>
    static CommandPayload WriteMode(std::uint8_t mode, Values... values) {
        return {PortOutputCommandSubCommandTypeEnum::DIRECT_MODE_WRITE, Bytes::Of(mode, values...)};
    }
};

} // namespace Voxa
