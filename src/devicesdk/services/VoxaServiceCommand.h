#pragma once

#include "devicesdk/protocol/IOType.h"
#include "devicesdk/protocol/Messages.h"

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

    MessagePortOutputCommand AsMessage(int portID) const;
};

} // namespace Voxa
