#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

namespace Common {

// Raises events when the app loses the focus or goes to the background, when it returns, and when it quits. On some
// systems, `ApplicationPaused` and `ApplicationResumed` are raised twice for the same change.
class ApplicationEventObserver : public Engine::Component {
public:
    // Returns the only observer, which continues to exist when the scene changes.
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
