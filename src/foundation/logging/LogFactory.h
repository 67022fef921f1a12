#pragma once

#include "Log.h"

// Creates the loggers of the app's own classes. The app's log file contains the messages of these loggers.
namespace Logging {

using ILog = Logger::ILog;

class LogFactory {
public:
    // Returns the logger for a class, such as "Common.TimerProvider".
    static ILog& Create(std::string_view fullName);

    // Starts the log file of this run. The storage folders and the debug flag must already be set.
    static void Start();
};

} // namespace Logging
