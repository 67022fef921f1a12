/*
 * Reduces focus and pause changes to one flag and raises the matching event each time, without
 * comparing it with the previous state, so listeners must cope with the same event twice in a row.
 */
#include "ApplicationEventObserver.h"

#include "foundation/logging/Log.h"
#include "foundation/util/PersistentHost.h"

namespace Connection {

static Logger::ILog& log = Logger::LogManager::GetLogger("Connection.ApplicationEventObserver");

ApplicationEventObserver& ApplicationEventObserver::GetApplicationEventObserver() {
    static Engine::Ref<ApplicationEventObserver> instance;
    return Common::PersistentHost(instance, "ApplicationEventObserver");
}

void ApplicationEventObserver::Tell(bool active) {
    log.Debug("Application paused = ", active ? "False" : "True");
    active ? ApplicationResumed() : ApplicationPaused();
}

} // namespace Connection
