#pragma once

#include "foundation/ui/kit/Kit.h"

namespace Kinetra {

// The splash screen. It shows the app's name in three pieces, which move together while the app starts, and move apart
// when the app is ready.
class Splash final : public Engine::Component {
public:
    Engine::Ref<Engine::Object> start, end;
    Engine::Ref<Engine::Group> group;
    Engine::Ref<Engine::Text> message;
    Engine::Ref<Engine::Button> button; // covers the whole screen

    void Created() override;
    // Calls back when the splash screen has disappeared.
    void Leave(std::function<void()> onComplete);

private:
    void Place(float distance);

    bool isLeaving = false;
    Tweening::FloatTweener tweener;
};
Engine::Node SplashTemplate(Splash& splash);

} // namespace Kinetra
