#pragma once

#include "Log.h"

// Creates loggers for the app's own classes. They also write to the app's log file.
namespace Logging {

using ILog = Logger::ILog;

class LogFactory {
public:
    // Returns the logger for a class, such as "Common.TimerProvider".
    static ILog& Create(std::string_view fullName);

    // Starts the log file of this run. `main` calls this when the storage folders and the debug flag are set.
    static void Start();
};

} // namespace Logging
