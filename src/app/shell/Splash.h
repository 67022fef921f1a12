#pragma once

#include "foundation/ui/kit/Kit.h"

namespace Kinetra {

// The app's name, in three pieces that join while it starts and part when it is ready.
class Splash final : public Engine::Component {
public:
    Engine::Ref<Engine::Object> start, end;
    Engine::Ref<Engine::Group> group;
    Engine::Ref<Engine::Text> message;
    Engine::Ref<Engine::Button> button; // the whole screen

    void Created() override;
    // The callback comes when it has gone.
    void Leave(std::function<void()> onComplete);

private:
    void Place(float distance);

    bool isLeaving = false;
    Tweening::FloatTweener tweener;
};
Engine::Node SplashTemplate(Splash& splash);

} // namespace Kinetra
