/*
 * Checks that queued actions wait for the next frame, run in the order in which they were queued,
 * and still run when an earlier one throws.
 */
#include "devicesdk/device/MainThreadDispatcher.h"
#include "tests/engine/Stage.h"
#include "tests/foundation/LogRecorder.h"

#include <thread>

using namespace Voxa;

namespace {

class MainThreadDispatcherTest : public Stage {
protected:
    LogRecorder log;
    std::vector<std::string> ran;

    void SetUp() override {
        MainThreadDispatcher::Initialize();
        // The second call must change nothing. Otherwise actions could run twice in a frame.
        MainThreadDispatcher::Initialize();
    }
    void Say(std::string what) {
        MainThreadDispatcher::Enqueue([this, what] { ran.push_back(what); });
    }
};

TEST_F(MainThreadDispatcherTest, RunsEachActionOnceInOrderInTheNextFrame) {
    MainThreadDispatcher::Enqueue([this] {
        // Queued while the queue is being worked off, so it waits for a later frame. The exception
        // after it does not take it back.
        Say("later");
        throw std::runtime_error("broken action");
    });
    // `join` makes sure that this action is queued before "last", which fixes the expected order.
    std::thread([this] { Say("from another thread"); }).join();
    Say("last");
    EXPECT_TRUE(ran.empty());
    Frame();
    EXPECT_EQ(ran, (std::vector<std::string>{"from another thread", "last"}));
    EXPECT_EQ(log.Count("ERROR A queued action failed"), 1);
    Frames(2);
    EXPECT_EQ(ran, (std::vector<std::string>{"from another thread", "last", "later"}));
}

} // namespace
