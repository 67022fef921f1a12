#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

namespace Common {

// Raises events when the app loses the focus or goes to the background, when it returns, and when it quits. Depending
// on the system, each of the first two may be raised once or twice.
class ApplicationEventObserver : public Engine::Component {
public:
    // Returns the only observer. Its object is not destroyed with a scene.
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
