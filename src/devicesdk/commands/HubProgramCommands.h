#pragma once

#include "VoxaServiceCommand.h"

namespace Voxa {

// Commands for block programs that run on the hub. As in the app, a program has strips of blocks on a canvas.
namespace VoxaZundraVM {

struct VMCommand : VoxaServiceCommand {
    IOTypes::List SupportedIOTypes() const override { return Only<IOType::VQIOTypeZundraVM>; }
};
struct SelectCanvasCommand : VMCommand {
    int CanvasId = 0;
    CommandPayload MakeCommandPayload() const override;
};
struct SetVariableCommand : VMCommand {
    std::uint8_t Address = 0;
    int Data = 0;
    CommandPayload MakeCommandPayload() const override;
};
struct SubscribeToVariableCommand : VMCommand {
    std::uint8_t Address = 0;
    CommandPayload MakeCommandPayload() const override;
};
struct TriggerStripCommand : VMCommand {
    std::uint8_t StripId = 0;
    CommandPayload MakeCommandPayload() const override;
};

} // namespace VoxaZundraVM

// Commands for ORRIN hubs, which are built into play figures. The firmware of these hubs defines what
// the codes, IDs and status numbers in the commands mean.
namespace VoxaORRINFriendship {

struct SetEventsCommand : VoxaServiceCommand {
    std::int16_t Event1Code = 0, Event2Code = 0;
    IOTypes::List SupportedIOTypes() const override { return Only<IOType::VQIOTypeORRINFriendship>; }
    CommandPayload MakeCommandPayload() const override;
};

} // namespace VoxaORRINFriendship

namespace VoxaORRINGameEngine {

struct SetChallengesCommand : VoxaServiceCommand {
    std::uint16_t ID = 0, Status = 0;
    IOTypes::List SupportedIOTypes() const override { return Only<IOType::VQIOTypeORRINGameEngine>; }
    CommandPayload MakeCommandPayload() const override;
};

} // namespace VoxaORRINGameEngine

} // namespace Voxa
