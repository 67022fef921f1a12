#include "ApplicationEventObserver.h"

#include "PersistentHost.h"
#include "foundation/logging/Log.h"

namespace Common {

static Logger::ILog& log = Logger::LogManager::GetLogger("Common.ApplicationEventObserver");

ApplicationEventObserver& ApplicationEventObserver::GetApplicationEventObserver() {
    static Engine::Ref<ApplicationEventObserver> instance;
    return PersistentHost(instance, "ApplicationEventObserver");
}

void ApplicationEventObserver::Tell(bool active) {
    log.Debug("Application paused = ", active ? "False" : "True");
    if (active)
        ApplicationResumed();
    else
        ApplicationPaused();
}

} // namespace Common
