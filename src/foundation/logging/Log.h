#pragma once

#include "engine/core/Clock.h"
#include "engine/core/Event.h"
#include "engine/core/Numbers.h"

#include <concepts>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Common {
struct Version;
}

namespace Logger {

enum class LogLevel { UNDEFINED = -1, VERBOSE, DEBUG, INFO, WARN, ERROR, FATAL, OFF };

std::string_view ToText(LogLevel level);

class ILog;

struct LogMessage {
    const ILog& Logger;
    std::string_view Text;
    LogLevel Level;
    std::exception_ptr Exception;
    Engine::LocalTime TimeStamp;
    std::string_view ClassName;
};

// A destination for log messages, such as a file. Messages below its level filter are ignored.
class ILogAppender {
public:
    virtual ~ILogAppender() = default;

    LogLevel LevelFilter() const { return levelFilter; }
    void SetLevelFilter(LogLevel filter) { levelFilter = filter; }
    void Print(const LogMessage& message) {
        if (message.Level >= levelFilter)
            Write(message);
    }

protected:
    explicit ILogAppender(LogLevel filter) : levelFilter(filter) {}
    virtual void Write(const LogMessage& message) = 0;

private:
    LogLevel levelFilter;
};

class IRuntimeLogView : public ILogAppender {
public:
    virtual void SetRuntimeViewActive(bool active) = 0;

protected:
    using ILogAppender::ILogAppender;
};

using Appenders = std::vector<std::shared_ptr<ILogAppender>>;

// The logger of a class:
//
//     static ILog& log = LogManager::GetLogger("Voxa.DeviceManager");
//     log.Info("Connected to ", name, ", signal ", rssi);
//
// The arguments are only converted to text if the level is enabled. Any thread may log.
class ILog {
public:
    static constexpr std::size_t DefaultLengthLimit = 2048;

    explicit ILog(std::string newName) : name(std::move(newName)) {}
    ILog(const ILog&) = delete;
    ILog& operator=(const ILog&) = delete;

    const std::string& Name() const { return name; }
    const Appenders& OwnAppenders() const { return appenders; }
    void AddAppender(const std::shared_ptr<ILogAppender>& appender);
    void RemoveAppender(const std::shared_ptr<ILogAppender>& appender);

    static bool IsEnabled(LogLevel level);

    // Splits texts that are longer than `lengthLimit` UTF-16 units into several messages. 0 means no limit.
    void LogMessage(std::string_view text, LogLevel level, std::size_t lengthLimit = DefaultLengthLimit);
    void LogMessage(std::string_view text, std::exception_ptr exception, LogLevel level);

    template <class... Parts>
    void Verbose(const Parts&... parts) {
        Log(LogLevel::VERBOSE, parts...);
    }
    template <class... Parts>
    void Debug(const Parts&... parts) {
        Log(LogLevel::DEBUG, parts...);
    }
    template <class... Parts>
    void Info(const Parts&... parts) {
        Log(LogLevel::INFO, parts...);
    }
    template <class... Parts>
    void Warn(const Parts&... parts) {
        Log(LogLevel::WARN, parts...);
    }
    template <class... Parts>
    void Error(const Parts&... parts) {
        Log(LogLevel::ERROR, parts...);
    }
    template <class... Parts>
    void Fatal(const Parts&... parts) {
        Log(LogLevel::FATAL, parts...);
    }

private:
    template <class... Parts>
    void Log(LogLevel level, const Parts&... parts) {
        if (!IsEnabled(level))
            return;
        if constexpr (sizeof...(parts) == 1 && (std::convertible_to<const Parts&, std::string_view> && ...)) {
            LogMessage(std::string_view(parts)..., level);
        } else {
            std::string text;
            (Append(text, parts), ...);
            LogMessage(text, level);
        }
    }
    template <class Part>
    static void Append(std::string& text, const Part& part) {
        if constexpr (std::convertible_to<const Part&, std::string_view>)
            text += std::string_view(part);
        else if constexpr (std::same_as<Part, bool>)
            text += part ? "true" : "false";
        else if constexpr (std::same_as<Part, char>)
            text += part;
        else if constexpr (std::integral<Part>)
            text += std::to_string(part);
        else if constexpr (std::floating_point<Part>)
            text += Engine::ShortestText(part);
        else
            text += ToText(part);
    }

    std::string name;
    Appenders appenders;
};

// Manages all loggers, and the appenders that every logger has.
class LogManager {
public:
    // Returns the logger for a class, such as "Voxa.DeviceManager". Classes whose names have the same last part, here
    // "DeviceManager", share one logger. This logger keeps the full name of the first call.
    static ILog& GetLogger(std::string_view fullName);

    static void AddAppender(const std::shared_ptr<ILogAppender>& appender);
    static void RemoveAppender(const std::shared_ptr<ILogAppender>& appender);
    static void RemoveAllAppenders();
    static const Appenders& GlobalAppenders();
    template <class T>
    static std::shared_ptr<T> GetAppender() {
        for (auto& appender : GlobalAppenders())
            if (typeid(*appender) == typeid(T))
                return std::static_pointer_cast<T>(appender);
        return nullptr;
    }

    // Messages below this level are not created. The default comes from the packaged file "Logger Config".
    static LogLevel RootLevel();
    static void SetRootLevel(LogLevel level);
    static Engine::Event<LogLevel>& LevelChanged();

    // Logs the engine's messages and unhandled exceptions from now on.
    static void ListenOnEngineMessages();

    // Sets the function that creates the on-screen log. Programs without a screen don't set one.
    static void SetRuntimeLogViewFactory(std::function<std::shared_ptr<IRuntimeLogView>()> make);
    // Creates the on-screen log, if a factory is set and there is none yet.
    static void UseRuntimeLogView(bool shownByDefault = false);

    // Returns the version of the logging code, which is stored in the packaged file "Logging/version".
    static std::optional<Common::Version> GetVersion();
};

} // namespace Logger
