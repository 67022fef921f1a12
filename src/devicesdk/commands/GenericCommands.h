#pragma once

#include "VoxaServiceCommand.h"

#include <string>

// Commands that send raw data to anything on a port. The data are given as hexadecimal text, two digits for each byte.
namespace Voxa {

struct WriteDataDirectCommand : VoxaServiceCommand {
    std::string HexDataString;

    explicit WriteDataDirectCommand(std::string hexData) : HexDataString(std::move(hexData)) {}
    CommandPayload MakeCommandPayload() const override;
    IOTypes::List SupportedIOTypes() const override { return IOTypes::AllEvenUnknown; }
};

struct WriteDataDirectForModeCommand : VoxaServiceCommand {
    int Mode;
    std::string HexDataString;

    WriteDataDirectForModeCommand(int mode, std::string hexData) : Mode(mode), HexDataString(std::move(hexData)) {}
    CommandPayload MakeCommandPayload() const override;
    IOTypes::List SupportedIOTypes() const override { return IOTypes::AllEvenUnknown; }
};

} // namespace Voxa
