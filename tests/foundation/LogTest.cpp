/*
 * Checks how loggers split, filter and distribute their messages. The fixture registers a
 * `Records` appender that keeps the texts, and the tests compare what arrived there. Levels and
 * appenders are global, so `SetUp` sets the level again and `TearDown` removes the appenders.
 */
#include "foundation/logging/Log.h"

#include "engine/core/Guard.h"

#include <gtest/gtest.h>

using namespace Logger;

namespace {

class Records : public ILogAppender {
public:
    Records() : ILogAppender(LogLevel::VERBOSE) {}
    std::vector<std::string> texts;

private:
    void Write(const LogMessage& message) override { texts.emplace_back(message.Text); }
};

class LogTest : public testing::Test {
protected:
    std::shared_ptr<Records> records = std::make_shared<Records>();

    void SetUp() override {
        LogManager::SetRootLevel(LogLevel::VERBOSE);
        LogManager::AddAppender(records);
    }
    void TearDown() override { LogManager::RemoveAllAppenders(); }
};

TEST_F(LogTest, ALongTextGoesOutInPiecesThatCutNoCharacter) {
    auto& log = LogManager::GetLogger("A.Long");
    log.Info(std::string(5000, 'x'));
    ASSERT_EQ(records->texts.size(), 3u);
    // Two full pieces of 2048 characters leave 5000 - 4096 = 904 for the third.
    EXPECT_EQ(records->texts[2].size(), 904u);
    records->texts.clear();
    log.Info("");
    log.LogMessage("", LogLevel::INFO, 0);
    // The emoji takes four bytes in UTF-8, more than the limit of 2. It still goes out whole, in a
    // piece of its own.
    log.LogMessage("a😀b", LogLevel::INFO, 2);
    EXPECT_EQ(records->texts, (std::vector<std::string>{"", "a", "😀", "b"}));
}

struct Costly {
    int* built;
};
// Counts its calls, which shows whether the logger turned the argument into text.
std::string ToText(const Costly& costly) {
    ++*costly.built;
    return "costly";
}

TEST_F(LogTest, NoTextIsBuiltForALevelThatIsOff) {
    auto& log = LogManager::GetLogger("A.Quiet");
    int built = 0;
    LogManager::SetRootLevel(LogLevel::WARN);
    log.Info("value ", Costly{&built});
    EXPECT_EQ(built, 0);
    log.Warn("value ", Costly{&built}, ' ', 1.5f, ' ', 7, ' ', true);
    EXPECT_EQ(records->texts, std::vector<std::string>{"value costly 1.5 7 true"});
    LogManager::SetRootLevel(LogLevel::OFF);
    log.Fatal("lost");
    EXPECT_EQ(records->texts.size(), 1u);
}

TEST_F(LogTest, LoggersAreFoundByTheirShortNameAndGetEveryGlobalAppender) {
    auto& log = LogManager::GetLogger("First.Shared");
    // Only the part after the last dot identifies a logger. The second call therefore returns the
    // existing logger, which keeps its first full name.
    EXPECT_EQ(&LogManager::GetLogger("Second.Shared"), &log);
    EXPECT_EQ(log.Name(), "First.Shared");
    LogManager::RemoveAppender(records);
    log.Error("unheard");
    EXPECT_TRUE(records->texts.empty());
    // The logger already exists, so adding the appender must reach existing loggers too. A count
    // of 1 shows that it is there once after being removed and added again.
    LogManager::AddAppender(records);
    EXPECT_EQ(LogManager::GetAppender<Records>(), records);
    EXPECT_EQ(log.OwnAppenders().size(), 1u);
}

TEST_F(LogTest, ErrorsThatTheEngineCaughtAreLogged) {
    LogManager::ListenOnEngineMessages();
    // The second call must not add a second listener, or the error below would be recorded twice.
    LogManager::ListenOnEngineMessages();
    Engine::Guard("a test", [] { throw std::runtime_error("broken"); });
    Engine::Report(Engine::MessageKind::Assertion, "ignored");
    EXPECT_EQ(records->texts, std::vector<std::string>{"std::runtime_error: broken\nin a test"});
}

} // namespace
