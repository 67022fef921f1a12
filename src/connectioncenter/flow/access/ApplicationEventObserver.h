#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

namespace Connection {

// Tells when the app goes to the background and comes back. Systems report that once or twice.
class ApplicationEventObserver : public Engine::Component {
public:
    // On the persistent object "ApplicationEventObserver".
    static ApplicationEventObserver& GetApplicationEventObserver();

    Engine::Event<> ApplicationPaused;
    Engine::Event<> ApplicationResumed;

    void FocusChanged(bool focused) override { Tell(focused); }
    void PauseChanged(bool paused) override { Tell(!paused); }

private:
    void Tell(bool active);
};

} // namespace Connection
