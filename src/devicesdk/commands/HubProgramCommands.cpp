#include "HubProgramCommands.h"

namespace Voxa {

namespace VoxaZundraVM {

constexpr std::uint8_t Status = 0, Canvas = 1, Variable = 2;

CommandPayload SelectCanvasCommand::MakeCommandPayload() const {
    return WriteMode(Canvas, static_cast<std::uint8_t>(CanvasId));
}
CommandPayload SetVariableCommand::MakeCommandPayload() const {
    return WriteMode(Variable, Address, Data);
}
CommandPayload SubscribeToVariableCommand::MakeCommandPayload() const {
    return WriteMode(Variable, Address);
}
CommandPayload TriggerStripCommand::MakeCommandPayload() const {
    return WriteMode(Status, StripId);
}

} // namespace VoxaZundraVM

CommandPayload VoxaORRINFriendship::SetEventsCommand::MakeCommandPayload() const {
    return WriteMode(0, Event1Code, Event2Code);
}

CommandPayload VoxaORRINGameEngine::SetChallengesCommand::MakeCommandPayload() const {
    return WriteMode(0, ID, Status);
}

} // namespace Voxa
