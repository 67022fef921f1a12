/*
 * Checks that a text sent through the current project links reaches the callback of the living
 * bridge, and that sending after its destruction is harmless and delivers nothing.
 */
#include "qbe/bridge/QBEBridge.h"

#include <gtest/gtest.h>

using namespace Programming;

namespace {

TEST(QBEBridge, PassesMessagesToTheAppWhileItExists) {
    std::string messages;
    auto send = [](const char* text) { ProjectLinks::Current().SendMessageToClient(MessageType::ProgramError, text); };
    {
        QBEBridge bridge([&](MessageType type, const std::string& text) {
            messages += std::to_string(static_cast<int>(type)) + text + " ";
        });
        EXPECT_EQ(QBEBridge::Instance, &bridge);
        send("one");
    }
    EXPECT_FALSE(QBEBridge::Instance);
    send("two");
    // The 3 is the numeric value of MessageType::ProgramError, and "two" is absent.
    EXPECT_EQ(messages, "3one ");
}

} // namespace
