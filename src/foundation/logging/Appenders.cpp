/*
 * Turns log messages into text records and sends them to a log file, standard output, the engine's
 * own log or the system log of an Android device. `ILogAppender::Print` checks the level filter
 * and then calls the `Write` of the concrete class. The records share one format, built by
 * `AppendRecord`; the file version puts the level in front. The file appender also keeps state
 * between messages: the open file, a reused line buffer and whether a failure was already
 * reported.
 */
#include "Appenders.h"

#include "engine/core/Guard.h"
#include "engine/core/Text.h"
#include "engine/services/Storage.h"

#include <cerrno>
#include <cstring>

namespace Logger {

namespace fs = std::filesystem;

namespace {

// Whether the message comes from the engine's own log. Writing it to that log again would cause an endless loop.
bool IsEngineMessage(const LogMessage& message) {
    return message.Logger.Name() == "Voxa.Logger.OrvixLogListener";
}

// Appends a line such as "[class] 7/3/26 09:05:03.042 text", with tabs between the three parts.
void AppendRecord(std::string& line, const LogMessage& message) {
    auto now = Engine::Clock::Current().Local();
    // Splitting at midnight gives the date and the time of day separately. The year is cut to two
    // digits, so 2026 becomes 26.
    auto midnight = std::chrono::floor<std::chrono::days>(now);
    std::chrono::year_month_day date(midnight);
    std::chrono::hh_mm_ss time(now - midnight);
    char text[48];
    int length =
        std::snprintf(text, sizeof text, "]\t%u/%u/%02d %02d:%02d:%02d.%03d\t", unsigned(date.day()),
                      unsigned(date.month()), int(date.year()) % 100, int(time.hours().count()),
                      int(time.minutes().count()), int(time.seconds().count()), int(time.subseconds().count()));
    line += '[';
    line += message.ClassName;
    line.append(text, static_cast<std::size_t>(length));
    line += message.Text;
}

std::string Record(const LogMessage& message) {
    std::string line;
    AppendRecord(line, message);
    return line;
}

} // namespace

FileLogAppender::FileLogAppender(const std::string& filenamePrefix)
    : ILogAppender(LogLevel::VERBOSE),
      logFileName(Engine::Storage::Current().data / (filenamePrefix + ".log")),
      logFileNamePrevious(Engine::Storage::Current().data / (filenamePrefix + "-previous.log")) {
    SwitchLogFiles();
}

// The file is closed first, because some systems cannot rename an open file. A missing file is
// normal on the first run. After another error the file stays closed, and `Write` drops messages
// until the file is opened again.
void FileLogAppender::SwitchLogFiles() {
    CloseLogFile();
    std::error_code error;
    fs::rename(logFileName, logFileNamePrevious, error);
    if (error && error != std::errc::no_such_file_or_directory)
        ReportFailure(error.message());
    else
        ReOpenLogFile();
}

void FileLogAppender::ReOpenLogFile() {
    // Opens for appending, so that lines written before a `CloseLogFile` are kept.
    file.reset(std::fopen(logFileName.c_str(), "ab"));
    if (!file)
        ReportFailure(std::strerror(errno));
}

void FileLogAppender::ReportFailure(const std::string& reason) {
    if (!std::exchange(failureReported, true))
        std::fprintf(stderr, "No log is written to %s: %s\n", logFileName.c_str(), reason.c_str());
}

void FileLogAppender::Write(const LogMessage& message) {
    if (!file)
        return;
    line = ToText(message.Level);
    line += ": ";
    AppendRecord(line, message);
    line += '\n';
    if (message.Exception)
        line += Engine::Describe(message.Exception) + '\n';
    // Flushing after each record keeps it even if the app crashes right afterwards. The size is
    // checked after a whole record is written, so the file may pass 4 << 20 = 4194304 bytes by
    // part of that record.
    if (std::fwrite(line.data(), 1, line.size(), file.get()) != line.size() || std::fflush(file.get()) != 0)
        ReportFailure(std::strerror(errno));
    else if (std::ftell(file.get()) >= LargestFile)
        SwitchLogFiles();
}

void ConsoleLogAppender::Write(const LogMessage& message) {
    if (IsEngineMessage(message))
        return;
    auto line = Record(message) + '\n';
    std::fwrite(line.data(), 1, line.size(), stdout);
    std::fflush(stdout);
}

void OrvixEngineLogAppender::Write(const LogMessage& message) {
    if (IsEngineMessage(message) || message.Level < LogLevel::DEBUG)
        return;
    auto kind = message.Level >= LogLevel::ERROR  ? Engine::MessageKind::Error
                : message.Level == LogLevel::WARN ? Engine::MessageKind::Warning
                                                  : Engine::MessageKind::Log;
    Engine::Report(kind, Record(message));
    if (message.Exception)
        Engine::Report(Engine::MessageKind::Exception, Engine::Describe(message.Exception));
}

void AndroidAdbLogAppender::Write(const LogMessage& message) {
    using enum IAndroidLog::Priority;
    auto priority = message.Level == LogLevel::WARN                                        ? Warn
                    : message.Level == LogLevel::ERROR || message.Level == LogLevel::FATAL ? Error
                                                                                           : Info;
    // The tag is cut to 8 UTF-16 units of the logger's full name, so "Voxa.DeviceManager" gives
    // "Voxa.Dev". The record still contains the full name.
    log.Write(priority, Engine::Utf16Prefix(message.ClassName, 8), Record(message));
}

} // namespace Logger
