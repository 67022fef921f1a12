/*
 * Lets a test compare log output with expected texts. An appender, registered for the lifetime of
 * the recorder, turns each message into one string.
 */
#pragma once

#include "foundation/logging/Log.h"

#include <algorithm>

// Records everything that is logged while it exists. A record looks like "WARN text".
class LogRecorder {
public:
    std::vector<std::string> records;

    LogRecorder() {
        // The destructor does not restore the former level.
        Logger::LogManager::SetRootLevel(Logger::LogLevel::VERBOSE);
        Logger::LogManager::AddAppender(appender);
    }
    ~LogRecorder() { Logger::LogManager::RemoveAppender(appender); }
    // A copy would share the appender, and its destructor would remove the appender from the
    // original too.
    LogRecorder(const LogRecorder&) = delete;

    auto Count(std::string_view record) const { return std::count(records.begin(), records.end(), record); }

private:
    struct Appender : Logger::ILogAppender {
        std::vector<std::string>& records;
        explicit Appender(std::vector<std::string>& target)
            : ILogAppender(Logger::LogLevel::VERBOSE), records(target) {}
        void Write(const Logger::LogMessage& message) override {
            records.push_back(std::string(ToText(message.Level)) + " " + std::string(message.Text));
        }
    };
    // Declared after `records`, because it keeps a reference to that vector.
    std::shared_ptr<Appender> appender = std::make_shared<Appender>(records);
};
