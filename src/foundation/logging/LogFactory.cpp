/*
 * Connects the app's own loggers to one log file. The file appender is added to these loggers one
 * by one instead of to the shared list, so other loggers stay out of the file.
 */
#include "LogFactory.h"

#include "Appenders.h"
#include "engine/core/Guard.h"

namespace Logging {

namespace {

struct AppLog {
    std::shared_ptr<Logger::FileLogAppender> fileLogAppender;
    std::vector<ILog*> waiting; // loggers that were created before `Start`, which connects them to the log file
};

AppLog& TheAppLog() {
    static AppLog appLog;
    return appLog;
}

} // namespace

ILog& LogFactory::Create(std::string_view fullName) {
    auto& log = Logger::LogManager::GetLogger(fullName);
    auto& [fileLogAppender, waiting] = TheAppLog();
    if (fileLogAppender)
        log.AddAppender(fileLogAppender);
    else
        waiting.push_back(&log);
    return log;
}

void LogFactory::Start() {
    auto& [fileLogAppender, waiting] = TheAppLog();
    if (fileLogAppender)
        return;
    Logger::LogManager::ListenOnEngineMessages();
    // The file appender does not exist yet, so this logger is put in `waiting` and connected by
    // the loop below. Duplicates there do no harm, because `AddAppender` ignores them.
    Create("Voxa.Logger.OrvixLogListener"); // the logger for engine messages
    if (Engine::IsDebugBuild()) {
        Logger::LogManager::UseRuntimeLogView();
        Logger::LogManager::SetRootLevel(Logger::LogLevel::DEBUG);
    }
    fileLogAppender = std::make_shared<Logger::FileLogAppender>("qzta");
    for (auto log : std::exchange(waiting, {}))
        log->AddAppender(fileLogAppender);
}

} // namespace Logging
