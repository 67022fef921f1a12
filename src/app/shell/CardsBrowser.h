#pragma once

#include "app/agents/Presentation.h"
#include "foundation/ui/kit/Kit.h"
#include "foundation/ui/kit/Shapes.h"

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

// The picture of a card fades in when it has arrived.
void ShowPreview(Common::Kit::RoundPicture& preview, const Engine::SpritePtr& picture);

// Below the switch of the lobby.
Engine::Node CardsBrowser(std::string name, ScrollableCardsBrowserPresentation& view);

} // namespace Kinetra
