#pragma once

#include "app/agents/Presentation.h"
#include "foundation/ui/kit/Kit.h"

namespace Kinetra {

// Cards side by side that slide in from below the screen, and out again.
class ScrollableCardsBrowserPresentation : public Presentation {
public:
    Engine::Ref<Engine::Object> scrollViewContent;
    Engine::Ref<Engine::ScrollView> scrollView;

    void Created() override { Place(0); }
    void Show(std::function<void()> onComplete) override;
    void Hide(std::function<void()> onComplete) override;

private:
    void Place(float newVisibility);

    float visibility = 0;
    Tweening::FloatTweener tweener;
};

// Below the switch of the lobby.
Engine::Node CardsBrowser(std::string name, ScrollableCardsBrowserPresentation& view);

} // namespace Kinetra
