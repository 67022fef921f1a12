#pragma once

#include "Log.h"

// How the app's own classes log: as everybody, and also into the app's log file.
namespace Logging {

using ILog = Logger::ILog;

class LogFactory {
public:
    // The logger of a class, by its full printed name.
    static ILog& Create(std::string_view fullName);

    // Begins the log file of this run. `main` calls it once it has set where files are kept.
    static void Start();
};

} // namespace Logging
