#pragma once

#include "Log.h"

#include <cstdio>
#include <filesystem>

namespace Logger {

// Writes the log to a file and keeps the log of the previous run. When the file reaches `LargestFile`, it replaces the
// previous log, and a new file is started. If the file cannot be written, this is reported once on standard error, and
// the app continues.
class FileLogAppender : public ILogAppender {
public:
    static constexpr long LargestFile = 4 << 20;

    explicit FileLogAppender(const std::string& filenamePrefix);

    const std::filesystem::path& LogFileName() const { return logFileName; }
    const std::filesystem::path& LogFileNamePrevious() const { return logFileNamePrevious; }

    void SwitchLogFiles();
    void CloseLogFile() { file.reset(); }
    void ReOpenLogFile();

private:
    struct Close {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };

    void Write(const LogMessage& message) override;
    void ReportFailure(const std::string& reason);

    std::filesystem::path logFileName, logFileNamePrevious;
    std::unique_ptr<std::FILE, Close> file;
    std::string line;
    bool failureReported = false;
};

class ConsoleLogAppender : public ILogAppender {
public:
    ConsoleLogAppender() : ILogAppender(LogLevel::VERBOSE) {}

private:
    void Write(const LogMessage& message) override;
};

// Writes to the engine's own log.
class OrvixEngineLogAppender : public ILogAppender {
public:
    OrvixEngineLogAppender() : ILogAppender(LogLevel::DEBUG) {}

private:
    void Write(const LogMessage& message) override;
};

// The system log of an Android device.
class IAndroidLog {
public:
    enum class Priority { Info, Warn, Error };
    virtual ~IAndroidLog() = default;
    virtual void Write(Priority priority, std::string_view tag, std::string_view text) = 0;
};

class AndroidAdbLogAppender : public ILogAppender {
public:
    explicit AndroidAdbLogAppender(IAndroidLog& newLog) : ILogAppender(LogLevel::DEBUG), log(newLog) {}

private:
    void Write(const LogMessage& message) override;

    IAndroidLog& log;
};

} // namespace Logger
