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

// The name as declared: WARN.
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

// An output. Records below its filter are ignored.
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

// The on-screen log.
class IRuntimeLogView : public ILogAppender {
public:
    virtual void SetRuntimeViewActive(bool active) = 0;

protected:
    using ILogAppender::ILogAppender;
};

using Appenders = std::vector<std::shared_ptr<ILogAppender>>;

// A class's logger:
//
//     static ILog& log = LogManager::GetLogger("Voxa.DeviceManager");
//     log.Info("Connected to ", name, ", signal ", rssi);
//
// The parts become text only when the level is on. Any thread may log.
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

    // A longer text goes out in pieces of that many UTF-16 units; a limit of 0 sends it whole.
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

// All loggers, and the outputs that each of them has.
class LogManager {
public:
    // By the class's full printed name. Classes with the same short name share the logger of whichever asked first.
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

    // Records below it are not made at all. Until it is set, it is the packaged default ("Logger Config").
    static LogLevel RootLevel();
    static void SetRootLevel(LogLevel level);
    static Engine::Event<LogLevel>& LevelChanged();

    // Engine messages and errors that nobody handled go to a logger too, from now on.
    static void ListenOnEngineMessages();

    // How an on-screen log is made. Without a screen there is no way to.
    static void SetRuntimeLogViewFactory(std::function<std::shared_ptr<IRuntimeLogView>()> make);
    // From now on there is one, if it can be made.
    static void UseRuntimeLogView(bool shownByDefault = false);

    // The packaged version of this library ("Logging/version").
    static std::optional<Common::Version> GetVersion();
};

} // namespace Logger
