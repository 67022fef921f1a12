/*
 * Sends records through the log appenders and compares the resulting files, device log lines and
 * engine messages with exact texts. The fixture stops the clock at a fixed time, which makes the
 * start of a record predictable, and opens the root level so that filtering comes from the part
 * under test. The log manager, the current clock and the debug flag are global, so the destructor
 * resets them for the next test.
 */
#include "Folders.h"

#include "engine/core/Guard.h"
#include "foundation/logging/Appenders.h"
#include "foundation/logging/LogFactory.h"
#include "tests/engine/FullDisk.h"

#include <sstream>
#include <thread>

using namespace Logger;

namespace {

class AppendersTest : public FoldersTest {
protected:
    Engine::ManualClock clock;
    ILog log{"Modules.Common.Manager.AppManagers"};

    AppendersTest() {
        using namespace std::chrono;
        clock.SetUtc(sys_days(2026y / March / 7) + 9h + 5min + 3s + 42ms);
        Engine::Clock::SetCurrent(&clock);
        LogManager::SetRootLevel(LogLevel::VERBOSE);
    }
    ~AppendersTest() override {
        LogManager::RemoveAllAppenders();
        // The clock is a member and is destroyed right after this body, so it must no longer be
        // the current one.
        Engine::Clock::SetCurrent(nullptr);
        Engine::SetDebugBuild(false);
    }

    // The date is written as day, month and two-digit year without leading zeros, while the time
    // is padded: 7 March 2026 becomes 7/3/26.
    const std::string start = "[Modules.Common.Manager.AppManagers]\t7/3/26 09:05:03.042\t";
};

TEST_F(AppendersTest, EveryRunHasItsOwnFileAndKeepsTheOneBefore) {
    for (int run = 1; run <= 3; ++run) {
        auto file = std::make_shared<FileLogAppender>("qbe");
        // Creating the appender is enough to begin an empty file; no record has to be written for
        // it.
        EXPECT_EQ(Data("qbe.log"), "");
        log.AddAppender(file);
        log.Warn("run ", run);
        log.RemoveAppender(file);
    }
    EXPECT_EQ(Data("qbe.log"), "WARN: " + start + "run 3\n");
    // One older file is kept, so the third run replaces what the first one left.
    EXPECT_EQ(Data("qbe-previous.log"), "WARN: " + start + "run 2\n");
}

TEST_F(AppendersTest, AFileThatHasGrownLargeMakesRoomForTheNext) {
    log.AddAppender(std::make_shared<FileLogAppender>("qbe"));
    // The text alone reaches the limit, and with the start of its line the record exceeds it. It
    // still goes into one file as a whole, and the next record begins a new one.
    log.LogMessage(std::string(FileLogAppender::LargestFile, 'x'), LogLevel::ERROR, 0);
    log.Error("next");
    EXPECT_EQ(Data("qbe.log"), "ERROR: " + start + "next\n");
    EXPECT_GT(Data("qbe-previous.log").size(), FileLogAppender::LargestFile);
}

TEST_F(AppendersTest, LinesOfSeveralThreadsDoNotMix) {
    log.AddAppender(std::make_shared<FileLogAppender>("qbe"));
    std::vector<std::jthread> threads;
    for (char letter : {'a', 'b', 'c', 'd'})
        threads.emplace_back([&, letter] {
            // Starts at 1 because the check below reads the first character of the text.
            for (int length = 1; length < 300; ++length)
                log.Info(std::string(std::size_t(length), letter));
        });
    // Joins the threads, so that everything is written before the file is read.
    threads.clear();
    std::istringstream lines(Data("qbe.log"));
    int count = 0;
    for (std::string line; std::getline(lines, line); ++count) {
        // The text follows the last tab. If two records were mixed, it would contain different
        // letters or the line would not begin as expected.
        auto text = line.substr(line.rfind('\t') + 1);
        ASSERT_TRUE(line.starts_with("INFO: " + start) && text == std::string(text.size(), text[0])) << line;
    }
    EXPECT_EQ(count, 4 * 299);
}

TEST_F(AppendersTest, AnErrorIsWrittenBelowItsRecord) {
    log.AddAppender(std::make_shared<FileLogAppender>("qbe"));
    log.LogMessage("lost", std::make_exception_ptr(std::runtime_error("broken")), LogLevel::ERROR);
    EXPECT_EQ(Data("qbe.log"), "ERROR: " + start + "lost\nstd::runtime_error: broken\n");
}

TEST_F(AppendersTest, AFileThatCannotBeMadeIsReportedOnceAndStopsNothing) {
    // Directories take both names. The second one is not empty, so it cannot simply be replaced by
    // moving the first one there.
    std::filesystem::create_directories(data / "qbe.log");
    std::filesystem::create_directories(data / "qbe-previous.log" / "full");
    testing::internal::CaptureStderr();
    auto file = std::make_shared<FileLogAppender>("qbe");
    // A second attempt that fails as well; the count below shows that it adds no further report.
    file->ReOpenLogFile();
    log.AddAppender(file);
    log.Error("unheard");
    auto said = testing::internal::GetCapturedStderr();
    EXPECT_EQ(std::count(said.begin(), said.end(), '\n'), 1) << said;
}

TEST_F(AppendersTest, AFullDiskIsReportedOnceAndCostsOnlyItsRecords) {
    log.AddAppender(std::make_shared<FileLogAppender>("qbe"));
    testing::internal::CaptureStderr();
    {
        // The disk counts as full until the end of this block, so both records fall into that time
        // and "kept" comes after it.
        FullDisk full;
        log.Error(std::string(1000, 'x'));
        log.Error("lost");
    }
    auto said = testing::internal::GetCapturedStderr();
    EXPECT_EQ(std::count(said.begin(), said.end(), '\n'), 1) << said;
    log.Error("kept");
    // Looks at the end only, since the file may hold a part of what was written while the disk was
    // full.
    EXPECT_TRUE(Data("qbe.log").ends_with("ERROR: " + start + "kept\n")) << Data("qbe.log");
}

TEST_F(AppendersTest, TheAndroidLogGetsAShortTagAndItsOwnPriorities) {
    struct FakeLog : IAndroidLog {
        std::vector<std::pair<Priority, std::string>> lines;
        void Write(Priority priority, std::string_view tag, std::string_view text) override {
            lines.emplace_back(priority, std::string(tag) + "|" + std::string(text));
        }
    } device;
    log.AddAppender(std::make_shared<AndroidAdbLogAppender>(device));
    // The root level lets this through, so it is the appender that holds it back.
    log.Verbose("filtered");
    log.Debug("a");
    log.Warn("b");
    log.Fatal("c");
    using enum IAndroidLog::Priority;
    // The tag is the first eight characters of the logger's name. The text has no level in front,
    // because the priority is passed separately.
    auto line = [&](const char* text) { return "Modules.|" + start + text; };
    // `Debug` arrives as `Info` and `Fatal` as `Error`.
    EXPECT_EQ(device.lines, (decltype(device.lines){{Info, line("a")}, {Warn, line("b")}, {Error, line("c")}}));
}

TEST_F(AppendersTest, TheEnginesOwnMessagesAreNotSentBackToIt) {
    LogManager::ListenOnEngineMessages();
    // With both directions connected, a message could go round between the engine and the log.
    // Each of the two below must therefore be heard exactly once.
    LogManager::AddAppender(std::make_shared<OrvixEngineLogAppender>());
    std::vector<std::string> said;
    auto listening = Engine::Messages().Connect(
        [&](Engine::MessageKind, const std::string& text, const std::string&) { said.push_back(text); });
    LogManager::GetLogger("Some.Sender").Error("once");
    Engine::Report(Engine::MessageKind::Warning, "from the engine");
    EXPECT_EQ(said, (std::vector<std::string>{"[Some.Sender]\t7/3/26 09:05:03.042\tonce", "from the engine"}));
}

TEST_F(AppendersTest, ClassesOfTheAppLogIntoTheAppsFileOnceItIsStarted) {
    struct View : IRuntimeLogView {
        // Starts as true, so that the false expected below proves that the view was told to hide.
        bool shown = true;
        View() : IRuntimeLogView(LogLevel::VERBOSE) {}
        void SetRuntimeViewActive(bool active) override { shown = active; }
        void Write(const LogMessage&) override {}
    };
    int views = 0;
    LogManager::SetRuntimeLogViewFactory([&] { return ++views, std::make_shared<View>(); });
    Engine::SetDebugBuild(true);

    auto& early = Logging::LogFactory::Create("App.Early");
    Logging::LogFactory::Start();
    // Starting twice must not add a second appender, which would double the lines in the file.
    Logging::LogFactory::Start();
    auto& late = Logging::LogFactory::Create("App.Late");
    // Held back although the root level is `VERBOSE`, so the app's loggers have a limit of their
    // own.
    early.Verbose("too fine");
    early.Info("1");
    late.Debug("2");
    LogManager::GetLogger("Library.Class").Info("not the app's");
    Engine::Report(Engine::MessageKind::Warning, "the engine's");
    // The logger created before the start writes here as well. The library's record is missing,
    // whereas the engine's message arrives under the name of the listener.
    EXPECT_EQ(Data("qzta.log"), "INFO: [App.Early]\t7/3/26 09:05:03.042\t1\nDEBUG: [App.Late]\t7/3/26 09:05:03.042\t2\n"
                                "WARN: [Voxa.Logger.OrvixLogListener]\t7/3/26 09:05:03.042\tthe engine's\n");

    LogManager::UseRuntimeLogView(true);
    EXPECT_EQ(views, 1);
    EXPECT_FALSE(LogManager::GetAppender<View>()->shown);
    // The factory refers to the local variable `views`, so it must not outlive this test.
    LogManager::SetRuntimeLogViewFactory({});
}

} // namespace
