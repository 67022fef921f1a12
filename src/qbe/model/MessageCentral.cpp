/*
 * Delivers a number from an instruction block to handlers grouped by channel. One shared instance
 * holds the subscriptions.
 */
#include "MessageCentral.h"

namespace Programming {

MessageCentral& MessageCentral::Instance() {
    static MessageCentral instance;
    return instance;
}

Engine::Connection MessageCentral::SubscribeToChannel(int channel, Handler handler) {
    return messageHandlers[channel].Connect(std::move(handler));
}

void MessageCentral::SendMessageOnChannel(InstructionBlock& sender, int channel, float value) {
    // Without this early return, the loop below would call the catch-all handlers twice and the
    // handlers of other channels not at all.
    if (channel == catchAllChannel)
        return SendMessageToAllReceivers(sender, value);
    for (int listening : {channel, catchAllChannel})
        if (auto found = messageHandlers.find(listening); found != messageHandlers.end())
            found->second(sender, value);
}

void MessageCentral::SendMessageToAllReceivers(InstructionBlock& sender, float value) {
    for (auto& [channel, handlers] : messageHandlers)
        handlers(sender, value);
}

} // namespace Programming
