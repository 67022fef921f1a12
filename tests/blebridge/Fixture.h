#pragma once

#include "blebridge/Plugin.h"
#include "foundation/logging/Log.h"

#include <gtest/gtest.h>

// Records log messages of the given level and above.
class Records : public Logger::ILogAppender {
public:
    explicit Records(Logger::LogLevel filter) : ILogAppender(filter) {}
    std::vector<std::string> texts;

private:
    void Write(const Logger::LogMessage& message) override { texts.emplace_back(message.Text); }
};

class LoggedTest : public testing::Test {
protected:
    std::shared_ptr<Records> problems = std::make_shared<Records>(Logger::LogLevel::WARN);

    LoggedTest() {
        Logger::LogManager::SetRootLevel(Logger::LogLevel::VERBOSE);
        Logger::LogManager::AddAppender(problems);
    }
    ~LoggedTest() override { Logger::LogManager::RemoveAppender(problems); }
};

// Records the lines that the app sends. Tests call `MessageReceived` to send lines to the app.
class LinePlugin : public Ble::IPlugin {
public:
    std::vector<std::string> lines;
    void HandleMessageFromOrvix(std::string_view line) override { lines.emplace_back(line); }
};
