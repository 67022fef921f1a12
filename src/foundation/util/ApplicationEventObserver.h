#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

namespace Common {

// Tells when the app goes to the background, comes back and ends. Systems report the first two once or twice.
class ApplicationEventObserver : public Engine::Component {
public:
    // On the persistent object "ApplicationEventObserver".
    static ApplicationEventObserver& GetApplicationEventObserver();

    Engine::Event<> ApplicationPaused;
    Engine::Event<> ApplicationResumed;
    Engine::Event<> ApplicationQuit;

    void FocusChanged(bool focused) override { Tell(focused); }
    void PauseChanged(bool paused) override { Tell(!paused); }
    void Quitting() override { ApplicationQuit(); }

private:
    void Tell(bool active);
};

} // namespace Common
