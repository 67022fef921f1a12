#pragma once

#include "engine/core/Event.h"

#include <map>

namespace Programming {

class InstructionBlock;

// Passes numbers from instruction blocks to subscribers, on numbered channels. None of the built-in blocks uses it.
class MessageCentral {
public:
    using Handler = std::function<void(InstructionBlock& sender, float value)>;

    // Handlers on this channel receive the messages of all channels. Messages to this channel reach all handlers.
    static constexpr int catchAllChannel = -1;

    static MessageCentral& Instance();

    // Calls the handler for each message on this channel, until the returned connection is destroyed.
    Engine::Connection SubscribeToChannel(int channel, Handler handler);
    void SendMessageOnChannel(InstructionBlock& sender, int channel, float value);
    void SendMessageToAllReceivers(InstructionBlock& sender, float value);

private:
    std::map<int, Engine::Event<InstructionBlock&, float>> messageHandlers;
};

} // namespace Programming
