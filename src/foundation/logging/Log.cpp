/*
 * Keeps one process-wide registry of loggers, shared appenders and the root level, and passes each
 * message from a logger to its appenders. A message must first reach the root level, and then the
 * filter of each appender. Every logger holds its own appender list, so a change to the shared
 * list is copied to the existing loggers, and a new logger starts with the shared appenders.
 * Engine messages enter through a listener that logs them like other messages.
 */
#include "Log.h"

#include "engine/core/Guard.h"
#include "engine/core/Text.h"
#include "engine/services/Storage.h"
#include "foundation/util/Version.h"

#include <array>
#include <atomic>
#include <map>
#include <mutex>

namespace Logger {

namespace {

constexpr std::array<std::string_view, 8> levelNames{"UNDEFINED", "VERBOSE", "DEBUG", "INFO",
                                                     "WARN",      "ERROR",   "FATAL", "OFF"};

struct Registry {
    std::recursive_mutex lock;                        // recursive, because an appender may log while it prints
    // Elements of a `std::map` never move, so the references that `GetLogger` returns stay valid
    // while loggers are added.
    std::map<std::string, ILog, std::less<>> loggers; // the key is the last part of the class name
    Appenders appenders;
    std::atomic<LogLevel> rootLevel = LogLevel::UNDEFINED;
    Engine::Event<LogLevel> levelChanged;
    Engine::Connection engineMessages;
    bool listening = false;
    std::function<std::shared_ptr<IRuntimeLogView>()> makeRuntimeLogView;
};

// Created on first use, because loggers are also requested while global variables of other source
// files are initialized.
Registry& TheRegistry() {
    static Registry registry;
    return registry;
}

// The result must be kept in a variable. Otherwise the lock would be released at the end of the
// statement.
[[nodiscard]] std::lock_guard<std::recursive_mutex> Lock() {
    return std::lock_guard(TheRegistry().lock);
}

// The names start at `UNDEFINED` = -1, so the level is the position minus one: "WARN" is at
// position 4 and gives 3. An unknown name gives `ERROR`. Without the asset the level stays
// `UNDEFINED`, which is below all others and lets every message through.
LogLevel PackagedLevel() {
    auto name = Engine::ReadAsset("Logger Config");
    if (!name)
        return LogLevel::UNDEFINED;
    auto found = std::find(levelNames.begin(), levelNames.end(), Engine::Trim(*name));
    return found == levelNames.end() ? LogLevel::ERROR : LogLevel(found - levelNames.begin() - 1);
}

// Skips null and duplicates. An appender may reach a logger both from the shared list and
// directly, and must not print twice.
void AddTo(Appenders& appenders, const std::shared_ptr<ILogAppender>& appender) {
    if (appender && std::find(appenders.begin(), appenders.end(), appender) == appenders.end())
        appenders.push_back(appender);
}

} // namespace

std::string_view ToText(LogLevel level) {
    return levelNames.at(static_cast<std::size_t>(static_cast<int>(level) + 1));
}

void ILog::AddAppender(const std::shared_ptr<ILogAppender>& appender) {
    auto locked = Lock();
    AddTo(appenders, appender);
}

void ILog::RemoveAppender(const std::shared_ptr<ILogAppender>& appender) {
    auto locked = Lock();
    std::erase(appenders, appender);
}

bool ILog::IsEnabled(LogLevel level) {
    return level >= LogManager::RootLevel();
}

// The lock is held until all parts are printed, so messages of other threads cannot come between
// them. The parts also share one time stamp. With the default limit, 5000 ASCII characters give
// parts of 2048, 2048 and 904.
void ILog::LogMessage(std::string_view text, LogLevel level, std::size_t lengthLimit) {
    if (!IsEnabled(level))
        return;
    auto locked = Lock();
    auto now = Engine::Clock::Current().Local();
    auto current = appenders; // a copy, because printing may change the list
    auto print = [&](std::string_view part) {
        for (auto& appender : current)
            appender->Print({*this, part, level, nullptr, now, name});
    };
    if (lengthLimit == 0) {
        print(text);
        return;
    }
    while (!text.empty()) {
        // The limit is at least 2, because some characters take two UTF-16 units. With a limit of
        // 1 such a character would not fit, and the loop could not advance.
        auto part = Engine::Utf16Prefix(text, std::max<std::size_t>(lengthLimit, 2));
        print(part);
        text.remove_prefix(part.size());
    }
}

// The text is not split here, so the exception is attached to exactly one message.
void ILog::LogMessage(std::string_view text, std::exception_ptr exception, LogLevel level) {
    if (!IsEnabled(level))
        return;
    auto locked = Lock();
    auto current = appenders;
    for (auto& appender : current)
        appender->Print({*this, text, level, exception, Engine::Clock::Current().Local(), name});
}

ILog& LogManager::GetLogger(std::string_view fullName) {
    auto locked = Lock();
    auto& registry = TheRegistry();
    // Without a dot, `rfind` returns `npos`, and adding 1 wraps to 0, so the whole name is used.
    auto shortName = fullName.substr(fullName.rfind('.') + 1);
    auto found = registry.loggers.find(shortName);
    if (found != registry.loggers.end())
        return found->second;
    auto& logger = registry.loggers.try_emplace(std::string(shortName), std::string(fullName)).first->second;
    for (auto& appender : registry.appenders)
        logger.AddAppender(appender);
    return logger;
}

void LogManager::AddAppender(const std::shared_ptr<ILogAppender>& appender) {
    auto locked = Lock();
    AddTo(TheRegistry().appenders, appender);
    for (auto& [name, logger] : TheRegistry().loggers)
        logger.AddAppender(appender);
}

void LogManager::RemoveAppender(const std::shared_ptr<ILogAppender>& appender) {
    auto locked = Lock();
    auto kept = appender; // a copy, because `appender` may refer to an element of a list that `std::erase` changes
    std::erase(TheRegistry().appenders, kept);
    for (auto& [name, logger] : TheRegistry().loggers)
        logger.RemoveAppender(kept);
}

void LogManager::RemoveAllAppenders() {
    // Loops over a copy, because `RemoveAppender` changes the shared list. Appenders that were
    // added only to single loggers stay there.
    for (auto& appender : Appenders(TheRegistry().appenders))
        RemoveAppender(appender);
}

const Appenders& LogManager::GlobalAppenders() {
    return TheRegistry().appenders;
}

LogLevel LogManager::RootLevel() {
    auto& level = TheRegistry().rootLevel;
    // The packaged level is read on first use, unless `SetRootLevel` came first. Reading it does
    // not raise `LevelChanged`.
    if (level == LogLevel::UNDEFINED)
        level = PackagedLevel();
    return level;
}

void LogManager::SetRootLevel(LogLevel level) {
    if (TheRegistry().rootLevel == level)
        return;
    // Stored before the event, so that handlers that ask for `RootLevel` get the new value.
    TheRegistry().rootLevel = level;
    TheRegistry().levelChanged(level);
}

Engine::Event<LogLevel>& LogManager::LevelChanged() {
    return TheRegistry().levelChanged;
}

void LogManager::ListenOnEngineMessages() {
    auto& registry = TheRegistry();
    if (std::exchange(registry.listening, true))
        return;
    auto& log = GetLogger("Voxa.Logger.OrvixLogListener");
    registry.engineMessages =
        Engine::Messages().Connect([&log](Engine::MessageKind kind, const std::string& text, const std::string& where) {
            switch (kind) {
            case Engine::MessageKind::Error:
                return log.Error(text);
            case Engine::MessageKind::Assertion:
                return;
            case Engine::MessageKind::Warning:
                return log.Warn(text);
            case Engine::MessageKind::Log:
                // Ordinary engine output gets the lowest level, so a root level of `DEBUG` already
                // hides it.
                return log.Verbose(text);
            case Engine::MessageKind::Exception:
                return log.Fatal(text, "\n", where);
            }
        });
}

void LogManager::SetRuntimeLogViewFactory(std::function<std::shared_ptr<IRuntimeLogView>()> make) {
    TheRegistry().makeRuntimeLogView = std::move(make);
}

void LogManager::UseRuntimeLogView(bool shownByDefault) {
    auto isView = [](auto& appender) { return dynamic_cast<IRuntimeLogView*>(appender.get()) != nullptr; };
    auto& registry = TheRegistry();
    if (!registry.makeRuntimeLogView || std::any_of(registry.appenders.begin(), registry.appenders.end(), isView))
        return;
    auto view = registry.makeRuntimeLogView();
    AddAppender(view);
    view->SetRuntimeViewActive(shownByDefault);
}

std::optional<Common::Version> LogManager::GetVersion() {
    return Common::Version::Parse(Engine::ReadAsset("Logging/version").value_or(""));
}

} // namespace Logger
