/*
 * Checks how ServiceCommandTracker turns a port's feedback bytes into answers to commands. `Start`
 * makes a new tracker, `Send` hands it a command with its packet, and the tests then feed it
 * bytes, drop packets or clear it. Answers and reports of free room go into one string in order of
 * arrival, so a single comparison checks both the results and their order.
 */
#include "devicesdk/services/ServiceCommandTracker.h"

#include "tests/foundation/LogRecorder.h"

#include <gtest/gtest.h>

using namespace Voxa;

namespace {

class TrackerTest : public testing::Test {
protected:
    std::string told; // "0+": command 0 is completed, "1-": command 1 has failed, "!": there is room for a command
    std::unique_ptr<ServiceCommandTracker> tracker;
    std::vector<std::shared_ptr<ObservablePacketDropFeedback>> packets;

    void Start() {
        told.clear();
        packets.clear();
        tracker = std::make_unique<ServiceCommandTracker>([this] { told += '!'; });
    }
    // The number of a command is its index in `packets`, so a test can drop the packet of a
    // certain command. `then` runs after the answer is recorded, so the entry is there even if
    // `then` sends another command or throws.
    void Send(std::function<void()> then = {}) {
        packets.push_back(std::make_shared<ObservablePacketDropFeedback>());
        tracker->CommandSent(
            [this, number = std::to_string(packets.size() - 1), then](bool isCompleted) {
                told += number + (isCompleted ? '+' : '-');
                if (then)
                    then();
            },
            packets.back());
    }
};

TEST_F(TrackerTest, FollowsThePort) {
    struct {
        int commands;
        std::vector<int> feedback;
        std::string told;
    } cases[]{
        {1, {0x01, 0x0A}, "0+!"},
        {2, {0x01, 0x10, 0x03, 0x0A}, "0+!1+!"},
        {3, {0x01, 0x10, 0x05}, "0-1-!"},
        {2, {0x01, 0x0E}, "0-!1+!"},
        {2, {0x01, 0x10, 0x0A}, "0+!1+!"},
        {2, {0x01, 0x10, 0x0C}, "0-!1-!"},
        {3, {0x01, 0x10, 0x0E}, "0-1-!2+!"},
        {2, {0x01, 0x05, 0x0C}, "0-!1-!"},
        {1, {0x2A}, "0+!"}, // bit 0x20 has no meaning and is ignored
        {1, {0x0C}, ""},    // says that a command was discarded, but none was running
        {0, {0x0A}, ""},
    };
    // In the second case, for example, 0x03 completes command 0 while command 1 goes on, and 0x0A
    // completes command 1, hence "0+!1+!".
    for (auto& [commands, feedback, expected] : cases) {
        Start();
        for (int i = 0; i < commands; ++i)
            Send();
        for (auto byte : feedback)
            tracker->FeedbackReceived(static_cast<std::uint8_t>(byte));
        EXPECT_EQ(told, expected) << testing::PrintToString(feedback);
    }
}

TEST_F(TrackerTest, RefusesWhatCannotBe) {
    Start();
    Send();
    EXPECT_THROW(tracker->FeedbackReceived(0x02), std::runtime_error);
    tracker->FeedbackReceived(0x01);
    // 0x03 completes one command and says that another is running, but only one was sent. The
    // refused byte must leave command 0 unanswered, so that 0x0A can still complete it.
    EXPECT_THROW(tracker->FeedbackReceived(0x03), std::runtime_error);
    EXPECT_EQ(told, "");
    tracker->FeedbackReceived(0x0A);
    EXPECT_EQ(told, "0+!");
}

TEST_F(TrackerTest, EndsACommandThatNeverLeft) {
    Start();
    Send();
    Send();
    tracker->PacketDropped(*packets[1]);
    // Reporting the same packet twice must not answer its command twice.
    tracker->PacketDropped(*packets[1]);
    EXPECT_EQ(told, "1-");
    tracker->FeedbackReceived(0x0A);
    EXPECT_EQ(told, "1-0+!");
}

TEST_F(TrackerTest, AnswersNoCommandBeforeItIsSent) {
    Start();
    Send([this] { Send(); });
    tracker->FeedbackReceived(0x01);
    tracker->FeedbackReceived(0x0E); // feedback for two commands, although only one was sent
    EXPECT_EQ(told, "0-!");
    tracker->FeedbackReceived(0x0A);
    EXPECT_EQ(told, "0-!1+!");
}

TEST_F(TrackerTest, ACompletionMaySendTheNextCommandOrFail) {
    LogRecorder log;
    Start();
    // The exception must not keep command 1 from getting its answer.
    Send([] { throw std::runtime_error("A block has failed"); });
    Send([this] { Send(); });
    tracker->Clear();
    EXPECT_EQ(told, "0-1-"); // `Clear` must not end command 2, which was sent during the call
    tracker->FeedbackReceived(0x0A);
    EXPECT_EQ(told, "0-1-2+!");
}

} // namespace
